// @vitest-environment happy-dom
import { act, cleanup } from '@testing-library/react'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import {
  CopperDeviceType,
  FiberDeviceType,
  LabelSchemeType,
  ProfileType,
  TestOptionType,
  UnitOptions,
} from '../core/constants'
import {
  setAutomatedAutoTestInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setCurrentUser,
  setSetRefDetailInfo,
} from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel, type ProjectProfileModel, SetRefrenceModel } from '../core/records'
import { createDemoTesters } from '../demo/createDemoTesters'
import { setSimulatedTesters } from '../drivers/deviceManager'
import english from '../i18n/english.json'
import { setLanguage } from '../i18n/strings'
import { ActionSheet } from '../ui/ActionSheet'
import type { RouteName } from '../ui/navigation'
import { StackView } from '../ui/StackView'
import { setUpPhone, show, wait } from '../ui/testFrame'
import { routes } from './routes'

/** Each text differs from the English one. */
const foreign = JSON.stringify(english, (_, part) => (typeof part === 'string' ? `¿${part}` : part))
vi.mock('../platform/builtFile', () => ({
  readBuiltFile: async () => new TextEncoder().encode(foreign),
}))

const job = CurrentProfile

function use(tester: Partial<DeviceInfoModel>, changes: Partial<ProjectProfileModel> = {}): void {
  const charged = { IsConnected: true, BatteryPercentage: 89 }
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), charged, tester))
  setCurrentProfile({ ...job, ...changes })
}

setUpPhone()
beforeEach(async () => {
  await setLanguage('ENGLISH')
  setSimulatedTesters(createDemoTesters())
  setCurrentSettingsInfo({ demoMode: true, unitValue: UnitOptions.METER })
  setCurrentUser({ isLocal: true })
  setSetRefDetailInfo(new SetRefrenceModel())
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: false })
  use({ CopperTesterON: false, FiberDeviceType: FiberDeviceType.MM })
})

const changes: Record<string, () => void> = {
  'no tester': () => setCurrentDeviceInfo(new DeviceInfoModel()),
  'a tester with more tools': () =>
    use({ CopperTesterON: false, FiberDeviceType: 1, VFL: true, LightSource_PowerMeter: true }),
  // Not a whole copper tester: it would be asked for its cable and its charge, which change.
  'a copper job': () =>
    use(
      { CopperTesterON: false, CopperDeviceType: CopperDeviceType.COPPER_POE },
      { ProfileType: ProfileType.LPCU, TestOption: TestOptionType.CU_T568B },
    ),
  'an MPO tester and its job': () =>
    use(
      { CopperTesterON: false, MPOTesterON: true, FiberDeviceType: FiberDeviceType.MPO },
      { ProfileType: ProfileType.MPOF, polarityType: 'POLARITY_B' },
    ),
  'a job of another project': () =>
    setCurrentProfile({
      ...job,
      ProfileName: 'Tower',
      Project: { ...job.Project, Name: 'Harbour' },
      LabelScheme: { ...job.LabelScheme, LabelSchmeType: LabelSchemeType.ADHOCLABEL },
    }),
  'another user with other settings': () => {
    setCurrentUser({ isLocal: false, sharedfodlerurl: 'folder' })
    setCurrentSettingsInfo({ demoMode: true, unitValue: UnitOptions.FEET, isSound: false })
  },
  'another language': () => void setLanguage('CZECH'),
  'a set reference and a series of tests': () => {
    setSetRefDetailInfo({ ...new SetRefrenceModel(), TimeStamp: 1_700_000_000_000 })
    setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true })
  },
}

const screens = [
  'NewHomeScreen',
  'Home_AutoTest',
  'SetReference',
  'BleScan',
  'SettingScreen',
] as const satisfies RouteName[]

// The first load takes its time on a busy machine.
beforeAll(() => Promise.all(screens.map(name => routes[name]!.load())), 60_000)

async function open(name: RouteName): Promise<void> {
  await routes[name]!.load()
  show(
    <ActionSheet>
      <StackView routes={routes} initialRouteName={name} />
    </ActionSheet>,
  )
  await wait(3000)
}

/** Every element, with its attributes in a fixed order, and every text. */
const drawn = (): string[] =>
  [...document.body.querySelectorAll('*')].map(element => {
    const attributes = [...element.attributes].map(({ name, value }) => `${name}="${value}"`).sort()
    const texts = [...element.childNodes].filter(node => node.nodeType === Node.TEXT_NODE)
    return [element.localName, ...attributes, ...texts.map(node => node.textContent)].join(' ')
  })

test.each(screens.flatMap(name => Object.keys(changes).map(change => [name, change] as const)))(
  '%s shows %s as if it had just been opened',
  async (name, change) => {
    await open(name)
    act(changes[change]!)
    await wait(3000)
    const shown = drawn()
    cleanup()
    await open(name)
    expect(shown).toEqual(drawn())
  },
)
