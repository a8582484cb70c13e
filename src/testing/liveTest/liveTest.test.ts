/*
 * Drives a LiveTest from end to end against a platform in memory, with a scripted tester, files
 * without a disk and a fake clock. A typical test opens the object, raises tester events or
 * dispatches to the store, lets time pass with wait(), and then looks at the run state, the
 * outcome, the commands sent and the stored results. Job, settings, tester and reference are
 * shared by the whole module, so beforeEach sets them up anew, and afterEach closes the object
 * before the real clock returns.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import {
  AutoSaveOptions,
  ConnectionType,
  CopperDeviceType,
  DeviceConfigurationType,
  LabelSchemeType,
  ProfileType,
  TestOptionDetails,
  TestOptionType,
} from '../../core/constants'
import {
  getCopperWiremap,
  setAutomatedAutoTestInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setSetRefDetailInfo,
  setWiremapInfo,
} from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { LoggerManager } from '../../core/logger'
import {
  type CopperWiremap,
  DeviceInfoModel,
  type LimitModel,
  type ProjectProfileModel,
  SetRefrenceModel,
} from '../../core/records'
import { store } from '../../core/store'
import { ToastService } from '../../core/toastService'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import { raiseTesterEvent } from '../../drivers/testerEvents'
import { MMTRCLimit, setDefaultTRCProfile } from '../../measurement/jobLimits'
import { loopReading as loop, multimodeTester } from '../../measurement/multimodeFixture'
import { setOwnReference, setupOfJob } from '../../measurement/setReference'
import { encodeVersion } from '../../packets/deviceInfo'
import type { DualEndedData, LoopbackData } from '../../packets/testData'
import { encodeCopperWiremap } from '../../packets/wiremap'
import type { ScriptedAnswer } from '../../platform/standIns/bleScripted'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { FiberInspectionRecords } from '../../repositories/inspectionRecords'
import { InUseError } from '../../repositories/jobsInUse'
import { ProfileRepo } from '../../repositories/profileRepo'
import { recycleJobs } from '../../repositories/recycling'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { getTesterContext, watchTester } from '../../tester/testerContext'
import { getCurrentLabelFromStorage } from '../../testRun/labelAdvance'
import { consumePendingAutoTestCompletion, forgetAnswers } from '../../testRun/whoseAnswer'
import { navigationRef } from '../../ui/navigation'
import { LiveTest, type LiveTestParams } from './liveTest'

const { LL, DEUD, DEBD } = DeviceConfigurationType
/**
 * Taken while the module loads, before a test replaces the current job. openJob builds its jobs on
 * this one.
 */
const defaultJob = CurrentProfile
const openHub = vi.fn()
const toast = vi.fn()

let phone: MemoryPlatform
let live: LiveTest
/**
 * Set by open() and called in afterEach. A test that opens twice has to close the first object
 * itself, as the second open() replaces this.
 */
let close: () => void
let blur: () => void
let endWatch: () => void

/**
 * Moves the fake clock and lets promises settle on the way, so an event is usually followed by a
 * wait. The default of 50 ms is far below the limits under test: 15 seconds for an answer and 20
 * seconds between the tests of a series.
 */
const wait = (milliseconds = 50) => vi.advanceTimersByTimeAsync(milliseconds)
const run = () => live.state.read().run
const outcome = () => live.outcome.state.read()
/**
 * What was written so far, oldest first, so the length tells how many measurements this side has
 * begun. A loop gives [2, 1], each direction of a bi-directional test [2, 2], and a cord in a loop
 * [3, 1].
 */
const commands = () => phone.ble.written('6600/6601')

const fiberTester = {
  IsConnected: true,
  CopperTesterON: false,
  MPOTesterON: false,
  ...multimodeTester,
}
/**
 * A fresh model is filled, so fields that are not given fall back to its defaults: connect({})
 * stands for having no tester.
 */
const connect = (device: object = fiberTester) =>
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), device))

const versions = { STM_Version: '4.1.46', NRF_Version: '4.1.46' }
/**
 * The near readings are those of the loop, and the far end adds its own. Both ends have the same
 * firmware here, because a difference would end the test.
 */
const link: DualEndedData = {
  ...loop,
  temperature_Far: 160,
  adc_CountF_LongWL: 9000,
  opampgain1F_LongWL: 10,
  opampgain2F_LongWL: 10,
  adc_CountF_ShortWL: 8192,
  opampgain1F_ShortWL: 10,
  opampgain2F_ShortWL: 10,
  TiaGain_Far: 100_000,
  batteryStatus: 80,
  Near_STM_Version: versions.STM_Version,
  Near_NRF_Version: versions.NRF_Version,
  Far_STM_Version: versions.STM_Version,
  Far_NRF_Version: versions.NRF_Version,
}
/**
 * The flag isPoE is what tells this reading from the wiremap of a cable, which comes through the
 * same event.
 */
const portPower = {
  ...{ isPoE: true, type: 2, class: 4, dcHigh: 1, dcLow: 2, dc: 3, voltage: 48 },
  pair: '12-36',
}
/** The loop loses 0.5 and 0.8 dB against it. */
const reference = { Loss_LongWaveLength: -36, Loss_ShortWaveLength: -34.7 }

/**
 * The setup is taken from the current job, so this has to follow a change of job. Fields in taken
 * win, for example to give the far end a serial number.
 */
const takeReference = (taken: Partial<SetRefrenceModel> = {}) =>
  setOwnReference({
    TimeStamp: 1,
    Delay: 100,
    ReferenceSetup: setupOfJob(CurrentProfile),
    NearMeasurement: reference,
    FarMeasurement: reference,
    ...taken,
  })

/** Each kind of tester has a link of its own. */
async function openLink(): Promise<void> {
  // Connecting needs the clock to move. Awaiting it at once would hang, so the promise is kept,
  // two seconds are let pass, and only then is it awaited.
  const connected = DeviceManagerProxy().deviceConnect('AA:10:0B:FC:7A:9E')
  await wait(2000)
  await connected
}

/**
 * Puts a wiremap into the store, as a tester would report it. The default status of 3 lets a test
 * start; 1 is used for a dark fiber, and 0 for a cable that is gone.
 */
function wire(connectionType: ConnectionType, wiremapStatus = 3): void {
  const payload = { connectionType, wiremapStatus, deviceRole: 1 as const }
  store.dispatch({ type: 'UPDATE_DEVICE_WIREMAP_NOTIFICATION_DATA', payload })
}

/**
 * Makes a job current, stores it and takes a reference that fits it. The changes replace whole
 * fields: a LabelScheme among them drops the one given here, with its end at A-0009.
 */
async function openJob(changes: Partial<ProjectProfileModel>): Promise<void> {
  setCurrentProfile({
    ...defaultJob,
    Configuration: LL,
    LabelScheme: {
      ...defaultJob.LabelScheme,
      LabelSchmeType: LabelSchemeType.SIMPLELABEL,
      End: 'A-0009',
    },
    ...changes,
  })
  await ProfileRepo.createProfile(CurrentProfile)
  takeReference()
}

/**
 * Opens the object and gives it the focus, which is what starts the first test unless the
 * parameters prevent it. After the wait it is usually measuring, refusing or asking.
 */
async function open(params: LiveTestParams = {}): Promise<void> {
  live = new LiveTest({ cableId: 'A-0001', ...params }, openHub)
  close = live.open()
  blur = live.focus()
  await wait()
}

/**
 * Looks at the files and not at the state of the object. Without an argument it takes the job that
 * is current at the call. The list is sorted, and a label with two results appears twice.
 */
