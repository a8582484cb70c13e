// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  AutoSaveOptions,
  ConnectionType,
  CopperDeviceType as CopperTesters,
  DeviceConfigurationType,
  FiberDeviceType,
  LabelSchemeType,
  ProfileType,
  TestOptionType,
} from '../../core/constants'
import {
  CurrentDeviceInfo,
  getCopperWiremap,
  setAutomatedAutoTestInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setSetRefDetailInfo,
  setWiremapInfo,
} from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { pause } from '../../core/pause'
import {
  type AnyTestResult,
  DeviceInfoModel,
  type ProjectProfileModel,
  SetRefrenceModel,
} from '../../core/records'
import { store } from '../../core/store'
import { createDemoTesters } from '../../demo/createDemoTesters'
import { setSimulatedTesters } from '../../drivers/deviceManager'
import { MMTRCLimit, setDefaultTRCProfile } from '../../measurement/jobLimits'
import { setOwnReference, setupOfJob } from '../../measurement/setReference'
import { FiberInspectionRecords } from '../../repositories/inspectionRecords'
import { InUseError } from '../../repositories/jobsInUse'
import { ProfileRepo } from '../../repositories/profileRepo'
import { recycleJobs } from '../../repositories/recycling'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { withLabel } from '../../testRun/labelAdvance'
import { getActiveRouteName, navigationRef } from '../../ui/navigation'
import { type RouteTable, StackView } from '../../ui/StackView'
import { phone, press, setUpPhone, show, textOf, wait } from '../../ui/testFrame'
import { HubPopups } from '../hub/HubPopups'
import { pressTest } from '../hub/hubStarts'
import { type HubPopup, TestHub } from '../hub/testHub'
import LiveTestScreen from '../liveTest/LiveTestScreen'
import { LiveTest } from '../liveTest/liveTest'
import { hasUnsavedResult } from '../liveTest/unsavedResults'
import { connectCalibrated } from '../setReference/setReferenceFixture'
import AutoTestScreen from './AutoTestScreen'
import SummaryAutoTestScreen from './SummaryAutoTestScreen'

/**
 * Runs automatic tests from the hub to their summary against simulated testers, and checks that
 * they save the same findings as a live test. Further groups cover starts that are refused, tests
 * that end without a result, and a summary that is saved, left or covered by another screen.
 * `openFiberHub` arranges tester, wiring, reference and job; `popUp` and `answer` then act for the
 * user, and `finishTest` lets the measurement run out. `hub` and `testers` are shared by the
 * helpers and replaced as tests go on, so `popUp` needs a mounted hub.
 */
const { LL, DEUD, DEBD } = DeviceConfigurationType
const { NOTHING_UNKNOWN, LOCAL_LOOP_CONNECTED, DUAL_END_CONNECTED } = ConnectionType
/**
 * `openHub` builds its jobs from this object, and `readResults` searches under its project and
 * profile names. Changes passed to `openHub` must leave those names alone, or the saved results
 * are not found.
 */
const job = CurrentProfile
/**
 * Kept before the spy replaces `Math.random`; a mock that called `Math.random` itself would
 * recurse without end.
 */
const { random } = Math
let hub: TestHub
let testers: ReturnType<typeof createDemoTesters>

/**
 * The lazy state keeps one `TestHub` per mounted screen, and the assignment hands it to the tests,
 * which set its popup directly. A hub that is mounted anew replaces the variable.
 */
function Hub() {
  const [opened] = useState(() => new TestHub(() => {}))
  hub = opened
  return <HubPopups hub={opened} />
}

/**
 * For screens where it matters that they are reached, not what they show. `SetReference` also
 * serves as the other screen that covers a test or its summary.
 */
const blank = { load: async () => ({ default: () => null }) }
const routes: RouteTable = {
  NewHomeScreen: blank,
  SetReference: blank,
  Home_AutoTest: { load: async () => ({ default: Hub }) },
  TestScreen: { load: async () => ({ default: LiveTestScreen }) },
  AutoTestProgressScreen: { load: async () => ({ default: AutoTestScreen }) },
  SummaryAutoTest: { load: async () => ({ default: SummaryAutoTestScreen }) },
}

