import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  ActionFileType,
  CopperDeviceType,
  LabelSchemeType,
  ProfileType,
} from '../../core/constants'
import {
  AutomatedAutoTestInfo,
  setAutomatedAutoTestInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setTestCycleState,
  setWiremapInfo,
  TestCycleState,
} from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { type CopperWiremap, DeviceInfoModel, type ProjectProfileModel } from '../../core/records'
import { store } from '../../core/store'
import { createDemoTesters } from '../../demo/createDemoTesters'
import { setSimulatedTesters } from '../../drivers/deviceManager'
import { Mode } from '../../drivers/runMode'
import { raiseTesterEvent } from '../../drivers/testerEvents'
import { platform } from '../../platform/platform'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { changeJobInTurn, pathOfJob } from '../../repositories/jobFiles'
import { StorageManager } from '../../storage/storageManager'
import { getTesterContext, watchTester } from '../../tester/testerContext'
import { persistCurrentLabel } from '../../testRun/labelAdvance'
import { labelOfJob, TestHub } from './testHub'

const job = CurrentProfile
const startNextTest = vi.fn()

let testers: ReturnType<typeof createDemoTesters>
let hub: TestHub
let endWatch: () => void

function connect(device: Partial<DeviceInfoModel>): void {
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { IsConnected: true }, device))
}
const openJob = (changes: Partial<ProjectProfileModel>) => setCurrentProfile({ ...job, ...changes })
const wait = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  useMemoryPlatform()
  store.dispatch({ type: 'RESET_APP_STATE' })
  setCurrentSettingsInfo({ demoMode: true })
  setWiremapInfo({ wiremapStatus: 0, connectionType: 0 })
  openJob({})
  connect({ CopperTesterON: false, LightSource_PowerMeter: true, VFL: true })
  testers = createDemoTesters()
  setSimulatedTesters(testers)
  endWatch = watchTester()
  hub = new TestHub(startNextTest)
})
afterEach(() => {
  endWatch()
  setTestCycleState({ isActive: false })
  Mode.IsDemoPMON = false
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: false })
  vi.clearAllMocks()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

describe('the next label', () => {
  const store = (CurrentLabel: string) =>
    new StorageManager().writeFile({ CurrentLabel }, ActionFileType.CURRENTLABEL, pathOfJob(job))
  const stored = () => new StorageManager().readFile(ActionFileType.CURRENTLABEL, pathOfJob(job))

  test.each([
    ['is the stored one', 'A-0044', 'A-0044'],
    ['is that of the job when none is stored', '', 'A-0001'],
  ])('%s', async (_, file, label) => {
    await store(file)
    hub.enter()
    await wait()
    expect(hub.nextLabel.read()).toBe(label)
    expect(CurrentProfile.LabelScheme.CurrentLabel).toBe(label)
  })

  test('follows a result that is still being saved', async () => {
    await store('A-0001')
    const saving = persistCurrentLabel('A-0002', CurrentProfile)
    hub.enter()
    await saving
    await wait()
    expect(hub.nextLabel.read()).toBe('A-0002')
  })

  test('that is chosen is at once that of the next test, also when it cannot be written', async () => {
    await store('A-0001')
    hub.enter()
    await wait()
    vi.spyOn(platform.files, 'apply').mockRejectedValue(new Error('disk full'))
    const choosing = hub.chooseLabel('A-0007')
    expect([hub.nextLabel.read(), labelOfJob()]).toEqual(['A-0007', 'A-0007'])
    await choosing
    expect([hub.nextLabel.read(), labelOfJob()]).toEqual(['A-0007', 'A-0007'])
    expect(await stored()).toEqual({ CurrentLabel: 'A-0001' })
  })

  test('of an ad hoc job that has none is a default, which the test will find', async () => {
    const LabelSchmeType = LabelSchemeType.ADHOCLABEL
    openJob({ LabelScheme: { ...job.LabelScheme, LabelSchmeType, CurrentLabel: '' } })
    hub.enter()
    await wait()
    expect(hub.nextLabel.read()).toBe('Adhoc Label')
    expect(await stored()).toEqual({ CurrentLabel: 'Adhoc Label' })
  })

  test('of an ad hoc job stays when another job becomes the current one meanwhile', async () => {
    const labelledBy = (CurrentLabel: string) => ({
      LabelScheme: { ...job.LabelScheme, LabelSchmeType: LabelSchemeType.ADHOCLABEL, CurrentLabel },
    })
    openJob(labelledBy('Rack 7'))
    await store('Rack 7')
    const copying = changeJobInTurn(() => new Promise(resolve => setTimeout(resolve, 1000)))
    hub.enter()
    openJob({ ProfileName: 'Another job', ...labelledBy('Door 1') })
    await wait(1000)
    await copying
    expect(await stored()).toEqual({ CurrentLabel: 'Rack 7' })
    expect(hub.nextLabel.read()).toBe('Door 1')
  })
})