const stored = async ({ Project, ProfileName } = CurrentProfile) => {
  const results = await TestResultRepo.getAllTestResultDataByProjectAndProfile(
    Project.Name,
    ProfileName,
  )
  return results.map(({ Id, TestStatus }) => `${Id} ${TestStatus}`).sort()
}

// The order counts: the clock is faked before anything can set a timer, the platform is in place
// before a link is opened on it, and the wiremap comes after the reset of the store, which would
// wipe it.
beforeEach(async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(ToastService, 'show').mockImplementation(toast)
  phone = useMemoryPlatform()
  store.dispatch({ type: 'RESET_APP_STATE' })
  setCurrentSettingsInfo({ autoSave: AutoSaveOptions.ALL })
  connect()
  await openLink()
  forgetAnswers()
  endWatch = watchTester()
  wire(ConnectionType.LOCAL_LOOP_CONNECTED)
  await openJob({})
})
// The series flag is shared and would turn the next test into a part of a series. The counts of
// openHub and toast are shared as well and have to start from zero.
afterEach(() => {
  close()
  endWatch()
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: false })
  vi.clearAllMocks()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test('a loop is tested at once, judged, saved under its label, and the next label waits', async () => {
  await open()
  // Opening is enough: the command is out although nobody has pressed a button.
  expect([run(), live.state.read().label, commands()]).toEqual(['measuring', 'A-0001', [[2, 1]]])
  raiseTesterEvent('AUTO_TEST_LOOPBACK_DATA_VALUE', loop)
  await wait()
  expect(run()).toBe('idle')
  expect(outcome()).toMatchObject({ save: 'done', isSaveOffered: false, nextLabel: 'A-0002' })
  expect(await stored()).toEqual(['A-0001 Pass'])
  expect(await getCurrentLabelFromStorage(CurrentProfile)).toBe('A-0002')

  // The save has moved the label of the job on, and the next start picks it up from there.
  live.start({ isByUser: true })
  await wait()
  expect(live.state.read().label).toBe('A-0002')
})

/** By the tester's clock, which counts seconds. */
let testerTime = loop.timeStamp!
const answerLoop = async (data: Partial<LoopbackData> = {}) => {
  // An equal time stamp marks a repeated answer, which is ignored, so each answer gets a stamp at
  // least one second later than the one before, and not behind the fake clock. The data come last,
  // which lets a test repeat a stamp on purpose.
  testerTime = Math.max(testerTime + 1000, Date.now())
  raiseTesterEvent('AUTO_TEST_LOOPBACK_DATA_VALUE', { ...loop, timeStamp: testerTime, ...data })
  await wait()
}
/**
 * The answer of a link uses the same event as the data of a set reference. Tests further down
 * check that the two are told apart.
 */
const answerLink = async (data: Partial<DualEndedData> = {}) => {
  testerTime = Math.max(testerTime + 1000, Date.now())
  raiseTesterEvent('SET_REF_DATA_VALUE', { ...link, timeStamp: testerTime, ...data })
  await wait()
}

test('the log tells the steps of a fiber test in their order', async () => {
  const info = vi.spyOn(LoggerManager.prototype, 'Info')
  await open()
  await answerLoop()
  // The categories of the steps begin with their number, and other entries are left out. The
  // joined digits match only if each step is logged once and in order.
  const steps = info.mock.calls.map(([category]) => category).filter(name => /^\d/.test(name))
  expect(steps.map(name => name[0]).join('')).toBe('1234567')
})

describe('before a start', () => {
  // Each case spoils one condition of a setup that is otherwise good, so the refusal can have no
  // other cause.
  test.each<[string, () => unknown]>([
    ['a tester for other jobs', () => connect({ ...fiberTester, FiberDeviceType: 1 })],
    ['a link in a job for loops', () => wire(ConnectionType.DUAL_END_CONNECTED)],
    ['a dark fiber', () => wire(ConnectionType.LOCAL_LOOP_CONNECTED, 1)],
  ])('%s is refused, and nothing is sent', async (_, prepare) => {
    prepare()
    await open()
    expect([run(), commands()]).toEqual(['refused', []])
    live.dismiss()
    // There is no result to stay for, so dismissing the refusal leads to the hub.
    expect(openHub).toHaveBeenCalledOnce()
  })

  test('the user may go on without a set reference, or go back', async () => {
    // The empty model takes away the reference that openJob has just stored.
    setSetRefDetailInfo(new SetRefrenceModel())
    await open()
    expect([run(), commands()]).toEqual(['confirmingNoReference', []])
    live.confirm()
    await wait()
    expect([run(), commands()]).toEqual(['measuring', [[2, 1]]])
  })
})

test('a full disk is told before a test, and the user may test all the same', async () => {
  // The answer false means that there is no room. This leads to a question and not to a refusal,
  // as confirming below shows.
  phone.files.keepRoom = async () => false
  await open()
  expect([run(), commands()]).toEqual(['confirmingNoRoom', []])
  live.confirm()
  await wait()
  expect([run(), commands()]).toEqual(['measuring', [[2, 1]]])
})