setUpPhone()
beforeEach(() => {
  // Saving by itself is the default here; tests about unsaved results must change this before
  // their test starts.
  setCurrentSettingsInfo({ demoMode: true, autoSave: AutoSaveOptions.ALL })
  testers = createDemoTesters()
  // Each test measures the same. Some simulated fibers are bad, but no cord is.
  testers.fiber.writeAutoTestLoopBack = testers.fiber.writeTRCLoopBack
  testers.fiber.writeAutoTestDual = testers.fiber.writeTRCTestDual
  setSimulatedTesters(testers)
  // Nearly constant: 33/64 is 0.515625, and the added part stays within 0.0000005 either way. Two
  // tests of one cable can therefore be compared, though successive numbers still vary slightly.
  vi.spyOn(Math, 'random').mockImplementation(() => 33 / 64 + (random() - 0.5) / 1e6)
})

afterEach(() => {
  // The series flag is module state and outlives a test. Left on, it would make the next start
  // skip the checks of `findStartObstacle`.
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: false })
  vi.restoreAllMocks()
})

/**
 * `changes` is spread last, so a job may replace any field, even the simple label scheme set up
 * here.
 */
async function openHub(changes: Partial<ProjectProfileModel>): Promise<void> {
  const LabelScheme = { ...job.LabelScheme, LabelSchmeType: LabelSchemeType.SIMPLELABEL }
  setCurrentProfile({ ...job, LabelScheme, ...changes })
  const saved = ProfileRepo.createProfile(CurrentProfile)
  await wait(10)
  await saved
  show(<StackView routes={routes} initialRouteName="Home_AutoTest" />)
  await wait(10)
}

/**
 * Puts a wiremap into the store as if the tester had reported it. The default 3 is the status of a
 * cable that may be tested; the tests pass 1 for one that is taken out and 4 for a state that has
 * not settled.
 */
const wire = (connectionType: ConnectionType, wiremapStatus = 3) => {
  const payload = { connectionType, wiremapStatus, deviceRole: 1 as const }
  store.dispatch({ type: 'UPDATE_DEVICE_WIREMAP_NOTIFICATION_DATA', payload })
}

/**
 * Both ends get the same levels, so the configuration is what decides whether the reference fits
 * the job. Taking one for another configuration than the job's is how a test gets an unsuitable
 * reference.
 */
function takeReference(Configuration: DeviceConfigurationType): void {
  const level = { Loss_ShortWaveLength: -20, Loss_LongWaveLength: -20 }
  const ReferenceSetup = setupOfJob({ Configuration })
  setOwnReference({ TimeStamp: 1, ReferenceSetup, NearMeasurement: level, FarMeasurement: level })
}

/**
 * Leaves nothing in the way of a start: the wiring and the reference both follow from the
 * configuration. Tests that want an obstacle add it after this call, or it would be overwritten
 * here.
 */
async function openFiberHub(Configuration: DeviceConfigurationType): Promise<void> {
  connectCalibrated(FiberDeviceType.MM)
  wire(Configuration === LL ? LOCAL_LOOP_CONNECTED : DUAL_END_CONNECTED)
  takeReference(Configuration)
  await openHub({ Configuration, TestOption: TestOptionType.DUPLEXFIBER_SAMEID })
}

/**
 * Confirming 'labelUsed' is how these tests begin an automatic test, whereas `pressTest` begins a
 * live one.
 */
const popUp = (kind: HubPopup) => act(() => hub.popup.set(kind))
/**
 * The pause after the press gives navigation and popups time to follow, so await this before
 * reading the screen.
 */
const answer = async (button = 'errOkBtn') => {
  press(button)
  await wait(100)
}

const readResults = () =>
  TestResultRepo.getAllTestResultDataByProjectAndProfile(job.Project.Name, job.ProfileName)

/**
 * These keys are dropped at any depth, because `JSON.stringify` omits a property whose replacer
 * returns undefined. Keys are matched exactly, hence both 'ID' and 'Id'.
 */
