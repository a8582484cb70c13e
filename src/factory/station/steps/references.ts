// The levels that the tests of a fiber device subtract from, and whether they are those of a good device.

import { LogCategory } from '../../../core/constants'
import { appEvents } from '../../../core/eventBus'
import { logError, toJson } from '../../../core/log'
import { readNumber } from '../../../core/numbers'
import { pause } from '../../../core/pause'
import {
  PreProduction_DualEnd_SetRefInfo,
  type PreProductionSetRef,
  PreProductionSetRefInfo,
  PreProductionSimplexSetRefInfo,
  setPreProduction_DualEnd_SetRefInfo,
  setPreProductionSetRefInfo,
  setPreProductionSimplexSetRefInfo,
} from '../../../core/preProduction'
import type { EndMeasurement } from '../../../core/records'
import { strings } from '../../../i18n/strings'
import type { Side } from '../../../measurement/formulas'
import type { DualEndedData, LoopbackData } from '../../../packets/testData'
import {
  recordTesterError,
  registerTestCompletedNotification,
  TestRunEvent,
} from '../../../testRun/testRun'
import { awaitAnswer, giveUpReference, noteSilence } from '../../../testRun/whoseAnswer'
import type { DeviceUnderTest } from '../../deviceUnderTest'
import { readLinkReference, readLoopReference, simplexSetReferencePreProd } from '../benchReadings'
import { isReferenceWithin, rangeOf } from '../fiberRanges'
import { type Bench, NoVerdict, type Step, type Verdict } from '../station'
import { brokenCable, isLit, link, loop, otherSetup, readCable, type Setup } from './cabling'
import { endDisplay, hear } from './fiberAnswer'
import { type OutOfRange, toReferenceCard } from './fiberCards'
import { startSimplexMeter } from './simplexMeter'

/** The device shows its own state of the cable first. */
const COMMAND_MS = 1000
/**
 * Counted from the moment of listening, not from the command: the pause of 1000 ms and the
 * registration are included, so the device has at most 29 s to answer.
 */
const LIMIT_MS = 30_000
/** A device at the end of a link shows its result first. */
const DISPLAY_MS = 200

const sides = ['short', 'long'] as const
const levelOf = (end: EndMeasurement | undefined, side: Side): number | undefined =>
  readNumber(side === 'short' ? end?.Loss_ShortWaveLength : end?.Loss_LongWaveLength)

/** Nothing can be subtracted from a dark end. */
export const hasLevels = ({
  NearMeasurement: near,
}: Pick<PreProductionSetRef, 'NearMeasurement'>): boolean =>
  sides.every(side => levelOf(near, side) !== undefined)

/**
 * Light is checked before the kind of connection, so a dark cable is reported as broken even if it
 * belongs to another setup.
 */
async function connect(bench: Bench, setup: Setup, text: string): Promise<void> {
  await bench.ask({ title: strings.SetReference.ALERTTITLE, text })
  const cable = await readCable(bench)
  if (!isLit(cable)) throw brokenCable()
  if (cable.connectionType !== setup.connectionType) throw otherSetup(cable)
}

/**
 * Has side effects besides building the error, so it is called only when the time limit has really
 * passed. The record of the error is not awaited, so the operator hears of the silence at once.
 */
function tellSilence(device: DeviceUnderTest, { name }: Setup): NoVerdict {
  noteSilence()
  void recordTesterError(name, device)
  const { SETREFUNSUCCESS, CABLECONNECTION } = strings.SetReference
  return new NoVerdict(SETREFUNSUCCESS, CABLECONNECTION)
}

