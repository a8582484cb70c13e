// From a tester's raw reading to losses, limits, margins and the length of the link.
import { LogCategory } from '../core/constants'
import { AppOperation, CurrentDeviceInfo } from '../core/current'
import { logInfo, toJson } from '../core/log'
import type {
  AutoTestFarMeasurement,
  AutoTestNearMeasurement,
  DecimalValue,
  DeviceInfoModel,
  EndMeasurement,
  NoxelDeviceDetail,
  ProjectProfileModel,
} from '../core/records'
import { roundExact } from '../core/rounding'
import { formatTimeStamp } from '../core/times'
import type { LoopbackData } from '../packets/testData'
import { appendContinuousAutoTestCsvRow, type ReportedEnd } from './continuousReport'
import {
  type BenchOption,
  type DualEndedInput,
  type EndPowers,
  readBothEnds,
  readLoopEnd,
} from './endPowers'
import { bleFormula, type Limit, type Side } from './formulas'
import { getJobLimits } from './jobLimits'
import { type BySide, bothSides, isMultimode, nearCountFields, powerFields } from './opticalPower'
import { findReference, type ReferencedJob } from './setReference'

type ReferenceEnd = EndMeasurement & { Temperature?: number }

/** Levels in dBm and delay of the link without the cable under test. */
export interface Reference {
  Delay?: number
  NearMeasurement?: ReferenceEnd
  FarMeasurement?: ReferenceEnd
}

/** What a measurement takes from its job. */
type MeasuredJob = ReferencedJob & Pick<ProjectProfileModel, 'Cable' | 'Limit' | 'ProfileLimit'>

interface Options extends BenchOption {
  /** Instead of the connected tester. */
  deviceInfo?: DeviceInfoModel
  /** Instead of the connected tester's reference; MPO fibers have no other. */
  setRefInfo?: Reference
}

interface DualEndedOptions extends Options {
  isMPO?: boolean
  /** Fiber number, counted from 1. */
  mpoChannel?: number
}

interface LoopbackResult {
  /** Nanoseconds. */
  delay: number
  loopbackNearMes: AutoTestNearMeasurement
}

interface DualEndedResult {
  /** Nanoseconds. */
  delay: number
  dualNearMes: AutoTestNearMeasurement
  dualFarMes: AutoTestFarMeasurement
}

/** dB with their sign: as measured, and without noise. */
export interface Loss {
  measured: number
  cleaned: number
}

export const toLoss = (measured: number): Loss => ({
  measured,
  cleaned: bleFormula.actualCableLoss(measured),
})

/** The graded part of a measurement record. */
export function lossFields(losses: BySide<Loss>, limits: BySide<Limit>, length: number) {
  const actual = bothSides(side => Math.abs(losses[side].cleaned))
  return {
    LengthMeasurement: length,
    Loss_LongWaveLength: losses.long.measured,
    Loss_ShortWaveLength: losses.short.measured,
    ActualLoss_LongWaveLength: actual.long,
    ActualLoss_ShortWaveLength: actual.short,
    FinalLimit_LongWaveLength: limits.long,
    FinalLimit_ShortWaveLength: limits.short,
    Margin_LongWaveLength: bleFormula.actulaMargin(limits.long, actual.long),
    Margin_ShortWaveLength: bleFormula.actulaMargin(limits.short, actual.short),
  }
}

export const referenceLevels = (end: EndMeasurement | undefined): BySide<number> => ({
  long: Number(end?.Loss_LongWaveLength ?? 0),
  short: Number(end?.Loss_ShortWaveLength ?? 0),
})

/**
 * dB that an end reads too little since its reference, because it has warmed up. Only levels of the maker's
 * bench still have that in them.
 */
function driftSince(
  reference: ReferenceEnd | undefined,
  { temperature }: EndPowers,
  tester: DeviceInfoModel,
): BySide<number> {
  const before = reference?.Temperature
  const driftAt = (degrees: number, side: Side) =>
    bleFormula.applyError_Offset(0, 0, degrees, isMultimode(tester), side)
  return bothSides(side =>
    before && temperature ? driftAt(temperature, side) - driftAt(before, side) : 0,
  )
}