const labels = ['ID', 'Id', 'CurrentLabel', 'CableId']
const times = ['TestTime', 'TimeStamp', 'CreatedOn', 'ModifiedOn', 'jobModificationTime']

/** What was found, whenever that was and under whichever label. */
const findings = (result: AnyTestResult): unknown =>
  JSON.parse(
    JSON.stringify(result, (key, value) =>
      labels.includes(key) || times.includes(key) ? undefined : value,
    ),
  )

/** Until there is a result, with the cables swapped on the way if need be. */
async function finishTest(): Promise<void> {
  // The first wait reaches either the result or the request to swap the cables. `queryByTestId`
  // gives null when there is no such request, so a test without a swap simply takes 4000 ms in
  // total.
  await wait(2000)
  if (screen.queryByTestId('ContinueTest')) await answer('ContinueTest')
  await wait(2000)
}

test.each([
  ['a loop', LL],
  ['a link', DEUD],
  ['both directions of a link', DEBD],
])('%s gives the same result as a live test', async (_, configuration) => {
  await openFiberHub(configuration)
  // The live test comes first and takes A-0001, so the automatic one gets A-0002 on the same
  // cabling.
  act(() => pressTest(hub))
  await wait(100)
  await finishTest()
  expect(getActiveRouteName()).toBe('TestScreen')
  // Read before going back, since the live test's screen is gone afterwards.
  const verdict = textOf('TestVerdict')
  await answer('BackBtnClick')

  popUp('labelUsed')
  await answer()
  expect(getActiveRouteName()).toBe('AutoTestProgressScreen')
  expect(textOf('TestProgress')).toContain('Autotest In Progress...')
  await finishTest()
  expect(getActiveRouteName()).toBe('SummaryAutoTest')
  expect([textOf('TestVerdict'), textOf('TestLabel')]).toEqual([verdict, 'A-0002'])
  const results = await readResults()
  expect(results.map(({ Id }) => Id)).toEqual(['A-0001', 'A-0002'])
  expect(findings(results[1]!)).toEqual(findings(results[0]!))

  await answer('TestStart')
  // `toMatchObject` also compares the length of an array, so this proves that the progress screen
  // and the summary have left the stack.
  expect(navigationRef.getRootState()!.routes).toMatchObject([
    { name: 'Home_AutoTest', params: { newTest: true } },
  ])
})

test('a copper cable gives the same result as a live test', async () => {
  const cable = { ...getCopperWiremap(null), lengthData: [95, 96, 97, 98], isPatched: true }
  setWiremapInfo(cable)
  const tester = { IsConnected: true, CopperTesterON: true }
  const CopperDeviceType = CopperTesters.COPPER_LITE
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { ...tester, CopperDeviceType }))
  // A limit that is switched off is shown as a dash although it has a value: resistance '25' reads
  // "Resistance: -", while the enabled length '90' reads "Length: 90 (m)".
  await openHub({
    ProfileType: ProfileType.LCU,
    TestOption: TestOptionType.CU_T568A,
    Limit: {
      ...job.Limit,
      isLengthEnabled: true,
      Length: '90',
      isResistanceEnabled: false,
      Resistance: '25',
    },
  })
  act(() => pressTest(hub))
  await wait(100)
  await finishTest()
  await answer('BackBtnClick')
  // Both tests must begin with the same wiremap, or their findings could not be compared.
  setWiremapInfo(cable)
  // The progress screen is opened directly because `startAutoTest` passes a job that is not for
  // fiber on to `startNextTest`. The label therefore has to come with the route.
  act(() => navigationRef.navigate('AutoTestProgressScreen', { cableId: 'A-0002' }))
  await wait(100)
  await wait(100)
  expect([textOf('TestVerdict'), textOf('TestLabel')]).toEqual(['Pass*', 'A-0002'])
  expect(textOf('TestCopperLimit')).toBe('Resistance: -, Length: 90 (m)')
  const results = await readResults()
  expect(findings(results[1]!)).toEqual(findings(results[0]!))
})