/** Has the device measure what comes through the cords alone. */
async function measure<D extends LoopbackData>(bench: Bench, setup: Setup): Promise<D> {
  const { device, tester, task } = bench
  // Listener and timer are set before the command goes out, so a quick answer is not missed.
  // Whichever comes first settles the promise.
  const answer = hear<D>(task, (take, fail) => {
    const subscription = appEvents.addListener(TestRunEvent.REFERENCE_COMPLETED, take)
    const timer = setTimeout(() => fail(tellSilence(device, setup)), LIMIT_MS)
    // Runs with the end of the step; otherwise the timer could still note a silence after the
    // device has answered.
    return () => {
      subscription.remove()
      clearTimeout(timer)
    }
  })
  await task.answer(pause(COMMAND_MS))
  await task.answer(registerTestCompletedNotification(setup.connectionType, setup))
  // Both this and the giving up are set before the command is written: an immediate answer is then
  // already expected, and a refused command still ends the waiting.
  awaitAnswer('reference')
  task.onEnd(giveUpReference)
  try {
    // Compared by identity: a setup other than the `loop` object gets the dual-ended command.
    await task.answer(
      setup === loop ? tester.writeSetReferneceLoopBack() : tester.writeSetReferneceDual(),
    )
  } catch (error) {
    // The device's own error goes to the log only; the operator is told about the cable connection
    // instead.
    logError(`The reference is refused | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
    const { ALERTTITLE, CABLECONNECTIONSTATUS } = strings.SetReference
    throw new NoVerdict(ALERTTITLE, CABLECONNECTIONSTATUS)
  }
  return answer
}

/** Compares the levels with those of good devices. */
function judge(
  device: DeviceUnderTest,
  setup: Setup,
  { NearMeasurement, FarMeasurement }: PreProductionSetRef,
): { isPassed: boolean; out: OutOfRange } {
  // A missing level goes in as NaN and not as 0, which could be mistaken for a measured level.
  const isOut = (end: EndMeasurement | undefined, side: Side) =>
    !isReferenceWithin(levelOf(end, side) ?? Number.NaN, rangeOf('SetRefLossconfig', side, device))
  const outsideOf = (end: EndMeasurement | undefined) => ({
    short: isOut(end, 'short'),
    long: isOut(end, 'long'),
  })
  const none = { short: false, long: false }
  // A loop has no far end, so its far flags stay false and cannot fail the reference.
  const out = {
    near: outsideOf(NearMeasurement),
    far: setup === link ? outsideOf(FarMeasurement) : none,
  }
  // One flag is enough to fail: near false and false with far false and true gives false.
  const isPassed = ![out.near, out.far].some(({ short, long }) => short || long)
  return { isPassed, out }
}

/**
 * A reference that fails is kept too, marked 'Fail'. The tests ask only whether its near levels
 * are there, not whether it passed.
 */
function conclude(
  { device }: Bench,
  setup: Setup,
  measured: PreProductionSetRef,
  keep: (reference: PreProductionSetRef) => void,
): Verdict {
  const { isPassed, out } = judge(device, setup, measured)
  keep({ ...measured, TestStatus: isPassed ? 'Pass' : 'Fail' })
  return { isPassed, card: toReferenceCard(device, setup, measured, out) }
}

/** Single fibers are measured by other means, and so have a reference of their own. */
async function takeSimplexReference(bench: Bench): Promise<void> {
  // The meter must be delivering readings before the reference is taken from them.
  await startSimplexMeter(bench)
  const NearMeasurement = await bench.task.answer(simplexSetReferencePreProd())
  setPreProductionSimplexSetRefInfo({ ...PreProductionSimplexSetRefInfo, NearMeasurement })
}

export const loopReference: Step = {
  name: 'loopReference',
  label: () => strings.PreProdTestScreen.SETREFERENCE,
  isOffered: ({ configuration }) => configuration.isKnown,
  async run(bench) {
    const { device, tester, station } = bench
    await connect(bench, loop, strings.PreProdTestScreen.ASKLLSETREFDESCRIPTION)
    const data = await measure(bench, loop)
    // Comes once the answer is in; the device is not waited for, and its refusal is only logged.
    endDisplay(tester)
    const measured = {
      ...PreProductionSetRefInfo,
      Delay: data.delay,
      NearMeasurement: readLoopReference(data, device),
      ADC_Count_NearLong: data.adc_Count_LongWL,
      ADC_Count_NearShort: data.adc_Count_ShortWL,
    }
    // The loop reference is stored before the simplex one is tried, so it remains even if the
    // simplex meter fails.
    const verdict = conclude(bench, loop, measured, setPreProductionSetRefInfo)
    // Withdrawn before the simplex reference is taken anew: should that fail, a verdict from an
    // earlier run must not keep the single-fiber test on offer with an old reference.
    station.withdrawVerdict('loopReference')
    await takeSimplexReference(bench)
    return verdict
  },
}

export const linkReference: Step = {
  name: 'linkReference',
  label: () => strings.PreProdTestScreen.SETREFERENCEDUALEND,
  isOffered: ({ configuration }) => configuration.isKnown,
  async run(bench) {
    const { device, tester, task } = bench
    await connect(bench, link, strings.PreProdTestScreen.ASKDESETREFDESCRIPTION)
    const data = await measure<DualEndedData>(bench, link)
    await task.answer(pause(DISPLAY_MS))
    endDisplay(tester)
    // One answer holds both ends; they are separated here, and each is then judged against the
    // same range for its wavelength.
    const { near, far } = readLinkReference(data, device)
    const measured = {
      ...PreProduction_DualEnd_SetRefInfo,
      Delay: data.delay,
      NearMeasurement: near,
      FarMeasurement: far,
      ADC_Count_NearLong: data.adc_Count_LongWL,
      ADC_Count_NearShort: data.adc_Count_ShortWL,
      ADC_Count_FarLong: data.adc_CountF_LongWL,
      ADC_Count_FarShort: data.adc_CountF_ShortWL,
    }
    // Unlike the loop, nothing follows here: single fibers have their reference from the loop
    // step, so the verdict is returned at once.
    return conclude(bench, link, measured, setPreProduction_DualEnd_SetRefInfo)
  },
}