describe('the tools of a fiber tester', () => {
  const tools = () => hub.tools.state.read()

  test.each([
    [0, false],
    [1, true],
    [2, true],
  ])('a simplex power meter in mode %i stands in the way of tests: %s', async (mode, isOn) => {
    vi.spyOn(testers.fiber, 'getSimplexPowerMeter').mockResolvedValue({
      simplex_PowerMeter_Mode: mode,
      simplex_PowerMeter_Duty_Cycle: 3,
    })
    hub.enter()
    await wait()
    expect(tools()).toMatchObject({ toolStatusPending: false, lightSourcePowerMeterOn: isOn })
  })

  test('are unknown until they could be read', async () => {
    vi.spyOn(testers.fiber, 'getPowerMeter').mockRejectedValueOnce(new Error('Busy'))
    const leave = hub.enter()
    expect(tools()).toMatchObject({ toolStatusPending: true, isReading: true })
    await wait()
    expect(tools()).toMatchObject({ toolStatusPending: true, isReading: false })

    Mode.IsDemoPMON = true
    await wait(3000)
    expect(tools()).toMatchObject({ toolStatusPending: false, lightSourcePowerMeterOn: true })
    leave()
  })

  test('are not asked for once the hub was left', async () => {
    const read = vi.spyOn(testers.fiber, 'getPowerMeter').mockRejectedValue(new Error('Busy'))
    hub.enter()()
    await wait(10_000)
    expect(read).toHaveBeenCalledTimes(1)
  })

  test('the fault locator is what the tester says, not what was asked of it', async () => {
    const write = vi.spyOn(testers.fiber, 'writeVFL')
    const first = hub.tools.onPressVLF()
    // A second press while it is being switched.
    await Promise.all([first, hub.tools.onPressVLF()])
    expect(write.mock.calls).toEqual([[1]])
    expect(tools()).toMatchObject({ vflOn: true, vflBusy: false })

    write.mockRejectedValueOnce(new Error('Gone'))
    await hub.tools.onPressVLF()
    expect(tools()).toMatchObject({ vflOn: true, vflBusy: false })

    vi.spyOn(testers.fiber, 'getVFL').mockResolvedValue(1)
    await hub.tools.onPressVLF()
    expect(write.mock.calls.at(-1)).toEqual([0])
    expect(tools().vflOn).toBe(true)
  })
})

describe('the battery', () => {
  test.each([
    [1999, false],
    [2000, true],
    [3200, true],
    [3201, false],
  ])('at %i mV is low: %s', async (voltage, isLow) => {
    const read = vi.spyOn(testers.fiber, 'getBatteryVoltage').mockResolvedValue(voltage)
    hub.enter()()
    await wait()
    read.mockResolvedValue(4000)
    hub.enter()()
    await wait()
    expect(hub.lowBatteryWarning.read()).toBe(isLow)
  })

  test('is heard by the app after the hub was left', async () => {
    const stop = vi.spyOn(testers.fiber, 'stopBatteryStatusNotification')
    const power = () => store.getState().batteryInfo.batterySetting.batteryPowerStatus
    const leave = hub.enter()
    await wait(2000)
    leave()
    raiseTesterEvent('BATTERY_POWER_STATUS', 0)
    expect(power()).toBe('Discharging')
    raiseTesterEvent('BATTERY_POWER_STATUS', 1)
    expect(power()).toBe('Charging')
    expect(stop).not.toHaveBeenCalled()
  })
})

