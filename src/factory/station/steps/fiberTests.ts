// The tests of a fiber device: a loop, a single fiber, and a link to another tester.
import { FiberDeviceType, SelectedSetup, Status, TestOptionType } from '../../../core/constants'
import { appEvents } from '../../../core/eventBus'
import { isMultimodeJob } from '../../../core/kinds'
import { logInfo, toJson } from '../../../core/log'
import {
  PreProduction_DualEnd_SetRefInfo,
  PreProductionAutoTest_DualEnd_Info,
  PreProductionAutoTestInfo,
  type PreProductionSetRef,
  PreProductionSetRefInfo,
  PreProductionSimplexSetRefInfo,
  setPreProductionAutoTest_DualEnd_Info,
  setPreProductionAutoTestInfo,
} from '../../../core/preProduction'
import type { ProjectProfileModel, TestResultModel } from '../../../core/records'
import { ToastService, ToastTime } from '../../../core/toastService'
import { strings } from '../../../i18n/strings'
import {
  calculateDEUDTestResult,
  calculateLoopBackTestResult,
  type Reference,
} from '../../../measurement/fiberResults'
import { MMSimplexProfile, SMSimplexProfile } from '../../../measurement/jobLimits'
import type { DualEndedData, LoopbackData } from '../../../packets/testData'
import { TestResultRepo } from '../../../repositories/testResultRepo'
import { startTestPosition } from '../../../testRun/position'
import {
  setTestTimeoutClock,
  startDualEndTest,
  startLocalLoopTest,
  stopTestTimeoutClock,
  TestRunEvent,
} from '../../../testRun/testRun'
import { clearPendingAutoTestCompletion } from '../../../testRun/whoseAnswer'
import { simplexPowerMeterPreProd } from '../benchReadings'
import {
  setAutoTest_DE_LongCableData,
  setAutoTestShortCableData,
  setSimplexShortCableData,
} from '../deviceResults'
import { type Bench, NoVerdict, type Step, type Verdict } from '../station'
import {
  brokenCable,
  isLit,
  link,
  loop,
  otherDeviceOrSetup,
  otherSetup,
  readCable,
  type Setup,
} from './cabling'
import { endDisplay, hear } from './fiberAnswer'
import { judgeLongCable, judgeShortCable } from './judgeTest'
import { hasLevels } from './references'
import { startSimplexMeter } from './simplexMeter'
import { toLinkRecord, toLoopRecord } from './testRecord'

/**
 * Typed as unknown so that `includes` accepts whatever type the device reports; `connect` turns
 * away a type that is not listed.
 */
const tested: readonly unknown[] = [FiberDeviceType.MM, FiberDeviceType.SM, FiberDeviceType.AT]

/** Metres of the cord through which single fibers are tested. */
const CORD = 2

/**
 * Thrown before anything is measured, because a loss cannot be worked out without the levels to
 * subtract from.
 */
function missingReference(): NoVerdict {
  const { MISSINGSETREFTITLE, SETREFERROR } = strings.SetReference
  return new NoVerdict(MISSINGSETREFTITLE, SETREFERROR)
}

/**
 * Asks the operator to connect the cable, then throws at the first thing that is not right. Device
 * type and reference come first because they need no reading of the cable. Whoever returns from
 * here has a tested device type, a reference with near levels and a lit cable of the right
 * connection.
 */
async function connect(bench: Bench, setup: Setup, text: string, reference: PreProductionSetRef) {
  const { device } = bench
  await bench.ask({ title: strings.SetReference.ALERTTITLE, text })
  if (!tested.includes(device.FiberDeviceType)) throw otherDeviceOrSetup(device)
  if (!hasLevels(reference)) throw missingReference()
  const cable = await readCable(bench)
  // Comes before the check for light, so a dark cable of the wrong kind is reported as a matter of
  // device or setup, not as broken.
  if (cable.connectionType !== setup.connectionType) throw otherDeviceOrSetup(device, cable)
  if (!isLit(cable)) throw brokenCable()
}