describe('when all labels have results', () => {
  // The range ends at A-0002, so two saved tests use it up. Each test below starts with both
  // labels taken, two commands sent and the job pointing at A-0001 again.
  beforeEach(async () => {
    const LabelScheme = { ...CurrentProfile.LabelScheme, End: 'A-0002' }
    await openJob({ Configuration: DEUD, LabelScheme })
    wire(ConnectionType.DUAL_END_CONNECTED)
    await open()
    await answerLink()
    live.start({ isByUser: true })
    await wait()
    await answerLink()
    // Checked here already, because the tests below mean nothing if the labels are not used up.
    expect(await stored()).toEqual(['A-0001 Pass', 'A-0002 Pass'])
  })

  test('the user is asked before the next test, and may choose another label first', async () => {
    live.start({ isByUser: true })
    await wait()
    expect([run(), live.state.read().repeatedLabel]).toEqual(['confirmingRepeat', 'A-0001'])
    live.dismiss()
    // The command count is still two: the question came before anything was sent, and dismissing
    // it leads to the hub, where a label can be chosen.
    expect([run(), openHub.mock.calls.length, commands().length]).toEqual(['idle', 1, 2])

    // From here on nothing is saved by itself, so the repeated test leaves an open result behind.
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
    live.start({ isByUser: true })
    await wait()
    live.confirm()
    await wait(1000)
    expect(run()).toBe('measuring')
    await answerLink()
    // The label is settled; what is left to ask is whether the result may go.
    live.start({ isByUser: true })
    await wait()
    expect(run()).toBe('confirmingLoss')
    await live.outcome.save()
    // A confirmed repeat adds a second result under A-0001 and does not replace the first one.
    expect(await stored()).toEqual(['A-0001 Pass', 'A-0001 Pass', 'A-0002 Pass'])
  })

  test('a test of the far end, which asks nobody, is saved by hand', async () => {
    // A start from the far end cannot wait for an answer to a question. The repeated label is
    // therefore told with the outcome, and the result is left open although auto save is on.
    store.dispatch({ type: 'SET_REMOTE_AUTO_TEST_TRIGGER', payload: true })
    await wait()
    await answerLink()
    expect(outcome()).toMatchObject({ save: 'open', isSaveOffered: true, repeatedLabel: 'A-0001' })
    live.start({ isByUser: true })
    await wait()
    expect(run()).toBe('confirmingRepeat')
    // A-0003 lies beyond the end of the range and is accepted. The question that is still open
    // does not stand in the way of saving.
    await live.saveAs('A-0003')
    expect(await stored()).toEqual(['A-0001 Pass', 'A-0002 Pass', 'A-0003 Pass'])
  })

  test('cables that are tested one after the other at the tester get labels of their own', async () => {
    // A result that is still open is stored when the next test begins. The third goes to A-0003 as
    // the fourth starts, the fourth to A-0004 as the fifth starts, and the fifth stays open.
    for (let cable = 3; cable <= 5; cable++) {
      store.dispatch({ type: 'SET_REMOTE_AUTO_TEST_TRIGGER', payload: true })
      await wait()
      await answerLink()
    }
    const known = ['A-0001 Pass', 'A-0002 Pass']
    expect(await stored()).toEqual([...known, 'A-0003 Pass', 'A-0004 Pass'])
    expect(outcome()).toMatchObject({ save: 'open', repeatedLabel: 'A-0001' })
  })

  // The numbers are the last digits of the labels that the first four tests get. After two fails
  // the cable keeps A-0003 until it passes, and the next one gets A-0004; with auto save of all
  // results the four get 3, 4, 5 and 6.
  test.each([
    ['"Only pass": a cable that fails keeps its label', AutoSaveOptions.ONLYPASS, [3, 3, 3, 4]],
    ['"None": the same', AutoSaveOptions.NONE, [3, 3, 3, 4]],
    ['"All": each test has another label, as before', AutoSaveOptions.ALL, [3, 4, 5, 6]],
  ])('and tests are begun at the tester, with auto save %s', async (_, autoSave, labels) => {
    setCurrentSettingsInfo({ autoSave })
    // One cable passes at the third test, and another one after it.
    for (const adc_Count_LongWL of [500, 500, 9000, 9000, 9000]) {
      store.dispatch({ type: 'SET_REMOTE_AUTO_TEST_TRIGGER', payload: true })
      await wait()
      await answerLink({ adc_Count_LongWL })
    }
    const verdicts = ['Fail', 'Fail', 'Pass', 'Pass']
    // The order already fits the sorted list, since under one label Fail comes before Pass.
    const added = verdicts.map((verdict, index) => `A-000${labels[index]} ${verdict}`)
    expect(await stored()).toEqual(['A-0001 Pass', 'A-0002 Pass', ...added])
    expect(outcome()).toMatchObject({ save: 'open', repeatedLabel: 'A-0001' })
  })

  test('"Save as" takes the label that the next test would have got', async () => {
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
    for (const adc_Count_LongWL of [500, 9000]) {
      store.dispatch({ type: 'SET_REMOTE_AUTO_TEST_TRIGGER', payload: true })
      await wait()
      await answerLink({ adc_Count_LongWL })
    }
    // The question is raised and dismissed on purpose: the open result must survive it.
    live.start({ isByUser: true })
    await wait()
    live.dismiss()
    await live.saveAs('A-0001')
    // The fail was stored as A-0003 when the second test began. The pass was still open and goes
    // to A-0001, as the user chose, next to the result that was there.
    expect(await stored()).toEqual(['A-0001 Pass', 'A-0001 Pass', 'A-0002 Pass', 'A-0003 Fail'])
  })

  test('a cable that failed keeps its label also after a test without an answer', async () => {
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.ONLYPASS })
    // Undefined stands for a test that gets no answer: its 15 seconds run out instead. The cable
    // keeps A-0003 across that gap, so its fail and its later pass share the label.
    for (const answer of [{ adc_Count_LongWL: 500 }, undefined, {}]) {
      store.dispatch({ type: 'SET_REMOTE_AUTO_TEST_TRIGGER', payload: true })
      await wait()
      await (answer ? answerLink(answer) : wait(15_000))
    }
    expect(await stored()).toEqual(['A-0001 Pass', 'A-0002 Pass', 'A-0003 Fail', 'A-0003 Pass'])
  })

  test('a series goes on', async () => {
    setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true, TestInterval: '20' })
    // A start that does not come from the user, as in a series, does not ask about the repeated
    // label.
    live.start()
    await wait()
    expect(run()).toBe('measuring')
  })
})

describe('an answer', () => {
  test('that the tester repeats gives one result, and the next one is heard', async () => {
    await open()
    await answerLoop()
    // Holds the stamp of the answer that was just judged, which turns the next two answers into
    // exact repeats of it.
    const repeated = { timeStamp: testerTime }
    await answerLoop(repeated)
    live.start({ isByUser: true })
    await wait(2000)
    await answerLoop(repeated)
    // The repeat is ignored both while nothing runs and while the second test is waiting, so that
    // test is still measuring and has no result.
    expect([run(), await stored()]).toEqual(['measuring', ['A-0001 Pass']])
    await answerLoop()
    expect(await stored()).toEqual(['A-0001 Pass', 'A-0002 Pass'])
  })

  test('that comes late is judged all the same', async () => {
    await open()
    // The time limit is reached, but the test goes on listening: the answer below takes the place
    // of the message.
    await wait(15_000)
    expect(run()).toBe('timedOut')
    await answerLoop()
    expect([run(), await stored()]).toEqual(['idle', ['A-0001 Pass']])
  })

  test('that cannot be read is told, and the next test can start', async () => {
    await open()
    // The calibration value disappears after the command was sent, so measuring works and only the
    // evaluation fails. The run has to return to idle, or no other test could start.
    connect({ ...fiberTester, CALIBRATION_850: undefined })
    await answerLoop()
    expect([run(), outcome()]).toEqual(['idle', null])
    expect(toast).toHaveBeenCalledWith('Automatic test unsuccessful.', 'error', 2000)
  })
})

test('a lost tester ends the test, and no time limit of it comes after', async () => {
  // The store has to know which tester is connected. The address is the one that openLink
  // connected to and that is dropped below.
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id: 'AA:10:0B:FC:7A:9E' } })
  await open()
  phone.ble.drop('AA:10:0B:FC:7A:9E')
  // Longer than the limit of 15 seconds: a timer that was left behind would have turned the state
  // into timedOut by now.
  await wait(20_000)
  expect(run()).toBe('idle')
})

test('a test without a verdict does not seem to have that of the cable before it', async () => {
  await open()
  await answerLoop()
  live.start({ isByUser: true })
  await wait()
  store.dispatch({ type: 'SET_DEVICE_DISCONNECT_EVENT', payload: { disconnectEventId: 1e6 } })
  // The outcome was emptied when the second test started, so the pass of A-0001 cannot be taken
  // for its verdict.
  expect([run(), outcome()]).toEqual(['idle', null])
  live.start({ isByUser: true })
  await wait()
  // The second test gave no result, so A-0002 is still the next label.
  expect(live.state.read().label).toBe('A-0002')
})

test('a silent tester leaves an unsaved result on show, and the user on the screen', async () => {
  setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
  await open()
  await answerLoop()
  live.start({ isByUser: true })
  await wait()
  // Agrees to lose the open result. It is given up only when a new one arrives, so after the
  // silence it is still there and can be saved.
  live.confirm()
  await wait(15_100)
  expect(run()).toBe('timedOut')
  live.dismiss()
  // An unsaved result also keeps the user here: dismissing the message does not open the hub.
  expect([openHub.mock.calls.length, live.outcome.isUnsaved()]).toEqual([0, true])
  await live.outcome.save()
  expect(await stored()).toEqual(['A-0001 Pass'])
})