/** What is missing of the light that the reference had. */
export function lossesAgainst(
  reference: ReferenceEnd | undefined,
  { powers }: EndPowers,
  drift: BySide<number> = { long: 0, short: 0 },
): BySide<Loss> {
  const levels = referenceLevels(reference)
  return bothSides(side => toLoss(levels[side] - powers[side].corrected - drift[side]))
}

/** Below a nanosecond there is no cable. */
function delayOfLink(delay: number, reference: Reference): number {
  const difference = delay - Number(reference.Delay ?? 0)
  return difference < 1 ? 0 : difference
}

/** For tables in which measurements are looked into. */
export const reportEnd = (
  { powers: { long, short }, temperature }: EndPowers,
  losses: BySide<Loss>,
  reference: ReferenceEnd | undefined,
): ReportedEnd => ({
  set_ref_temperature: reference?.Temperature ?? 0,
  set_ref_long_with_temp: referenceLevels(reference).long,
  set_ref_short_with_temp: referenceLevels(reference).short,
  set_ref_long_without_temp: reference?.CorrectedPower_Without_Temperature_LongWaveLength ?? 0,
  set_ref_short_without_temp: reference?.CorrectedPower_Without_Temperature_ShortWaveLength ?? 0,
  temperature_during_test: temperature,
  power_before_calibration_offset_LongWL: long.level,
  power_before_calibration_offset_ShortWL: short.level,
  corrected_power_before_temp_LongWL: long.calibrated,
  corrected_power_before_temp_ShortWL: short.calibrated,
  corrected_power_after_temp_LongWL: long.corrected,
  corrected_power_after_temp_ShortWL: short.corrected,
  calculated_loss_after_temp_LongWL: losses.long.measured,
  calculated_loss_after_temp_ShortWL: losses.short.measured,
})

const reportTime = (timeStamp: number | undefined): string => {
  const time = timeStamp || Date.now()
  return formatTimeStamp(time) ?? String(time)
}

/** Seconds since the epoch; some firmware sends milliseconds. */
function toSeconds(date: DecimalValue | null | undefined): number {
  const value = Number(date ?? 0)
  if (!Number.isFinite(value)) return 0
  return value > 100_000_000_000 ? Math.floor(value / 1000) : value
}

const identityOf = (data: DualEndedInput, end: 'Near' | 'Far'): NoxelDeviceDetail => ({
  HardWare_Version: data[`${end}_HardWare_Version` as const] ?? '',
  STM_Version: data[`${end}_STM_Version` as const] ?? '',
  Serial_Number: data[`${end}_Serial_Number` as const] ?? '',
  NRF_Version: data[`${end}_NRF_Version` as const] ?? '',
  Calibration_Date: toSeconds(data[`${end}_Calibration_Date` as const]),
})

const timeField = (TimeStamp: number | undefined) => (TimeStamp ? { TimeStamp } : {})

const logStart = (kind: string, data: unknown): void =>
  logInfo(`Calculate ${kind} result | ${toJson(data)}`, LogCategory.BLECOMMUNICATION)

const logEnd = (kind: string, delay: number, { LengthMeasurement }: AutoTestNearMeasurement) =>
  logInfo(`${kind} result calculated | delay:${delay} | length:${LengthMeasurement?.toFixed(2)}`)

/** A loop: the light comes back to the tester that sent it. */
export async function calculateLoopBackTestResult(
  data: LoopbackData,
  job: MeasuredJob,
  {
    deviceInfo: tester = CurrentDeviceInfo,
    setRefInfo = findReference(job) ?? {},
    isAtBench,
  }: Options = {},
): Promise<LoopbackResult> {
  logStart('loopback', data)
  const delay = delayOfLink(data.delay, setRefInfo)
  const near = readLoopEnd(data, tester, { isAtBench })
  const drift = isAtBench ? driftSince(setRefInfo.NearMeasurement, near, tester) : undefined
  const losses = lossesAgainst(setRefInfo.NearMeasurement, near, drift)
  const length = bleFormula.lengthMeasurement(delay, Number(job.Cable.RefractiveIndex1))
  const loopbackNearMes: AutoTestNearMeasurement = {
    ...powerFields(near.powers),
    ...lossFields(losses, getJobLimits(job, length), roundExact(length)),
    ...nearCountFields(near.powers),
    ...timeField(data.timeStamp),
    ...(data.temperature_Near ? { Temperature_Near: near.temperature } : {}),
  }
  appendContinuousAutoTestCsvRow({
    time: reportTime(data.timeStamp),
    near: reportEnd(near, losses, setRefInfo.NearMeasurement),
  })
  logEnd('Loopback', delay, loopbackNearMes)
  return { delay, loopbackNearMes }
}

