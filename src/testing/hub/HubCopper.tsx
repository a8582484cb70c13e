import { EthernetMapConverted } from '../../copper/EthernetMapConverted'
import { heightOf } from '../../copper/wiremapPicture'
import { UnitOptions } from '../../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { NoTester } from '../../tester/NoTester'
import { IMAGE_CONSTANT } from '../../ui/images'
import { hasRoute } from '../../ui/navigation'
import { SegmentedSelector } from '../../ui/SegmentedSelector'
import { screenScale } from '../../ui/theme'
import { isTonePlaying } from '../instruments/tone/toneGenerator'
import { isPoETester } from './copperCable'
import styles from './HubCopper.module.css'
import { HubTool } from './HubTool'
import { openClassConfiguration, openToneGenerator, switchLoopTest } from './hubStarts'
import { PoEWiremap } from './PoEWiremap'
import type { TestHub } from './testHub'

/** Points: the picture's width on the reference phone, and its least height. */
const CARD_WIDTH = 372
const LEAST_HEIGHT = 150

/** As high as the rows need, but never much more than a third of the screen. */
function heightFor(rows: number): string {
  const fitting = Math.round(heightOf(rows, CARD_WIDTH)) + 24
  const [least, wanted] = [LEAST_HEIGHT, Math.max(LEAST_HEIGHT, fitting)].map(screenScale)
  return `min(clamp(${least}, 36cqh, ${screenScale(300)}), ${wanted})`
}

function CableCard({ hub }: { hub: TestHub }) {
  const { copperWiremap: cable, loopTestOn } = useLiveValue(hub.copper.state)
  const pinout = useCurrent(() => CurrentProfile.TestOption)
  const rows = Math.max(cable?.mainData.length ?? 8, cable?.remoteData.length ?? 8, 2)
  return (
    <section className={styles.cable} style={{ height: heightFor(rows) }} data-testid="CableCard">
      <EthernetMapConverted
        {...cable}
        {...(cable && {
          main: cable.mainData,
          remote: cable.remoteData,
          short: cable.shortData,
          length: cable.lengthData,
          sheildStatus: cable.shieldStatus,
        })}
        resistance={cable?.isHighVoltage ? cable.resistanceData : []}
        type={pinout?.includes('A') ? 'A' : 'B'}
        lengthUnit={CurrentSettingsInfo.unitValue ?? UnitOptions.METER}
        resistanceUnit="Ω"
        // No verdict on a cable that nobody has measured.
        showHeader={loopTestOn && cable !== undefined}
        showConfiguredPairsOnly={false}
      />
      {!loopTestOn && <div className={styles.veil} data-testid="CableVeil" />}
    </section>
  )
}

/** The cable, or the live port, at the connected copper tester. */
export function CopperCard({ hub }: { hub: TestHub }) {
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const mode = useLiveValue(hub.copper.state, view => view.copperViewMode)
  const port = useLiveValue(hub.copper.state, view => view.poeData)
  if (!isConnected) return <NoTester />
  return mode === 'poe' ? <PoEWiremap poeData={port} /> : <CableCard hub={hub} />
}

export function CopperModeSelector({ hub }: { hub: TestHub }) {
  const hasModes = useCurrent(isPoETester)
  const mode = useLiveValue(hub.copper.state, view => view.copperViewMode)
  if (!hasModes) return null
  return (
    <SegmentedSelector
      options={[
        { label: strings.home_Autotest.POETEST, value: 'poe' },
        { label: strings.AdapterPolarityScreen.WIREMAP, value: 'wiremap' },
      ]}
      value={mode}
      onChange={value => hub.copper.onCopperViewModeChange(value)}
    />
  )
}

export function CopperTools({ hub }: { hub: TestHub }) {
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const mode = useLiveValue(hub.copper.state, view => view.copperViewMode)
  const loopTestOn = useLiveValue(hub.copper.state, view => view.loopTestOn)
  const isToneOn = useAppSelector(isTonePlaying) && isConnected
  if (mode === 'poe') {
    return (
      <div className={styles.tools}>
        <HubTool
          label={strings.ProfileDetailsScreen.CLASSCONFIGURATION}
          picture={IMAGE_CONSTANT.toolsIc}
          disabled={!isConnected}
          onPress={() => openClassConfiguration(hub)}
          testID="btnClassConfiguration"
        />
      </div>
    )
  }

  const texts = strings.home_Autotest
  const isLoopTestPossible = isConnected && !isToneOn
  const loopPicture = loopTestOn ? IMAGE_CONSTANT.loopOff : IMAGE_CONSTANT.loopOn
  return (
    <div className={styles.tools}>
      {hasRoute('ToneGenerator') && (
        <HubTool
          label={texts.TONE_GENERATOR}
          picture={IMAGE_CONSTANT.musicIcon}
          isOn={isToneOn}
          onPress={() => openToneGenerator(hub)}
          testID="btnToneGenerator"
        />
      )}
      <HubTool
        label={loopTestOn ? texts.LOOPTEST_OFF : texts.LOOPTEST_ON}
        picture={isLoopTestPossible ? loopPicture : IMAGE_CONSTANT.loopDisable}
        disabled={isToneOn}
        onPress={() => switchLoopTest(hub)}
        testID="btnLoopTest"
      />
    </div>
  )
}