describe('a result that is not saved', () => {
  beforeEach(() => setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE }))
  // With limits of zero, the answer that passes elsewhere fails.
  const noLoss = { ShortLoss: 0, LongLoss: 0, EndAdapterLoss: 0 }
  // Two presses 50 ms apart imitate a double tap.
  const pressTwice = async (press: () => void) => {
    press()
    await wait()
    press()
    await wait()
  }

  test('is not replaced by the next test before the user has agreed', async () => {
    await open()
    await answerLoop()
    const first = outcome()
    await pressTwice(() => live.start({ isByUser: true }))
    // The second press has not answered the question that the first one raised, and no second
    // command has gone out.
    expect([run(), commands().length]).toEqual(['confirmingLoss', 1])
    live.dismiss()
    expect([run(), outcome(), openHub.mock.calls.length]).toEqual(['idle', first, 0])
    // After a second, the following presses count as new ones.
    await wait(1000)
    live.start({ isByUser: true })
    await wait()
    // The next question is not answered by the same double tap.
    setOwnReference({})
    await pressTwice(() => live.confirm())
    // The first confirm accepts the loss and raises the question about the missing reference. The
    // second comes too soon to answer that one, so still no command is sent.
    expect([run(), commands().length]).toEqual(['confirmingNoReference', 1])
  })

  test('of a reference cord neither', async () => {
    setUpCord()
    await open({ trcMode: true, cableId: 'TRC_REF_CORD-01' })
    await answerLoop()
    live.start({ isByUser: true })
    await wait()
    // The loss is asked about first. The question about the label of a cord appears once its
    // result is saved.
    expect([run(), commands().length]).toEqual(['confirmingLoss', 1])
  })

  // The last column is the label of the test that the far end has begun. It moves on after a pass
  // and stays after a fail, although both results are stored.
  test.each([
    ['a pass, and the next cable is tested', {}, 'A-0001 Pass', 'A-0002'],
    ['a fail, and its cable is tested again', noLoss, 'A-0001 Fail', 'A-0001'],
  ])('is saved when the far end goes on: %s', async (_, limit, saved, label) => {
    await openJob({ Configuration: DEUD, Limit: { ...defaultJob.Limit, ...limit } })
    wire(ConnectionType.DUAL_END_CONNECTED)
    await open()
    await answerLink()
    store.dispatch({ type: 'SET_REMOTE_AUTO_TEST_TRIGGER', payload: true })
    await wait()
    expect([run(), await stored(), live.state.read().label]).toEqual(['measuring', [saved], label])
    await wait(15_000)
    // The earlier result was stored when the far end went on, so after the silence there is
    // nothing left to show.
    expect([run(), outcome()]).toEqual(['timedOut', null])
  })
})

test('a pair fails with its second fiber, which is what is seen and asked about', async () => {
  await openJob({
    Configuration: DEUD,
    TestOption: TestOptionType.DUPLEXFIBER_SEPARATEID,
    TestOptionDetails: TestOptionDetails.APPEND_A_B,
  })
  setCurrentSettingsInfo({ autoSave: AutoSaveOptions.ONLYPASS })
  wire(ConnectionType.DUAL_END_CONNECTED)
  await open()
  // The low count affects only the second fiber, so the two records of one answer differ.
  await answerLink({ adc_Count_LongWL: 500 })
  expect(outcome()?.records.map(({ TestStatus }) => TestStatus)).toEqual(['Pass', 'Fail'])
  // The index shown points at the failed fiber, the second of two. One fail is enough to keep auto
  // save of passes from storing the pair.
  expect(outcome()).toMatchObject({ shown: 1, save: 'open', isSaveOffered: true })
})

describe('saving', () => {
  test('that fails is told and offered again; the result is stored once', async () => {
    // Each write is rejected until the mock is restored, so the automatic save fails and the
    // result is offered by hand.
    const write = vi.spyOn(phone.files, 'apply').mockRejectedValue(new Error('disk full'))
    await open()
    await answerLoop()
    expect(outcome()).toMatchObject({ save: 'open', isSaveOffered: true })
    expect(toast).toHaveBeenCalledWith('Test result could not be saved.', 'error', 2000)
    write.mockRestore()
    // Deliberately not awaited, so that a second save is asked for while this one is under way.
    // Still only one result may reach the disk.
    void live.outcome.save()
    await live.outcome.save()
    expect(await stored()).toEqual(['A-0001 Pass'])
  })

  test('takes along the end faces that were looked at under its label, and shows them', async () => {
    const { Project, ProfileName } = CurrentProfile
    const look = (label: string, overall: 'PASS' | 'FAIL') =>
      FiberInspectionRecords.saveInspectionRecord(Project.Name, ProfileName, label, {
        verdict: { overall },
      })
    // Gives one verdict per record of the result, taken from the inspection that is attached to
    // it.
    const shown = () => outcome()?.inspections.map(found => found?.Data_1_1?.verdict?.overall)
    await look('A-0001', 'PASS')
    await look('B-7', 'FAIL')
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
    await open()
    await answerLoop()
    expect(shown()).toEqual(['PASS'])
    // Saving under B-7 exchanges the attached inspection for the one of that label, which failed.
    await live.outcome.save('B-7')
    expect(shown()).toEqual(['FAIL'])

    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.ALL })
    live.start()
    await wait()
    await answerLoop()
    // B-7 was not the label of the job, so the job still stands at A-0001. The second test is
    // saved there and shows the inspection of that label again.
    expect([outcome()?.save, shown()]).toEqual(['done', ['PASS']])
  })

  test('under another label leaves the job where it is', async () => {
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
    await open()
    await answerLoop()
    await live.saveAs('B-7')
    // The result is stored already. This further save adds no second copy and does not take it
    // back to its first label.
    await live.outcome.save()
    expect(outcome()?.records[0]?.Id).toBe('B-7')
    expect([await stored(), await getCurrentLabelFromStorage(CurrentProfile)]).toEqual([
      ['B-7 Pass'],
      'A-0001',
    ])
    live.start({ isByUser: true })
    await wait()
    expect(live.state.read().label).toBe('A-0001')
  })

  test('who looks for another label and takes its own goes on at the next one', async () => {
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
    await open()
    await answerLoop()
    // Choosing the label under test in "Save as" counts as an ordinary save, so the job moves on
    // to A-0002.
    await live.saveAs('A-0001')
    expect([await stored(), await getCurrentLabelFromStorage(CurrentProfile)]).toEqual([
      ['A-0001 Pass'],
      'A-0002',
    ])
  })
})

test('coming back to the screen starts a test, but never over an unsaved result or without a tester', async () => {
  setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
  await open()
  await answerLoop()
  // The first return finds an open result, the second no tester, and the third neither obstacle.
  // Only the third starts a test.
  live.focus()
  await wait()
  expect([run(), commands().length]).toEqual(['idle', 1])
  await live.outcome.save()
  connect({})
  live.focus()
  await wait()
  expect(run()).toBe('idle')
  connect()
  live.focus()
  await wait()
  expect(run()).toBe('measuring')
})

describe('a cable that is taken out', () => {
  const { LOCAL_LOOP_CONNECTED, NOTHING_UNKNOWN } = ConnectionType
  // The last two columns are the status of the wiremap and how often the hub opens. With status 0
  // the cable is gone, and it depends on the save whether the hub opens; an unknown connection
  // with status 4 does not count as taken out.
  test.each([
    ['leads to the hub once its result is saved', AutoSaveOptions.ALL, LOCAL_LOOP_CONNECTED, 0, 1],
    ['keeps an unsaved result', AutoSaveOptions.NONE, LOCAL_LOOP_CONNECTED, 0, 0],
    ['is not one that the tester is unsure of', AutoSaveOptions.ALL, NOTHING_UNKNOWN, 4, 0],
  ])('%s', async (_, autoSave, connectionType, status, opened) => {
    setCurrentSettingsInfo({ autoSave })
    await open()
    await answerLoop()
    wire(connectionType, status)
    await wait()
    expect(openHub).toHaveBeenCalledTimes(opened)
  })
})