/** Has the device test its cable; late and repeated answers are not taken. */
async function measure<D extends LoopbackData>(
  { device, task }: Bench,
  start: (job: ProjectProfileModel) => Promise<void>,
  job: ProjectProfileModel,
): Promise<D> {
  // Listening begins before the command is sent, so an answer that arrives while `start` is still
  // pending is not lost. The first of COMPLETED and TIMEOUT settles the promise, and later events
  // change nothing.
  const answer = hear<D>(task, (take, fail) => {
    const subscriptions = [
      appEvents.addListener(TestRunEvent.COMPLETED, take),
      appEvents.addListener(TestRunEvent.TIMEOUT, () => {
        const { AUTOTESTPOPTAKINGLKONGTIME } = strings.AutoTestPopup
        fail(new NoVerdict(strings.SetReference.ALERTTITLE, AUTOTESTPOPTAKINGLKONGTIME, true))
      }),
    ]
    // Runs at the end of the step, whichever way it ends, so no listener is left to hear the
    // events of a later test.
    return () => {
      stopTestTimeoutClock()
      for (const subscription of subscriptions) subscription.remove()
    }
  })
  // Started only once the listeners are in place, so that a timeout cannot pass unheard.
  setTestTimeoutClock(undefined, device)
  await task.answer(start(job))
  const data = await answer
  clearPendingAutoTestCompletion(data)
  // Stopped here as well as at the end of the step: calculating and saving still follow, and their
  // time must not count as silence of the device.
  stopTestTimeoutClock()
  return data
}

/** The station keeps its results itself: the repository's copy is for the log. */
async function file(
  { task }: Bench,
  result: TestResultModel,
  { isPassed, card }: Required<Verdict>,
  keep: (result: TestResultModel) => void,
  saved: string,
): Promise<Verdict> {
  // `Object.assign` writes the status into `result` itself, so `judged` is the same object, and
  // both the repository and `keep` receive it with its status.
  const judged = Object.assign(result, { TestStatus: isPassed ? Status.PASS : Status.FAIL })
  // Saving comes before `keep`: if it fails, the station keeps no result and the operator is not
  // told that it was saved.
  const copy = await task.answer(TestResultRepo.createTestResultForPreProduction(judged))
  logInfo(`Create Test Result in TestData screen${toJson(copy)}`)
  keep(judged)
  ToastService.show(saved, 'success', ToastTime.LONG)
  return { isPassed, card }
}

export const loopTest: Step = {
  name: 'loopTest',
  label: () => strings.PreProdTestScreen.AUTOTESTWITHSHORTCABLE,
  isOffered: ({ configuration }) => configuration.isKnown,
  async run(bench) {
    const { device, tester, task } = bench
    // A copy, so that the job of the bench stays as it is for other steps. Measuring, calculating
    // and the record all use this one.
    const job = { ...bench.job, Configuration: loop.Configuration, IsSimplex: false }
    const { ASKLLAUTOTESTDESCRIPTION, AUTOTEST_DETAILS } = strings.PreProdTestScreen
    await connect(bench, loop, ASKLLAUTOTESTDESCRIPTION, PreProductionSetRefInfo)
    const data = await measure<LoopbackData>(bench, startLocalLoopTest, job)
    const { delay, loopbackNearMes } = await task.answer(
      calculateLoopBackTestResult(data, job, {
        deviceInfo: device,
        setRefInfo: PreProductionSetRefInfo as Reference,
        isAtBench: true,
      }),
    )
    // Must be stored before the judging below, which is handed PreProductionAutoTestInfo and takes
    // its counts from there. Fields not named here are carried over from what was stored before.
    setPreProductionAutoTestInfo({
      ...PreProductionAutoTestInfo,
      Delay: delay,
      NearMeasurement: loopbackNearMes,
      ADC_Count_NearLong: data.adc_Count_LongWL,
      ADC_Count_NearShort: data.adc_Count_ShortWL,
    })
    // Not awaited, and a failure is only logged, so the device's display cannot spoil a test that
    // is already measured.
    endDisplay(tester)
    const result = toLoopRecord({ device, job }, PreProductionSetRefInfo)
    const judged = judgeShortCable(device, result, PreProductionAutoTestInfo, AUTOTEST_DETAILS)
    const saved = strings.Toast.SAVEDAUTOTESTSHORTCABLESSUCCESSFULLY
    return file(bench, result, judged, setAutoTestShortCableData, saved)
  },
}