function calculateDualEnded(
  data: DualEndedInput,
  job: MeasuredJob,
  {
    deviceInfo: tester = CurrentDeviceInfo,
    setRefInfo,
    isMPO,
    mpoChannel = 1,
    isAtBench,
  }: DualEndedOptions,
): DualEndedResult {
  const ownReference = () => findReference(job, data.Far_Serial_Number)
  const reference: Reference = setRefInfo ?? (isMPO ? undefined : ownReference()) ?? {}
  const isMM = isMultimode(tester)
  const delay = delayOfLink(data.delay, reference)
  const { near, far } = readBothEnds(data, tester, {
    isMPO,
    channel: isMPO ? mpoChannel : undefined,
    isAtBench,
  })
  // While an MPO reference is taken, the levels stand where the losses would.
  const lossesOf = (end: EndPowers, referenceEnd: ReferenceEnd | undefined) =>
    isMPO && AppOperation.performingSetRef
      ? bothSides(side => toLoss(end.powers[side].corrected))
      : lossesAgainst(
          referenceEnd,
          end,
          isAtBench ? driftSince(referenceEnd, end, tester) : undefined,
        )
  const nearLosses = lossesOf(near, reference.NearMeasurement)
  const farLosses = lossesOf(far, reference.FarMeasurement)

  const fullLength = bleFormula.lengthMeasurement(delay, Number(job.Cable.RefractiveIndex1))
  const side = isMM ? 'long' : 'short'
  const totalLoss = nearLosses[side].cleaned + farLosses[side].cleaned
  const length = isMPO ? fullLength : bleFormula.lengthTemp(fullLength, totalLoss, isMM)
  const limits = getJobLimits(job, length)

  const dualNearMes: AutoTestNearMeasurement = {
    ...(data.temperature_Near ? { Temperature_Near: near.temperature } : {}),
    ...powerFields(near.powers),
    ...lossFields(nearLosses, limits, roundExact(length)),
    ...nearCountFields(near.powers),
    ...identityOf(data, 'Near'),
    ...timeField(data.timeStamp),
  }
  const { long, short } = far.powers
  const dualFarMes: AutoTestFarMeasurement = {
    ...(data.temperature_Far ? { Temperature_Far: far.temperature } : {}),
    ...powerFields(far.powers),
    ...lossFields(farLosses, limits, roundExact(length)),
    ADC_Count_Long: long.raw.count,
    ADC_Count_Short: short.raw.count,
    OP_AMP_Gain1_Long_R: long.raw.gain1,
    OP_AMP_Gain2_Long_R: long.raw.gain2,
    OP_AMP_Gain1_Short_R: short.raw.gain1,
    OP_AMP_Gain2_Short_R: short.raw.gain2,
    ...identityOf(data, 'Far'),
  }
  appendContinuousAutoTestCsvRow({
    time: reportTime(data.timeStamp),
    near: reportEnd(near, nearLosses, reference.NearMeasurement),
    far: reportEnd(far, farLosses, reference.FarMeasurement),
  })
  return { delay, dualNearMes, dualFarMes }
}

const dualEnded =
  (kind: 'DEUD' | 'DEBD') =>
  async (
    data: DualEndedInput,
    job: MeasuredJob,
    options: DualEndedOptions = {},
  ): Promise<DualEndedResult> => {
    // MPO fibers come several a second for as long as the tester is connected.
    if (options.isMPO) return calculateDualEnded(data, job, options)
    logStart(kind, data)
    const result = calculateDualEnded(data, job, options)
    logEnd(kind, result.delay, result.dualNearMes)
    return result
  }

/** A link measured from both ends at once. */
export const calculateDEUDTestResult = dualEnded('DEUD')

/** One direction of a bidirectional test. */
export const calculateDEBDTestResult = dualEnded('DEBD')