describe('a bi-directional test', () => {
  beforeEach(async () => {
    await openJob({ Configuration: DEBD, TestOption: TestOptionType.DUPLEXFIBER_SAMEID })
    wire(ConnectionType.DUAL_END_CONNECTED)
    await open()
    // After this answer the first direction is done, and each test below begins with the request
    // to swap the cables.
    await answerLink()
  })

  test('waits for the swapped cables and gives one result of both directions', async () => {
    // A further answer before the user has confirmed must not count as the second direction, or
    // cables that were not swapped would be judged.
    await answerLink()
    expect([run(), outcome()]).toEqual(['awaitingSwap', null])
    live.confirm()
    await wait()
    expect([run(), commands()]).toEqual([
      'measuring',
      [
        [2, 2],
        [2, 2],
      ],
    ])
    await answerLink({ adc_Count_LongWL: 8000 })
    expect(outcome()?.records).toHaveLength(1)
    const [result] = outcome()!.records as unknown as Record<string, { LossData?: number }>[]
    // The near and far readings of the first direction come first, then those of the second. The
    // lower count was sent with the second near reading, so only index 2 shows more loss.
    const losses = ['F1Long_MR', 'F2Long_RM', 'F11Long_MR', 'F22Long_RM'].map(
      key => result?.[`${key}_TestDetail`]?.LossData,
    )
    // Only the second near reading is another one.
    expect(losses[1]).toBe(losses[0])
    expect(losses[3]).toBe(losses[0])
    expect(losses[2]).toBeGreaterThan(losses[0]!)
  })

  test('goes on after a late first direction', async () => {
    live.dismiss()
    live.start()
    // The limit runs out before the first direction is answered. The late answer still leads to
    // the swap, and the test still counts as begun here.
    await wait(15_000)
    await answerLink({ delay: 600 })
    expect([run(), live.isOwn]).toEqual(['awaitingSwap', true])
  })

  test('goes on only when the link is there again, and can be given up', async () => {
    wire(ConnectionType.NOTHING_UNKNOWN, 0)
    // Confirming has no effect while the link is down: the state stays and the number of commands
    // remains one.
    live.confirm()
    await wait()
    expect([run(), commands()]).toEqual(['awaitingSwap', [[2, 2]]])
    live.dismiss()
    expect([run(), openHub.mock.calls.length]).toEqual(['idle', 1])
  })
})

test.each([
  ['ends a real test', false, 'firmwareDiffers', 0],
  ['does not matter to simulated testers', true, 'idle', 1],
])('different firmware at both ends %s', async (_, demoMode, state, results) => {
  await openJob({ Configuration: DEUD })
  wire(ConnectionType.DUAL_END_CONNECTED)
  await open()
  // Set after the command was sent and before the answer, since the versions are compared when the
  // answer comes in.
  setCurrentSettingsInfo({ autoSave: AutoSaveOptions.ALL, demoMode })
  // The near end has 4.1.46 and the far end 4.0.1. In a real test this leaves no outcome at all,
  // hence the 0 in the table.
  await answerLink({ Far_STM_Version: '4.0.1' })
  expect([run(), outcome()?.records.length ?? 0]).toEqual([state, results])
})

test('another tester at the far end needs a reference of its own', async () => {
  await openJob({ Configuration: DEUD })
  // The reference names R1 as the far tester. An answer from R2 must not be judged against it,
  // while one from R1 is.
  takeReference({ FarMeasurement: { ...reference, Serial_Number: 'R1' } })
  wire(ConnectionType.DUAL_END_CONNECTED)
  await open()
  await answerLink({ Far_Serial_Number: 'R2' })
  expect([run(), outcome()]).toEqual(['confirmingUnreferenced', null])
  live.start({ isByUser: true })
  await wait()
  await answerLink({ Far_Serial_Number: 'R1' })
  expect([run(), outcome()?.records.length]).toEqual(['idle', 1])
})

describe('a test that the far end starts', () => {
  // Raises the event of a start at the far end. Besides an open LiveTest, the watch from
  // beforeEach listens to it and sets the trigger in the store.
  const farStart = async () => {
    raiseTesterEvent('SET_REFERENCE_OR_AUTO_TEST_START_STATUS', [2])
    await wait()
  }
  beforeEach(async () => {
    // No navigator is mounted here, so the call that would open the test screen is replaced.
    vi.spyOn(navigationRef, 'navigate').mockReturnValue()
    await openJob({ Configuration: DEUD })
    wire(ConnectionType.DUAL_END_CONNECTED)
  })

  test('is waited for, not started again, and its early answer is not missed', async () => {
    await farStart()
    // The answer arrives before the object exists. It has to be kept until open() picks it up.
    raiseTesterEvent('SET_REF_DATA_VALUE', link)
    await farStart()
    // The given cableId is not used as a label: the result below is stored as A-0001.
    await open({ cableId: 'Label needs to manage in new flow', startedFromRemote: true })
    expect([commands(), await stored()]).toEqual([[], ['A-0001 Pass']])
    // The trigger has to be cleared once it is taken up, or it could start a further test.
    expect(store.getState().fiberDeviceWireMap.remoteAutoTestTrigger).toBe(false)
  })

  test.each([
    ['another fiber tester', { ProfileType: ProfileType.SMF }],
    ['a copper tester', { ProfileType: ProfileType.LPCU, TestOption: TestOptionType.CU_T568B }],
  ])('is refused by a job for %s, and so is its answer', async (_, job) => {
    await openJob({ Configuration: DEUD, ...job })
    await farStart()
    await open({ startedFromRemote: true })
    expect(run()).toBe('refused')
    // The far end answers although the job was refused. With no fitting job to judge it by, the
    // answer is dropped and the refusal stays.
    await answerLink()
    expect([run(), await stored()]).toEqual(['refused', []])
    expect(store.getState().fiberDeviceWireMap.remoteAutoTestTrigger).toBe(false)
  })

  test('is not judged by what the tester measured before it', async () => {
    await open()
    close()
    // Arrives after the close and belongs to the test before. The start that follows must make it
    // void, so the new test goes on waiting.
    await answerLink()
    await farStart()
    await open({ startedFromRemote: true })
    expect([run(), await stored()]).toEqual(['measuring', []])
  })

  test('goes on from there with the other direction, too', async () => {
    await openJob({ Configuration: DEBD, TestOption: TestOptionType.DUPLEXFIBER_SAMEID })
    await farStart()
    await open({ startedFromRemote: true })
    await answerLink()
    // The test was begun elsewhere, so nobody confirms the swap here.
    expect([run(), live.isOwn]).toEqual(['awaitingSwap', false])
    // The second direction is taken without a confirm, unlike in a test begun here, and no command
    // is sent for either direction.
    await answerLink({ adc_Count_LongWL: 8000 })
    expect([run(), commands(), await stored()]).toEqual(['idle', [], ['A-0001 Pass']])
  })

  test('takes over an open screen, for a limited time', async () => {
    await open()
    await answerLink()
    await farStart()
    expect(run()).toBe('measuring')
    await wait(15_000)
    // The one command is from the first test. The far end started the second, but its waiting is
    // limited in the same way.
    expect([run(), commands().length]).toEqual(['timedOut', 1])
  })

  test('after a fail is of the same cable, and saved as usual', async () => {
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.ONLYPASS })
    await open()
    await answerLink()
    // The fail stays open until the far end starts again and is then stored as A-0002. The pass
    // that follows has the same label and is saved at once, which moves the job on to A-0003.
    for (const adc_Count_LongWL of [500, 9000]) {
      await farStart()
      await answerLink({ adc_Count_LongWL })
    }
    expect(outcome()).toMatchObject({ save: 'done', nextLabel: 'A-0003' })
    expect(await stored()).toEqual(['A-0001 Pass', 'A-0002 Fail', 'A-0002 Pass'])
  })

  test('over a reference cord is judged as a cable, and has its label', async () => {
    // A loop loses 0.5 and 0.8 dB against the reference, far more than the 0.1 dB allowed here.
    // The cord therefore fails, while the same readings pass by the limits of the job.
    setUpCord({ ShortLimit: 0.1, LongLimit: 0.1 })
    await open({ trcMode: true, cableId: 'TRC_REF_CORD-01' })
    await answerLink()
    await farStart()
    await answerLink()
    // The start from the far end stores the open result of the cord under its own label; the test
    // that follows is an ordinary one and gets A-0001.
    expect(await stored()).toEqual(['A-0001 Pass', 'TRC_REF_CORD-01 Fail'])
  })
})