/**
 * Sets what the tester answers when it is asked, whereas `wire` changes what the store already
 * holds. The spy is returned so that a test can queue several answers.
 */
const report = (wiremapStatus: number, connectionType: ConnectionType) => {
  const status = { wiremapStatus, connectionType, deviceRole: 1 }
  return vi.spyOn(testers.fiber, 'getWireMapStatus').mockResolvedValue(status)
}

describe('no test starts', () => {
  // The rows follow the order of the checks in `findStartObstacle`, where the first failure wins.
  // The last three get past reference and label and differ in the reported connection: status 1 on
  // a loop still suits the job and counts as a broken cable, but status 0 with an unknown
  // connection is a faulty wiremap.
  test.each<[string, () => unknown, string]>([
    ['with a tester for other jobs', () => connectCalibrated(FiberDeviceType.SM), 'Mismatch'],
    ['without a label', () => setCurrentProfile(withLabel(CurrentProfile, '')), 'select appropr'],
    ['with the reference of another set-up', () => takeReference(DEUD), 'Set Ref is not performed'],
    ['with a link in a job for loops', () => report(3, DUAL_END_CONNECTED), 'Mismatch'],
    ['with a dark fiber', () => report(1, LOCAL_LOOP_CONNECTED), 'Cable connectivity is broken'],
    ['with nothing plugged in', () => report(0, NOTHING_UNKNOWN), 'There is issue in wiremap'],
  ])('%s', async (_, prepare, text) => {
    await openFiberHub(LL)
    // Has to come after the hub is opened, which sets up a job that could start; the popup then
    // stems from this one change.
    prepare()
    popUp('labelUsed')
    await answer()
    expect([getActiveRouteName(), textOf('PopupModal')]).toEqual([
      'Home_AutoTest',
      expect.stringContaining(text),
    ])
  })

  test('of a series with a copper tester, which can answer none', async () => {
    await openFiberHub(LL)
    const tester = { IsConnected: true, CopperTesterON: true }
    const CopperDeviceType = CopperTesters.COPPER_LITE
    setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { ...tester, CopperDeviceType }))
    popUp('labelUsed')
    // In a series the start goes straight to `performAutoTest`, where `judgeConnection` still
    // refuses the wrong tester. Silence in a series is reserved for a broken cable, so this
    // mismatch is shown.
    act(() => setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true }))
    await answer()
    expect(getActiveRouteName()).toBe('Home_AutoTest')
    expect(textOf('PopupModal')).toContain('Mismatch')
  })

  test('before the tester has settled on how it is cabled; then the next press starts it', async () => {
    await openFiberHub(LL)
    const settled = { wiremapStatus: 3, connectionType: LOCAL_LOOP_CONNECTED, deviceRole: 1 }
    // Two unsettled answers come first, then settled ones for as long as the tester is asked.
    report(4, NOTHING_UNKNOWN)
      .mockResolvedValueOnce({ ...settled, wiremapStatus: 4 })
      .mockResolvedValueOnce({ ...settled, wiremapStatus: 4 })
      .mockResolvedValue(settled)
    popUp('labelUsed')
    await answer()
    // While the cabling is looked at again the hub counts as starting, and nothing is said yet.
    expect([hub.isStarting.read(), screen.queryByTestId('PopupModal')]).toEqual([true, null])
    await wait(2000)
    // The first press is refused even though the tester has settled by now: `findStartObstacle`
    // stores the later answer but still returns 'wiremapFaulty'. That stored answer lets the next
    // press through.
    expect(textOf('PopupModal')).toContain('There is issue in wiremap')
    await answer()
    popUp('labelUsed')
    await answer()
    expect(getActiveRouteName()).toBe('AutoTestProgressScreen')
  })

  test('over another one that was begun while the cable was looked at', async () => {
    await openFiberHub(LL)
    // Answers that stay unsettled keep the automatic start waiting, which leaves time to begin the
    // live test below.
    report(4, NOTHING_UNKNOWN)
    popUp('labelUsed')
    await answer()
    act(() => pressTest(hub))
    // Long enough for the earlier start to end. It then finds the hub left and gives up before it
    // can set a popup or open a second test.
    await wait(10_000)
    expect([getActiveRouteName(), hub.popup.read()]).toEqual(['TestScreen', null])
  })
})

