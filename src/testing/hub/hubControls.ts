import { strings } from '../../i18n/strings'
import type { IMAGE_CONSTANT } from '../../ui/images'
import type { ToolStates } from './fiberTools'
import {
  explainRemoteMpo,
  fiberInspection,
  isRemoteMpoBlocked,
  onSetReference,
  onSimplexTest,
  onTRC,
  openScreen,
} from './hubStarts'
import type { TestHub } from './testHub'

/** On what the controls of the hub depend, whichever the job. */
export interface HubConditions extends ToolStates {
  isConnected: boolean
  /** A continuous series of tests runs. */
  automatedTestInProgress: boolean
  isSimplexJob: boolean
  isRemote: boolean
  hasLabel: boolean
  hasInstruments: boolean
  hasVFL: boolean
}

// The test button

export interface TestConditions extends HubConditions {
  /** Under power a cable cannot be measured, but its power can. */
  isCableLive: boolean
  isToneOn: boolean
  remoteMPOBlocked: boolean
  mpoWiremapInvalid: boolean
  fiberLinkNotReady: boolean
}

/** What keeps every test from starting, whatever the fibers do. */
const isBlocked = (now: TestConditions): boolean =>
  now.lightSourcePowerMeterOn ||
  now.isCableLive ||
  !now.isConnected ||
  !now.hasLabel ||
  (now.toolStatusPending && !now.automatedTestInProgress) ||
  now.isSimplexJob ||
  now.isToneOn

export function testButtonState(now: TestConditions): { isDisabled: boolean; isGreyed: boolean } {
  const isTesterBlocked = isBlocked(now)
  return {
    // Pressed on the far tester of an MPO link, it explains.
    isDisabled:
      now.mpoWiremapInvalid ||
      (!now.remoteMPOBlocked && (isTesterBlocked || now.fiberLinkNotReady)),
    isGreyed: now.mpoWiremapInvalid || now.remoteMPOBlocked || isTesterBlocked,
  }
}

// The tools of fiber testers

type Picture = keyof typeof IMAGE_CONSTANT
type Rule = (now: HubConditions) => boolean

export interface ToolButton {
  label: () => string
  /** Without its screen the button is not shown. */
  route?: string
  press: (hub: TestHub) => void
  isDisabled: Rule
  picture: Picture
  greyPicture?: Picture
  isGreyed?: Rule
  isBusy?: Rule
  /** The tool is running. */
  isOn?: Rule
}

const isUnavailable: Rule = now => !now.isConnected || now.automatedTestInProgress
const isOffered =
  (rule: Rule): Rule =>
  now =>
    isUnavailable(now) || rule(now)

const isReferenceGreyed = isOffered(now => now.isSimplexJob)
const isReferenceDisabled: Rule = now =>
  isReferenceGreyed(now) || now.lightSourcePowerMeterOn || now.simplexOn
const isTrcOff: Rule = now => isReferenceDisabled(now) || now.isRemote
const areInstrumentsOff = isOffered(now => !now.hasInstruments)
const isSimplexOff = isOffered(now => !now.isSimplexJob)

const texts = () => strings.home_Autotest

/** Row by row; the time of the last set reference stands after the first. */
export const fiberToolRows: readonly ToolButton[][] = [
  [
    {
      label: () => texts().SETREFERENCE,
      press: onSetReference,
      route: 'SetReference',
      isDisabled: isReferenceDisabled,
      picture: 'SetRef',
      greyPicture: 'DisableSetRef',
      isGreyed: isReferenceGreyed,
    },
    {
      label: () => texts().FIBERINSPECTION,
      press: hub => void fiberInspection(hub),
      route: 'FiberInspection',
      isDisabled: now => now.automatedTestInProgress || !now.hasLabel,
      picture: 'InspectionIcon',
    },
  ],
  [
    {
      label: () => `${texts().LIGHTSOURCE} ${texts().POWERMETER}`,
      press: () => openScreen('LightSource_PowerMeterScreen'),
      route: 'LightSource_PowerMeterScreen',
      isDisabled: areInstrumentsOff,
      picture: 'lspmEnable',
      greyPicture: 'lspmDisable',
      isGreyed: areInstrumentsOff,
      isBusy: now => now.isReading,
      isOn: now => now.lightSourcePowerMeterOn,
    },
    {
      label: () => texts().TRC,
      press: onTRC,
      route: 'TRCTestConfigScreen',
      isDisabled: isTrcOff,
      picture: 'trcEnable',
      greyPicture: 'trcDisable',
      isGreyed: isTrcOff,
    },
  ],
  [
    {
      label: () => texts().VFLBTNTEXT,
      press: hub => void hub.tools.onPressVLF(),
      // Light that is on can be switched off at any time.
      isDisabled: now => !now.isConnected,
      picture: 'VFLIcon',
      greyPicture: 'VFLOFFIcon',
      isGreyed: isOffered(now => now.vflBusy || !now.hasVFL),
      isBusy: now => now.vflBusy,
      isOn: now => now.vflOn,
    },
    {
      label: () => texts().SIMPLEXTEST,
      press: hub => void onSimplexTest(hub),
      route: 'SimplexFiberCableScreen',
      isDisabled: isSimplexOff,
      picture: 'simplexEnable',
      greyPicture: 'simplexDisable',
      isGreyed: isSimplexOff,
      isBusy: now => now.isReading,
      isOn: now => now.simplexOn,
    },
  ],
]

const never: Rule = () => false

/** The far tester of a link only watches. */
const unlessRemote = (press: ToolButton['press']): ToolButton['press'] => {
  return hub => (isRemoteMpoBlocked() ? explainRemoteMpo() : press(hub))
}

export const mpoToolRows: readonly ToolButton[][] = [
  [
    {
      label: () => texts().SETREFERENCE,
      press: unlessRemote(onSetReference),
      route: 'SetReference',
      isDisabled: never,
      picture: 'SetRef',
    },
  ],
  [
    {
      // Some languages have the stroke in the first text.
      label: () => `${texts().LIGHTSOURCE.replace(/ \/$/, '')} / ${texts().POWERMETER}`,
      press: unlessRemote(() => openScreen('MPOLSPMScreen')),
      route: 'MPOLSPMScreen',
      isDisabled: never,
      picture: 'lspmEnable',
      isOn: now => now.lightSourcePowerMeterOn,
    },
    {
      label: () => texts().TRC,
      press: unlessRemote(() => openScreen('TRCTestConfigScreen')),
      route: 'TRCTestConfigScreen',
      isDisabled: never,
      picture: 'trcEnable',
    },
  ],
  [
    {
      label: () => texts().VFLBTNTEXT,
      press: hub => openScreen('VflScreen', { vflData: hub.tools.state.read().vflData }),
      route: 'VflScreen',
      isDisabled: never,
      picture: 'VFLIcon',
      isOn: now => now.vflOn,
    },
  ],
]