describe('data of a set reference are no test result', () => {
  beforeEach(async () => {
    await openJob({ Configuration: DEUD })
    wire(ConnectionType.DUAL_END_CONNECTED)
    await open()
  })

  test('where a test is over', async () => {
    await answerLink()
    // No test is waiting at this moment, so these data must not become a result, neither now nor
    // when the screen is opened again.
    await answerLink({ delay: 250 })
    close()
    // Opened without a start of its own, so a result could come only from the data that arrived
    // before.
    await open({ skipAutoStartOnFocus: true })
    expect([run(), outcome(), await stored()]).toEqual(['idle', null, ['A-0001 Pass']])
  })

  test('where its screen covers a test that had no answer', async () => {
    await wait(15_000)
    // Another screen lies on top now. Although a timed-out test normally accepts a late answer,
    // this one must not be taken.
    blur()
    await answerLink()
    expect([run(), await stored()]).toEqual(['timedOut', []])
    // The data have not been used up: they are still there for the screen that asked for them.
    expect(consumePendingAutoTestCompletion()).toEqual({ ...link, timeStamp: testerTime })
  })
})

describe('a continuous series', () => {
  beforeEach(() =>
    setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true, TestInterval: '5' }),
  )

  test('tests again 20 seconds after each test, also after a silent one', async () => {
    await open()
    await answerLoop()
    // Ends just short of 20 seconds after the answer, so still only the first command has been
    // sent. The extra second below crosses that mark.
    await wait(19_000)
    expect(commands()).toHaveLength(1)
    await wait(1000)
    expect([run(), commands().length]).toEqual(['measuring', 2])
    await wait(15_000)
    expect(run()).toBe('timedOut')
    // The pause is counted from the end of the silent test, so the third command comes 20 seconds
    // after its time limit.
    await wait(20_000)
    expect([run(), commands().length]).toEqual(['measuring', 3])
    // Three tests have been started, but only the first has been answered. The silent one counts
    // as started and not as completed.
    expect(getTesterContext().continuousTest).toEqual({ completed: 1, started: 3 })
  })

  test('waits for a cable that is not there, and can be stopped meanwhile', async () => {
    wire(ConnectionType.NOTHING_UNKNOWN, 0)
    await open()
    live.dismiss()
    // Outside a series, dismissing a refusal opens the hub. Here it stays closed, and the series
    // tries again after its pause.
    expect([run(), openHub.mock.calls.length]).toEqual(['idle', 0])
    wire(ConnectionType.LOCAL_LOOP_CONNECTED)
    await wait(20_000)
    expect(run()).toBe('measuring')
  })

  test('is not held up by a result that nobody saves', async () => {
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
    await open()
    await answerLoop()
    // Nobody is there to answer a question about the loss, so the series replaces the open result
    // without asking.
    await wait(20_000)
    expect([run(), commands().length]).toEqual(['measuring', 2])
  })

  test('ends when it is stopped', async () => {
    await open()
    await answerLoop()
    live.stopSeries()
    // Three pauses go by without another command. The hub was opened once, by the stop itself.
    await wait(60_000)
    expect([commands().length, openHub.mock.calls.length]).toEqual([1, 1])
  })
})

/** Cords may lose 1 dB, but for the changes. */
function setUpCord(limit: Partial<LimitModel> = { ShortLimit: 1, LongLimit: 1 }): void {
  setDefaultTRCProfile({ ...CurrentProfile, Limit: { ...MMTRCLimit, ...limit } })
  setCurrentProfile({ ...CurrentProfile, ISTRCON: true })
}

test('a reference cord keeps its label, is saved by hand, and asks before it is tested again', async () => {
  setUpCord()
  await open({ trcMode: true, cableId: 'TRC_REF_CORD-01' })
  expect(commands()).toEqual([[3, 1]])
  await answerLoop()
  expect(outcome()).toMatchObject({ save: 'open', isSaveOffered: true })
  await live.outcome.save()
  // A cord has its own label, so saving it does not move the label of the job.
  expect(await getCurrentLabelFromStorage(CurrentProfile)).toBe('A-0001')
  live.start({ isByUser: true })
  await wait()
  // After the save there is nothing to lose, so the question is about the label, which the next
  // test of a cord would use again.
  expect([run(), commands().length]).toEqual(['confirmingLabel', 1])
  live.confirm()
  await wait()
  expect([run(), live.state.read().label]).toEqual(['measuring', 'TRC_REF_CORD-01'])
})