/** An automatic test runs. */
async function startTest(): Promise<void> {
  popUp('labelUsed')
  await answer()
  // Checked here so that a refused start fails at once, not in a later wait for a result.
  expect(getActiveRouteName()).toBe('AutoTestProgressScreen')
}

test('without a reference the user may test all the same, and is asked once', async () => {
  await openFiberHub(LL)
  // An empty reference replaces the one that `openFiberHub` has just taken.
  setSetRefDetailInfo(new SetRefrenceModel())
  popUp('labelUsed')
  await answer()
  expect(textOf('PopupModal')).toContain('Set Ref is not performed')
  // Confirming the question waives the reference. `performAutoTest` does not check it again, which
  // is why the user is asked once.
  await answer()
  await finishTest()
  expect([getActiveRouteName(), textOf('NoReference')]).toEqual(['SummaryAutoTest', 'No reference'])
})

test('without a reference a cable still needs its label', async () => {
  await openFiberHub(LL)
  setSetRefDetailInfo(new SetRefrenceModel())
  setCurrentProfile(withLabel(CurrentProfile, ''))
  popUp('labelUsed')
  await answer()
  // The first answer ends at the missing reference, before the label was looked at. After the
  // waiver `performAutoTest` checks the label itself, so the second answer brings up the next
  // obstacle.
  await answer()
  expect([getActiveRouteName(), textOf('PopupModal')]).toEqual([
    'Home_AutoTest',
    expect.stringContaining('select appropr'),
  ])
})

describe('a test without a result leads back to the hub', () => {
  // An async function turns the throw into a rejected promise, which is how a failing command
  // reaches its caller.
  const refuse = async () => {
    throw new Error('refused')
  }
  // In the first row the command is accepted but the replaced method measures nothing, so no
  // answer follows. The last row does measure, but without the 850 calibration the answer is of no
  // use and the test ends with the same message as silence.
  test.each<[string, () => unknown, string]>([
    [
      'after the silence of its tester',
      () => vi.spyOn(testers.fiber, 'writeAutoTestLoopBack').mockResolvedValue(1),
      'The Auto Test is taking a long time',
    ],
    [
      'after a refused command',
      () => vi.spyOn(testers.fiber, 'writeAutoTestLoopBack').mockImplementation(refuse),
      'Automatic test unsuccessful',
    ],
    [
      'after an answer that cannot be read',
      () => setCurrentDeviceInfo({ ...CurrentDeviceInfo, CALIBRATION_850: undefined }),
      'The Auto Test is taking a long time',
    ],
  ])('%s', async (_, prepare, text) => {
    await openFiberHub(LL)
    prepare()
    takeReference(LL)
    await startTest()
    // Must outlast the time the test itself allows its tester, or the popup would not be there
    // yet.
    await wait(15_000)
    expect(textOf('PopupModal')).toContain(text)
    await answer()
    expect(navigationRef.getRootState()!.routes.map(({ name }) => name)).toEqual(['Home_AutoTest'])
  })

  test('after the loss of its tester, which is told once', async () => {
    await openFiberHub(LL)
    await startTest()
    // Back does not abandon a running test, so the loss below still meets the progress screen.
    await answer('BackBtnClick')
    expect(getActiveRouteName()).toBe('AutoTestProgressScreen')
    const payload = { disconnectEventId: 7, disconnectedDeviceName: 'Noxel-7' }
    // Both changes go into one `act`, so the emptied device info and the disconnect event are in
    // place before the popup is read.
    act(() => {
      setCurrentDeviceInfo(new DeviceInfoModel())
      store.dispatch({ type: 'SET_DEVICE_DISCONNECT_EVENT', payload })
    })
    expect(textOf('PopupModal')).toContain('Noxel-7 is disconnected.')
    await answer()
    expect(getActiveRouteName()).toBe('Home_AutoTest')
    // Answering the popup clears the event, so it does not remain for another screen to report.
    expect(store.getState().bleConnectInfo.isDeviceDisconnect).toBe(false)
  })

  test('by itself in a series', async () => {
    await openFiberHub(LL)
    vi.spyOn(testers.fiber, 'writeAutoTestLoopBack').mockResolvedValue(1)
    vi.spyOn(testers.fiber, 'getError_Code').mockImplementation(refuse)
    await startTest()
    // Set after the start, so the test begins with the usual checks but ends as part of a series,
    // where no popup has to be confirmed.
    act(() => setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true }))
    await wait(15_000)
    // Nobody is called back from another screen.
    act(() => navigationRef.navigate('SetReference'))
    await wait(5000)
    // The way back to the hub is held until the progress screen is in front again, which the steps
    // below bring about.
    expect(getActiveRouteName()).toBe('SetReference')
    act(() => navigationRef.goBack())
    await wait(2000)
    expect(getActiveRouteName()).toBe('Home_AutoTest')
  })
})