describe('a copper cable', () => {
  const cable: CopperWiremap = {
    shieldStatus: true,
    mainData: [0, 1, 2, 3, 4, 5, 6, 7],
    remoteData: [0, 1, 2, 3, 4, 5, 6, 7],
    shortData: [8, 8, 8, 8, 8, 8, 8, 8],
    resistanceData: [],
    lengthData: [50, 48, 50, 49],
    rawLengthData: [],
    remoteId: 1,
    isPatched: true,
    isHighVoltage: false,
    isMiswire: false,
    isSplit: false,
    isShort: false,
    isOpen: false,
    isCrossover: false,
  }
  const view = () => hub.copper.state.read()
  const commands = () => vi.mocked(testers.copper.writeWireMapCommand).mock.calls.flat()

  beforeEach(() => {
    openJob({ ProfileType: ProfileType.CUPOE })
    connect({ CopperTesterON: true, CopperDeviceType: CopperDeviceType.COPPER_POE })
    vi.spyOn(testers.copper, 'writeWireMapCommand').mockResolvedValue(undefined)
    vi.spyOn(testers.copper, 'startWireMapStatusNotification').mockResolvedValue(undefined)
  })

  test('is drawn anew only when the tester says something new', () => {
    const end = hub.copper.listen()
    const draw = vi.fn()
    hub.copper.state.subscribe(draw)
    raiseTesterEvent('WIREMAP_STATUS', cable)
    raiseTesterEvent('WIREMAP_STATUS', { ...cable, lengthData: [50, 48, 50, 49] })
    expect(draw).toHaveBeenCalledTimes(1)
    raiseTesterEvent('WIREMAP_STATUS', { ...cable, isOpen: true })
    expect(view().copperWiremap).toMatchObject({ isOpen: true })
    end()
  })

  test('is no longer judged once the loop test was stopped, whatever comes late', async () => {
    const end = hub.copper.listen()
    hub.copper.switchLoopTest()
    await wait()
    raiseTesterEvent('WIREMAP_STATUS', cable)
    expect(view()).toMatchObject({ loopTestOn: true, copperWiremap: cable })
    expect(store.getState().toneGenerator.loopTestRunning).toBe(true)

    hub.copper.switchLoopTest()
    expect(view()).toMatchObject({ loopTestOn: false, copperWiremap: undefined })
    raiseTesterEvent('WIREMAP_STATUS', cable)
    expect(view().loopTestOn).toBe(false)
    expect(store.getState().toneGenerator.loopTestRunning).toBe(false)
    end()
  })

  test('other screens find the tester in its normal mode, and the hub takes up its own again', () => {
    const leave = hub.copper.watch()
    hub.copper.onCopperViewModeChange('poe')
    leave()
    expect(commands()).toEqual([1, 2, 1])
    hub.copper.watch()
    expect(commands()).toEqual([1, 2, 1, 2])
  })

  test('a tone is not disturbed by a command to measure', () => {
    const payload = { status: 1, frequency: 1, wireOn: 1 }
    store.dispatch({ type: 'UPDATE_TONE_GENERATOR', payload })
    hub.copper.watch()()
    expect(commands()).toEqual([])
  })

  test('a port is reported even after the loop test was stopped', async () => {
    hub.copper.switchLoopTest()
    await wait()
    hub.copper.switchLoopTest()
    const start = vi.mocked(testers.copper.startWireMapStatusNotification)
    start.mockClear()
    hub.copper.onCopperViewModeChange('poe')
    await wait()
    expect(start).toHaveBeenCalledTimes(1)
  })

  test('that is asked for shows the lengths of the pairs that the job tests', async () => {
    const Cable = { ...job.Cable, NoOfPairs: '2', PairCombinations: '45 78' }
    openJob({ ProfileType: ProfileType.CUPOE, Cable })
    vi.spyOn(testers.copper, 'getWireMapStatus').mockResolvedValue({
      ...cable,
      lengthData: [1, 2, 3, 4],
      resistanceData: [10, 20, 30, 40],
    })
    hub.copper.watch()
    await wait()
    expect(view().copperWiremap).toMatchObject({ lengthData: [3, 4], resistanceData: [30, 40] })
  })
})

describe('a continuous series', () => {
  const run = () => setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true })

  test('begins a second after the hub was opened', async () => {
    run()
    hub.enter()
    await wait(999)
    expect(startNextTest).not.toHaveBeenCalled()
    await wait(1)
    expect(startNextTest).toHaveBeenCalledTimes(1)
    expect(AutomatedAutoTestInfo.StartTime).toBe(Date.now())
  })

  test.each([
    ['was stopped meanwhile', () => getTesterContext().stopContinuousTest()],
    [
      'is testing already',
      () => {
        setTestCycleState({ isActive: true })
      },
    ],
  ])('that %s does not begin', async (_, happen) => {
    run()
    hub.enter()
    await wait(500)
    happen()
    await wait(1000)
    expect(startNextTest).not.toHaveBeenCalled()
  })

  test('does not begin behind another screen', async () => {
    run()
    const leave = hub.enter()
    await wait(500)
    leave()
    await wait(1000)
    expect(startNextTest).not.toHaveBeenCalled()
  })

  test('goes on by one test when the live test asks for it', async () => {
    hub.askForNextTest()
    hub.enter()()
    hub.enter()
    await wait(1000)
    hub.enter()
    await wait(1000)
    expect(startNextTest).toHaveBeenCalledTimes(1)
  })
})

test('a test that was refused holds up neither one of the far end nor a series', () => {
  store.dispatch({ type: 'SET_IS_TEST_START_BY_THIS_APP', payload: true })
  setTestCycleState({ isActive: true })
  hub.enter()
  expect(store.getState().fiberDeviceWireMap.isTestStartByThisApp).toBe(false)
  expect(TestCycleState.isActive).toBe(false)
})