describe('when another job becomes current', () => {
  const folderOf = ({ Project, ProfileName }: ProjectProfileModel) =>
    `Marvex/Projects/${Project.Name}/${ProfileName}`

  /** Every text below a folder, by its path. */
  async function readAll(folder: string): Promise<string[][]> {
    // A folder yields the pairs found below it and a file yields a list with its own pair. One
    // level of flattening therefore leaves plain pairs of path and text.
    const entries = await phone.files.list(folder)
    const texts = entries.map(async ({ path, isFolder }) =>
      isFolder ? readAll(path) : [[path, await phone.files.readText(path)]],
    )
    return (await Promise.all(texts)).flat()
  }

  /** Under it every test fails, and is cabled, labelled and stored in another way. */
  let other: ProjectProfileModel
  let filesOfOther: string[][]

  beforeEach(async () => {
    await openJob({
      ProfileName: 'Other',
      Configuration: DEUD,
      TestOption: TestOptionType.DUPLEXFIBER_SEPARATEID,
      LabelScheme: { ...defaultJob.LabelScheme, Start: 'B-0001', CurrentLabel: 'B-0001' },
      Limit: { ...defaultJob.Limit, ShortLoss: 0, LongLoss: 0, EndAdapterLoss: 0 },
    })
    // Remembered with its files before the job under test is opened. The comparison at the end
    // shows whether anything was written into it.
    other = CurrentProfile
    filesOfOther = await readAll(folderOf(other))
    await openJob({ ProfileName: 'Tested', TestOption: TestOptionType.SINGLEFIBER })
  })

  // Only switches the current job. Unlike openJob it stores nothing and takes no reference.
  const openOther = () => setCurrentProfile(other)
  const saveByHand = () => setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })

  // Each case plays one situation and switches the job in the middle of it. The last two columns
  // are what the tested job should then hold: its results and its next label.
  test.each<[string, () => Promise<unknown>, result: string, nextLabel: string]>([
    [
      'a test under way',
      async () => {
        await open()
        openOther()
        await answerLoop()
      },
      'A-0001 Pass',
      'A-0002',
    ],
    [
      'the second direction of a test',
      async () => {
        await openJob({
          ...CurrentProfile,
          Configuration: DEBD,
          TestOption: TestOptionType.DUPLEXFIBER_SAMEID,
        })
        wire(ConnectionType.DUAL_END_CONNECTED)
        await open()
        await answerLink()
        // The switch falls between the two directions, so the second one starts under another
        // current job and must still finish by the rules of the first.
        openOther()
        live.confirm()
        await wait()
        await answerLink()
      },
      'A-0001 Pass',
      'A-0002',
    ],
    [
      'a copper test',
      async () => {
        connect({ IsConnected: true, CopperDeviceType: CopperDeviceType.COPPER_POE })
        await openLink()
        await openJob({ ...CurrentProfile, ProfileType: ProfileType.CUPOE })
        await open({ isPoETestMode: true })
        openOther()
        raiseTesterEvent('WIREMAP_STATUS_GLOBAL', portPower)
        await wait()
      },
      'A-0001 Info',
      'A-0002',
    ],
    [
      'a reference cord',
      async () => {
        // Called before the switch. A cord leaves the label of the job alone, which is why A-0001
        // is expected as the next one.
        setUpCord()
        await open({ trcMode: true, cableId: 'Cord 1' })
        openOther()
        await answerLoop()
        await live.outcome.save()
      },
      'Cord 1 Pass',
      'A-0001',
    ],
    [
      'a save that was offered',
      async () => {
        saveByHand()
        await open()
        await answerLoop()
        openOther()
        await live.outcome.save()
      },
      'A-0001 Pass',
      'A-0002',
    ],
    [
      'a save under another label',
      async () => {
        await openJob({
          ...CurrentProfile,
          TestOption: TestOptionType.DUPLEXFIBER_SEPARATEID,
          TestOptionDetails: TestOptionDetails.APPEND_A_B,
        })
        saveByHand()
        await open()
        await answerLoop()
        openOther()
        // The pair gets its endings from the chosen label, giving A-0007-A and A-0007-B, while the
        // job itself stays at A-0001.
        await live.outcome.save('A-0007')
      },
      'A-0007-A Pass, A-0007-B Pass',
      'A-0001',
    ],
    [
      'a save that failed before',
      async () => {
        // The automatic save fails while the tested job is still current. The second attempt comes
        // after the switch and has to find its way back to that job.
        const write = vi.spyOn(phone.files, 'write').mockRejectedValue(new Error('disk full'))
        await open()
        await answerLoop()
        write.mockRestore()
        openOther()
        await live.outcome.save()
      },
      'A-0001 Pass',
      'A-0002',
    ],
  ])('%s keeps its own', async (_, run, result, nextLabel) => {
    // Some cases open a changed copy of this job, but under the same project and name, so the
    // object kept here still leads to its files.
    const tested = CurrentProfile
    await run()
    expect(CurrentProfile).toEqual(other)
    // Compares paths and texts, so an added, changed or missing file in the other job is noticed.
    expect(await readAll(folderOf(other))).toEqual(filesOfOther)

    expect((await stored(tested)).join(', ')).toBe(result)
    expect(await getCurrentLabelFromStorage(tested)).toBe(nextLabel)
    const { Name } = tested.Project
    const job = await ProfileRepo.getProjectProfile(Name, tested.ProfileName)
    // Read from the disk, to see that storing the label has not brought in the zero limits of the
    // other job.
    expect([job.LabelScheme.CurrentLabel, job.Limit]).toEqual([nextLabel, tested.Limit])
  })

  test('a series goes on with its own', async () => {
    setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true, TestInterval: '20' })
    const tested = CurrentProfile
    await open()
    await answerLoop()
    openOther()
    await wait(20_000)
    // Moves the tester's clock on by the 20 seconds that have passed, even if it was already ahead
    // of the phone's.
    testerTime += 20_000
    await answerLoop()
    expect([await stored(tested), await stored(other)]).toEqual([
      ['A-0001 Pass', 'A-0002 Pass'],
      [],
    ])
  })

  test('the job of a series stays where it is until the series ends', async () => {
    setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true, TestInterval: '20' })
    const { Project, ProfileName } = CurrentProfile
    await open()
    await answerLoop()
    openOther()
    // The job is no longer the current one, but the series still uses it. It can be recycled once
    // the series has been stopped.
    await expect(recycleJobs(Project.Name, [ProfileName])).rejects.toThrow(InUseError)
    live.stopSeries()
    await recycleJobs(Project.Name, [ProfileName])
    expect(await phone.files.exists(`Marvex/Projects/${Project.Name}/${ProfileName}`)).toBe(false)
  })

  test('the next test is for it, under its own label', async () => {
    await open()
    // The first test runs out of time, so nothing is under way when the job changes, and the next
    // start takes up the new one.
    await wait(15_000)
    openOther()
    // The two jobs are cabled in different ways, and the reference from beforeEach was taken for
    // the setup of the first.
    takeReference()
    wire(ConnectionType.DUAL_END_CONNECTED)
    live.start({ isByUser: true })
    await wait()
    await answerLink()
    // One test gives two records, with the endings -1 and -2. Both fail because of the zero limits
    // of this job, which shows that they were applied.
    expect([await stored(other), live.state.read().label]).toEqual([
      ['B-0001-1 Fail', 'B-0001-2 Fail'],
      'B-0001',
    ])
  })
})