describe('a summary', () => {
  const openUnsaved = async () => {
    // Overrides the setting of `beforeEach` and has to precede the test, whose result would
    // otherwise be saved by itself.
    setCurrentSettingsInfo({ demoMode: true, autoSave: AutoSaveOptions.NONE })
    await openFiberHub(LL)
    await startTest()
    await finishTest()
    expect(getActiveRouteName()).toBe('SummaryAutoTest')
  }
  // `getByTestId` throws if there is no such button, so this suits summaries that offer a next
  // test; the one for a cord uses `queryByTestId` instead.
  const canTest = () => !screen.getByTestId<HTMLButtonElement>('TestStart').disabled

  test.each([
    ['Back', 'BackBtnClick', 'Home_AutoTest'],
    ['Home', 'ProjectHomeBtn', 'NewHomeScreen'],
  ])('that is left by %s asks about a result that is not saved', async (_, button, route) => {
    await openUnsaved()
    expect([canTest(), hasUnsavedResult()]).toEqual([false, true])
    await answer(button)
    expect(textOf('PopupModal')).toContain('skip saving')
    // Cancelling keeps the summary and its result, which can then be saved. After that the same
    // button leaves without a question.
    await answer('errCancelBtn')
    await answer('TestSave')
    expect([canTest(), hasUnsavedResult()]).toEqual([true, false])
    await answer(button)
    expect(getActiveRouteName()).toBe(route)
  })

  test.each([
    ['saved', AutoSaveOptions.ALL],
    ['unsaved', AutoSaveOptions.NONE],
  ])('waits for the user to come back from another screen to a %s result', async (_, autoSave) => {
    setCurrentSettingsInfo({ demoMode: true, autoSave })
    await openFiberHub(LL)
    // The spy still calls the real method and just counts. One call at the end shows that coming
    // back takes over the finished test and does not measure again.
    const start = vi.spyOn(LiveTest.prototype, 'start')
    await startTest()
    act(() => navigationRef.navigate('SetReference'))
    await wait(100)
    await finishTest()
    const isUnsaved = autoSave === AutoSaveOptions.NONE
    expect([getActiveRouteName(), hasUnsavedResult()]).toEqual(['SetReference', isUnsaved])
    act(() => navigationRef.goBack())
    await wait(100)
    await wait(100)
    expect([getActiveRouteName(), textOf('TestLabel')]).toEqual(['SummaryAutoTest', 'A-0001'])
    expect([hasUnsavedResult(), start.mock.calls.length]).toEqual([isUnsaved, 1])
  })

  test('offers to save what could not be saved by itself', async () => {
    await openFiberHub(LL)
    // Makes the automatic save fail as a full disk would. The result then counts as unsaved: the
    // next test is blocked and the summary offers 'Save'.
    const write = vi.spyOn(phone.files, 'apply').mockRejectedValue(new Error('disk full'))
    await startTest()
    await finishTest()
    expect([canTest(), textOf('TestSave')]).toEqual([false, 'Save'])
    // Writing has to work again before the button is pressed, or the second attempt would fail
    // too.
    write.mockRestore()
    await answer('TestSave')
    expect([canTest(), (await readResults()).length]).toEqual([true, 1])
  })

  test('saves under another label, and the next cable has that of this test', async () => {
    await openUnsaved()
    await answer('TestSaveAs')
    const field = screen.getByTestId<HTMLInputElement>('generalModalTextInput1')
    expect(field.value).toBe('A-0001')
    fireEvent.change(field, { target: { value: 'Cable-7' } })
    await answer('generalOkBtn')
    // 'Cable-7' differs from the route's label, so it is passed to `save` and the job stays at
    // A-0001. Confirming 'A-0001' unchanged would have been a usual save.
    expect([textOf('TestLabel'), CurrentProfile.LabelScheme.CurrentLabel]).toEqual([
      'Cable-7',
      'A-0001',
    ])
  })

  test('is left for the next cable as soon as this one is taken out, but not unsaved', async () => {
    await openUnsaved()
    // Taking out the cable does not close the summary while its result is unsaved.
    act(() => wire(LOCAL_LOOP_CONNECTED, 1))
    await wait(100)
    expect(getActiveRouteName()).toBe('SummaryAutoTest')
    // Plugged in again, so that the removal after the save is a new change.
    act(() => wire(LOCAL_LOOP_CONNECTED))
    await answer('TestSave')
    // An unsettled report is not taken for a removal, even with an unknown connection; status 1
    // below is.
    act(() => wire(NOTHING_UNKNOWN, 4))
    await wait(100)
    expect(getActiveRouteName()).toBe('SummaryAutoTest')
    act(() => wire(LOCAL_LOOP_CONNECTED, 1))
    await wait(100)
    expect(getActiveRouteName()).toBe('Home_AutoTest')
  })

  test('shows its verdict on the tester too, and no longer than itself', async () => {
    // Within this test the name hides the imported `show`; `openHub` still uses the imported one.
    const show = vi.spyOn(testers.fiber, 'writeTestState')
    // `calls` is a list of argument lists, and flattening it leaves the bare values in the order
    // they were sent.
    const shown = () => show.mock.calls.flat(2)
    await openFiberHub(LL)
    await startTest()
    // Short steps pin down when the summary appears to within 50 ms. Nothing is sent in the first
    // 400 ms, and the verdict is there after 600 ms, so its delay lies between 400 and about 650
    // ms.
    while (getActiveRouteName() !== 'SummaryAutoTest') await wait(50)
    await wait(400)
    expect(shown()).toEqual([])
    await wait(200)
    expect(shown()).toEqual([1])
    await answer('TestStart')
    expect(shown()).toEqual([1, 9])
    // Shows that leaving has ended the exchange and that no delayed verdict follows.
    await wait(5000)
    expect(shown()).toEqual([1, 9])
  })

  test('leads a series back to the hub when its next test is due, unless it is stopped', async () => {
    await openFiberHub(LL)
    const series = { AutomatedAutoTestIsInProgress: true, TestInterval: '60' }
    // The interval counts from here. Start, measurement and two answers take about 4.3 s, so after
    // another 50 s the summary is still open at 54.3 s; 10 s later the 60 are over.
    setAutomatedAutoTestInfo({ ...series, StartTime: Date.now() })
    await startTest()
    await finishTest()
    // During a series this button asks whether to stop, and does not start a test.
    await answer('TestStart')
    expect(textOf('PopupModal')).toContain('stop continuous test')
    await answer('errCancelBtn')
    await wait(50_000)
    expect(getActiveRouteName()).toBe('SummaryAutoTest')
    act(() => navigationRef.navigate('SetReference'))
    await wait(10_000)
    // The next test is due by now, but the summary is covered and waits to be in front before it
    // leads to the hub.
    expect(getActiveRouteName()).toBe('SetReference')
    act(() => navigationRef.goBack())
    await wait(100)
    expect(getActiveRouteName()).toBe('Home_AutoTest')

    setAutomatedAutoTestInfo({ ...series, StartTime: Date.now() })
    await startTest()
    await finishTest()
    await answer('TestStart')
    await answer()
    // Longer than the interval, so a series that was still running would have left the summary.
    await wait(60_000)
    expect([getActiveRouteName(), canTest()]).toEqual(['SummaryAutoTest', true])
  })

  test('has the job of a series stay where it is, whatever the cloud says', async () => {
    await openFiberHub(LL)
    const series = { AutomatedAutoTestIsInProgress: true, TestInterval: '60' }
    setAutomatedAutoTestInfo({ ...series, StartTime: Date.now() })
    await startTest()
    await finishTest()
    // A function, because the same request is made twice: it is refused while the series runs and
    // succeeds once it is stopped.
    const recycle = () => recycleJobs(job.Project.Name, [job.ProfileName], async () => {})
    await expect(recycle()).rejects.toThrow(InUseError)
    await answer('TestStart')
    await answer()
    await recycle()
    expect(await readResults()).toEqual([])
  })

  test('has its job stay where it is until it is saved there', async () => {
    await openUnsaved()
    // `press` does not wait as `answer` does, so the save is still under way when the job is to be
    // recycled.
    press('TestSave')
    const recycled = recycleJobs(job.Project.Name, [job.ProfileName], async () => {})
    // The expectation is attached before the wait, so the rejection does not go unhandled in the
    // meantime.
    const refusal = expect(recycled).rejects.toThrow(InUseError)
    await wait(100)
    await refusal
    expect((await readResults()).length).toBe(1)
  })

  test('that the far end covers with a test of the next cable keeps its label to itself', async () => {
    await openUnsaved()
    // Taken before the spy is set, because the mock passes its call on to the real method.
    const read = FiberInspectionRecords.readForResults
    vi.spyOn(FiberInspectionRecords, 'readForResults').mockImplementation(async results => {
      // Slows the save down, so that the next test's screen opens while the result is still on its
      // way to disk.
      await pause(500)
      return read(results)
    })
    // The far end asks for a test under A-0001, the label of the result that is not saved yet.
    // Once that result has claimed it, the new test moves on to A-0002.
    act(() => {
      store.dispatch({ type: 'SET_REMOTE_AUTO_TEST_TRIGGER', payload: true })
      navigationRef.navigate('TestScreen', { cableId: 'A-0001', startedFromRemote: true })
    })
    // The screen is there before the result is on disk.
    await wait(100)
    expect([getActiveRouteName(), await readResults()]).toEqual(['TestScreen', []])
    await wait(2000)
    expect(textOf('TestProgressLabel')).toBe('A-0002')
  })

  test('of a reference cord is saved by hand, and leaves the job at its label', async () => {
    await openFiberHub(LL)
    setDefaultTRCProfile({ ...CurrentProfile, Limit: MMTRCLimit })
    setCurrentProfile({ ...CurrentProfile, ISTRCON: true })
    // A cord brings its own label with the route, and the job's label scheme plays no part in it.
    const params = { cableId: 'Cord 1', trcMode: true }
    act(() => navigationRef.navigate('AutoTestProgressScreen', params))
    await wait(100)
    await finishTest()
    expect([textOf('TestLimit'), screen.queryByTestId('TestStart')]).toEqual(['TRC', null])
    // Saving by itself is switched on here, yet the result of a cord still waits for this button.
    await answer('TestSave')
    expect((await readResults()).map(({ Id }) => Id)).toEqual(['Cord 1'])
    expect(CurrentProfile.LabelScheme.CurrentLabel).toBe('A-0001')
  })

  test('without a test has nothing to show, and can be left', async () => {
    await openFiberHub(LL)
    act(() => navigationRef.navigate('SummaryAutoTest'))
    await wait(100)
    // With no finished test to take over there is no outcome, so the notice is the whole content,
    // without a verdict or tabs.
    expect(textOf('SummaryAutoTest')).toBe('No Data Available')
    await answer('BackBtnClick')
    expect(getActiveRouteName()).toBe('Home_AutoTest')
  })
})