/** How a single fiber is stored. */
const toSimplexJob = (job: ProjectProfileModel): ProjectProfileModel => ({
  ...job,
  Limit: isMultimodeJob(job) ? MMSimplexProfile : SMSimplexProfile,
  // Not the code of the set-up but its name, by which results of the bench are known.
  Configuration: SelectedSetup.LL as string as ProjectProfileModel['Configuration'],
  TestOption: TestOptionType.SINGLEFIBER,
})

export const simplexTest: Step = {
  name: 'simplexTest',
  label: () => strings.PreProdTestScreen.SIMPLEXWITHSHORTCABLE,
  // A verdict of loopReference is enough, even a failed one, because that step returns its verdict
  // only after it has also taken the reference for single fibers.
  isOffered: ({ configuration, state }) =>
    configuration.isKnown && state.read().verdicts.loopReference !== undefined,
  async run(bench) {
    const { device, task, job, station } = bench
    // Uses the cable that the station last read and does not read it anew. Only a known link is
    // refused; with no cable known, the test goes on.
    const cable = station.wiremap.state.read().fiber
    if (cable?.connectionType === link.connectionType) throw otherSetup(cable)
    const reference = PreProductionSimplexSetRefInfo
    if (!hasLevels(reference)) throw missingReference()
    startTestPosition(job)
    // Must resolve before the power is read, as it waits for the first simplex reading. Light and
    // meter then stay on until the step ends.
    await startSimplexMeter(bench)
    const NearMeasurement = await task.answer(simplexPowerMeterPreProd(CORD, reference, job))
    // Delay is set to 0 explicitly, since the spread would otherwise carry over the delay of an
    // earlier loop test.
    setPreProductionAutoTestInfo({ ...PreProductionAutoTestInfo, Delay: 0, NearMeasurement })
    // Only the record gets the altered job; the measurement above ran with the job of the bench.
    const result = toLoopRecord({ device, job: toSimplexJob(job) }, reference)
    const { SIMPLEX_DETAILS } = strings.PreProdTestScreen
    const judged = judgeShortCable(device, result, PreProductionAutoTestInfo, SIMPLEX_DETAILS)
    const saved = strings.Toast.SAVEDSIMPLEXSHORTCABLESSUCCESSFULLY
    return file(bench, result, judged, setSimplexShortCableData, saved)
  },
}

export const linkTest: Step = {
  name: 'linkTest',
  label: () => strings.PreProdTestScreen.AUTOTESTDEWITHLONGCABLE,
  givesWay: true,
  isOffered: ({ configuration }) => configuration.isKnown,
  async run(bench) {
    const { device, tester, task } = bench
    const job = { ...bench.job, Configuration: link.Configuration, IsSimplex: false }
    const { ASKDEAUTOTESTDESCRIPTION } = strings.PreProdTestScreen
    // The link has a reference of its own, with levels for both ends; `connect` requires those of
    // the near end.
    await connect(bench, link, ASKDEAUTOTESTDESCRIPTION, PreProduction_DualEnd_SetRefInfo)
    const data = await measure<DualEndedData>(bench, startDualEndTest, job)
    const { delay, dualNearMes, dualFarMes } = await task.answer(
      calculateDEUDTestResult(data, job, {
        deviceInfo: device,
        setRefInfo: PreProduction_DualEnd_SetRefInfo as Reference,
        isAtBench: true,
      }),
    )
    // The far counts come from the `adc_CountF_` fields of the same answer. As in the loop test,
    // this must be stored before the judging, which reads its counts from here.
    setPreProductionAutoTest_DualEnd_Info({
      ...PreProductionAutoTest_DualEnd_Info,
      Delay: delay,
      NearMeasurement: dualNearMes,
      FarMeasurement: dualFarMes,
      ADC_Count_NearLong: data.adc_Count_LongWL,
      ADC_Count_NearShort: data.adc_Count_ShortWL,
      ADC_Count_FarLong: data.adc_CountF_LongWL,
      ADC_Count_FarShort: data.adc_CountF_ShortWL,
    })
    endDisplay(tester)
    const result = toLinkRecord({ device, job })
    const judged = judgeLongCable(device, result, PreProductionAutoTest_DualEnd_Info)
    const saved = strings.Toast.SAVEDDUALENDAUTOTESTLONGCABLESSUCCESSFULLY
    return file(bench, result, judged, setAutoTest_DE_LongCableData, saved)
  },
}