describe('copper', () => {
  // Against a limit of 90, the lengths 85 and 88 pass, while 96 and 91 give a border pass.
  const cable: CopperWiremap = {
    ...getCopperWiremap(null),
    resistanceData: ['8.1', '8.2', '8.1', '8.3'],
    lengthData: [85, 88, 96, 91],
    isPatched: true,
    remoteId: 1,
  }
  beforeEach(async () => {
    connect({
      IsConnected: true,
      CopperTesterON: true,
      CopperDeviceType: CopperDeviceType.COPPER_POE,
      BatteryPercentage: 75,
    })
    await openLink()
    await openJob({
      ProfileType: ProfileType.LPCU,
      TestOption: TestOptionType.CU_T568A,
      Limit: { ...defaultJob.Limit, isLengthEnabled: true, Length: '90' },
    })
    // A stored report is used only if the tester still answers this read. The answer is prepared
    // before the reports are started.
    phone.ble.respond('read 180A/2A29', encodeVersion('2.7.00'))
    // With reports running, the wiremap that a test stores is taken as the last report and is not
    // asked for again.
    getTesterContext().startNotificationWireMapStatus()
    await wait()
  })
  afterEach(async () => {
    void getTesterContext().stopNotificationWireMapStatus()
    // The queue of commands is one for all tests; it must not wait for a clock that is gone.
    await wait(5000)
  })

  // The lengths get the same verdicts in all three cases. Only the wiring differs, so it alone
  // decides between Pass and Fail.
  test.each([
    ['a good cable passes', {}, 'Pass'],
    ['a short fails, although every wire arrives', { isShort: true }, 'Fail'],
    ['shorted wires fail without a flag', { shortData: [11, 11, 8, 8, 8, 8, 8, 8] }, 'Fail'],
  ])('%s, as it was last reported', async (_, faults, verdict) => {
    // The report is stored before the test opens and no event follows, so the test is already over
    // after the first wait.
    setWiremapInfo({ ...cable, ...faults })
    await open()
    expect(run()).toBe('idle')
    expect(outcome()?.records[0]).toMatchObject({
      Length_TestStatus: ['Pass', 'Pass', 'Pass*', 'Pass*'],
      Copper_type: 'T568A',
      DeviceBatteryDetail: { BatteryPercentage: 75 },
    })
    expect([await stored(), await getCurrentLabelFromStorage(CurrentProfile)]).toEqual([
      [`A-0001 ${verdict}`],
      'A-0002',
    ])
  })

  test('a cable that was reported for another job is read anew for the tested one', async () => {
    const tested = CurrentProfile
    // Only two pairs are named here, so the first reading of the packet below ignores the other
    // wires.
    const Cable = { ...tested.Cable, PairCombinations: '12  36', NoOfPairs: '2' }
    setCurrentProfile({ ...tested, ProfileName: 'Two pairs', Cable })
    // An 8 marks a wire that does not arrive, here the two of pair 78.
    const open78 = [0, 1, 2, 3, 4, 5, 8, 8]
    const none = Array(8).fill(8)
    const packet = { status: 0, remoteId: 1, main: open78, remote: open78, short: none }
    // Resistances come in tenths, so 81 is 8.1. Capacitances give lengths at 50 to one: 4250 is
    // 85, 4400 is 88 and 4800 is 96.
    const values = { resistances: [81, 82, 81, 0], capacitances: [4250, 4400, 4800, 0] }
    phone.ble.notify('8800', '8822', encodeCopperWiremap({ ...packet, ...values }))
    // Read for two pairs, the open pair does not count, and only two lengths are kept.
    expect(getCopperWiremap()).toMatchObject({ isOpen: false, lengthData: [85, 88] })
    // The tested job names four pairs. Its reading has to bring back the third length and find the
    // fourth pair open.
    setCurrentProfile({ ...tested, Cable: { ...Cable, PairCombinations: '12  36  45  78' } })
    await open()
    const Length = [85, 88, 96, 0]
    expect(outcome()?.records).toMatchObject([{ TestStatus: 'Fail', isOpen: true, Length }])
  })

  test('a pair that could not be measured is stored as such, and fails its limit', async () => {
    const wires = [0, 1, 2, 3, 4, 5, 6, 7]
    const bytes = encodeCopperWiremap({
      ...{ status: 0, remoteId: 1, main: wires, remote: wires, short: Array(8).fill(8) },
      resistances: [0, '-', 81, 81],
      capacitances: [4250, 0, '-', 4250],
    })
    const limits = { isLengthEnabled: true, Length: '90', isResistanceEnabled: true }
    setCurrentProfile({
      ...CurrentProfile,
      Limit: { ...defaultJob.Limit, ...limits, Resistance: '25' },
    })
    phone.ble.notify('8800', '8822', bytes)
    await open()
    expect(outcome()?.records).toMatchObject([
      {
        TestStatus: 'Fail',
        Resistance: ['0.0', '-', '8.1', '8.1'],
        Resistance_TestStatus: ['Pass', 'Fail', 'Pass', 'Pass'],
        Length: [85, 0, '-', 85],
        Length_TestStatus: ['Pass', 'Pass', 'Fail', 'Pass'],
      },
    ])
    expect(await stored()).toEqual(['A-0001 Fail'])
  })

  test('a cable of two pairs that are not named passes without values of the others', async () => {
    // Without named pairs their number decides, so two of the four values count. The dashes of the
    // others would otherwise fail the limits.
    const Cable = { ...CurrentProfile.Cable, PairCombinations: '', NoOfPairs: '2' }
    const limits = { isLengthEnabled: true, Length: '90', isResistanceEnabled: true }
    const Limit = { ...defaultJob.Limit, ...limits, Resistance: '25' }
    setCurrentProfile({ ...CurrentProfile, Cable, Limit })
    const wires = [0, 1, 2, 3, 8, 8, 8, 8]
    const bytes = encodeCopperWiremap({
      ...{ status: 0, remoteId: 1, main: wires, remote: wires, short: Array(8).fill(8) },
      resistances: [81, 82, '-', '-'],
      capacitances: [4250, 4400, '-', '-'],
    })
    phone.ble.notify('8800', '8822', bytes)
    await open()
    expect(outcome()?.records).toMatchObject([{ TestStatus: 'Pass', Length: [85, 88] }])
  })

  test('a result stays on show whatever a fiber tester, connected since, is cabled with', async () => {
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
    setWiremapInfo(cable)
    await open()
    connect()
    await openLink()
    await openJob({})
    live.start({ isByUser: true })
    await wait()
    // Agrees to lose the copper result. The fiber test then ends without an answer, so that result
    // is still there and can be saved.
    live.confirm()
    await wait()
    expect(run()).toBe('measuring')
    store.dispatch({ type: 'SET_DEVICE_DISCONNECT_EVENT', payload: { disconnectEventId: 2e6 } })
    await live.outcome.save()
    expect([run(), outcome()?.save]).toEqual(['idle', 'done'])
    // For a saved fiber result this wiremap would mean that the cable was taken out and would open
    // the hub. It has no meaning for a copper result.
    wire(ConnectionType.LOCAL_LOOP_CONNECTED, 0)
    await wait()
    expect(openHub).not.toHaveBeenCalled()
  })

  // The first tester has no copper report, so its wiremap is read. The second has one, so it is
  // only asked for a sign of life. The last column names the read that stays silent in each case.
  test.each<[string, Parameters<typeof setWiremapInfo>[0], string]>([
    ['reported no cable yet', { wiremapStatus: 0, connectionType: 0 }, '8800/8822'],
    ['has gone unheard since its last report', cable, '180A/2A29'],
  ])('a tester that %s is asked; its silence ends the test', async (_, reported, asked) => {
    setWiremapInfo(reported)
    phone.ble.respond(`read ${asked}`, 'silence')
    await open()
    expect(run()).toBe('measuring')
    // Shorter than the general limit of 15 seconds: the unanswered read ends the test by itself
    // and with a message of its own.
    await wait(4000)
    expect([run(), outcome()]).toEqual(['idle', null])
    const text = 'Wiremap response timed out. Please try again.'
    expect(toast).toHaveBeenCalledWith(text, 'error', 2000)
  })

  test.each<[string, ScriptedAnswer]>([
    ['only reports while it is asked', 'silence'],
    ['the phone refuses to ask at first', new Error('busy')],
  ])('a tester that %s is there, and its cable is judged', async (_, first) => {
    // The reads take these in turn: the first gets silence or an error, and the second gets a
    // proper answer.
    const answers = [first, encodeVersion('2.7.00')]
    phone.ble.respond('read 180A/2A29', () => answers.shift())
    setWiremapInfo(cable)
    await open()
    expect(run()).toBe('measuring')
    // A report from another characteristic arrives while the first read is still open, which shows
    // that the tester is there.
    phone.ble.notify('180F', '9906', [3, 0])
    await wait(3000)
    expect(outcome()).toMatchObject({ records: [{ TestStatus: 'Pass' }] })
  })

  test('the power on a port is described, not judged; then the tester looks for cables', async () => {
    setCurrentSettingsInfo({ autoSave: AutoSaveOptions.ONLYPASS })
    await open({ isPoETestMode: true })
    // The wiremap of a cable comes in while a port is being watched. It must not end the test.
    raiseTesterEvent('WIREMAP_STATUS_GLOBAL', cable)
    await wait()
    expect(run()).toBe('measuring')
    raiseTesterEvent('WIREMAP_STATUS_GLOBAL', portPower)
    await wait()
    expect(outcome()).toMatchObject({ save: 'open', records: [{ TestStatus: 'Info' }] })
    expect(outcome()?.records[0]).not.toHaveProperty('Main_Data')
    // The first of the two commands switches the tester to ports, and the second puts it back to
    // cables once the power has been read.
    expect(phone.ble.written('8800/8821').slice(-2)).toEqual([[2], [1]])
  })

  test('a port without power ends the test in time', async () => {
    await open({ isPoETestMode: true })
    await wait(15_000)
    // The command for cables is sent after the time limit as well, so the tester is not left in
    // the mode for ports.
    expect([run(), phone.ble.written('8800/8821').at(-1)]).toEqual(['timedOut', [1]])
  })
})
