// One fiber, measured through the tester's simplex power meter, which hears both wavelengths at once.

import { FiberDeviceType, ProfileLimit_Type, Status, UnitOptions } from '../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo, SimplexSetRefInfo } from '../core/current'
import { readNumber } from '../core/numbers'
import type {
  AutoTestNearMeasurement,
  DeviceInfoModel,
  ProjectProfileModel,
  SetRefNearMeasurement,
  SetRefrenceModel,
} from '../core/records'
import { roundExact } from '../core/rounding'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import type { SimplexReading } from '../packets/instruments'
import { type EndPowers, referenceFields } from './endPowers'
import { lossFields, referenceLevels, toLoss } from './fiberResults'
import { bleFormula, type Side } from './formulas'
import { getFinalStatus, getTestStatus, isPassed } from './grading'
import {
  getDefaultSimplexProfile,
  getJobLimits,
  getProfileLimitType,
  type TestedJob,
} from './jobLimits'
import {
  type BySide,
  bothSides,
  getDarkVoltage,
  Max_ADC_Count,
  nearCountFields,
  powerFields,
  type RawReading,
  readPowers,
} from './opticalPower'
import { connectedTester, isOwnReference } from './setReference'

const METERS_PER_FOOT = 0.3048

/** Every tester that is not single-mode measures at the multimode wavelengths. */
export const validateDeviceType = (): boolean =>
  CurrentDeviceInfo.FiberDeviceType !== FiberDeviceType.SM

/** A tester that has just been started may send readings that say nothing, or only half of one. */
export const isSimplexReading = (reading: SimplexReading): boolean =>
  [0, 1, 2].includes(reading.simplex_Status) &&
  [reading.short_ADC_Count, reading.long_ADC_Count].every(Number.isFinite)

export const readSimplexCounts = (reading: SimplexReading): BySide<RawReading> =>
  bothSides(side => ({
    count: reading[`${side}_ADC_Count`],
    gain1: reading[`${side}_Opam_Gain1`],
    gain2: reading[`${side}_Opam_Gain2`],
  }))

function readPowersOf(reading: SimplexReading, darkVoltage: number): EndPowers {
  const temperature = bleFormula.temperatureForPower(reading.temperature)
  const raw = readSimplexCounts(reading)
  const isMM = validateDeviceType()
  const powers = readPowers(CurrentDeviceInfo, raw, { darkVoltage, temperature }, { isMM })
  return { powers, temperature }
}

/**
 * Takes what the tester hears now as the reference of later measurements. It is asked anew: its last
 * report may be from before the cord was plugged in.
 */
export async function simplexSetReference(): Promise<SetRefNearMeasurement> {
  const tester = connectedTester()
  const reading = await DeviceManagerProxy().getNotify_Simplex_PowerMeter()
  if (connectedTester() !== tester) throw new Error('Another tester has taken its place')
  if (!reading || !isSimplexReading(reading)) throw new Error('The tester has no simplex reading')
  const end = readPowersOf(reading, getDarkVoltage(CurrentDeviceInfo, reading.long_Opam_Gain1))
  const { long, short } = end.powers
  if (![long.corrected, short.corrected].every(Number.isFinite)) {
    throw new Error('The tester measured no light')
  }
  // What it cannot count would hide as much loss later.
  if ([long, short].some(({ raw }) => raw.count >= Max_ADC_Count)) {
    throw new Error('The tester measured more light than it can count')
  }
  return {
    DateTimeSetRef: new Date().toISOString(),
    ...referenceFields(end),
    ...nearCountFields(end.powers),
  }
}

/** The connected tester's own; that of another would let a bad fiber pass. */
export const findSimplexReference = (): SetRefrenceModel | undefined =>
  isOwnReference(SimplexSetRefInfo) ? SimplexSetRefInfo : undefined

/** What a tester heard, with all that it takes to judge it: the tester may be gone by then. */
export interface SimplexLevels extends EndPowers {
  tester: DeviceInfoModel
  reference?: SetRefrenceModel
  /** Milliseconds since the epoch. */
  timeStamp: number
}

export function readSimplexLevels(reading: SimplexReading): SimplexLevels {
  return {
    // Unlike the reference, a measurement always takes the first channel's dark voltage.
    ...readPowersOf(reading, Number(CurrentDeviceInfo.Dark_Volt)),
    tester: CurrentDeviceInfo,
    reference: findSimplexReference(),
    timeStamp: reading.timeStamp ?? Date.now(),
  }
}

/** What a simplex test says of a wavelength; "-" where nothing could be graded. */
export type SimplexStatus = Status | '-'

export interface SimplexResult {
  measurement: AutoTestNearMeasurement
  statuses: BySide<SimplexStatus>
  verdict: SimplexStatus
  /** The job as the fiber was judged by it, and is stored with it. */
  job: ProjectProfileModel
}

/** From the user's unit. Nothing without a length, not a number for what is none. */
function readMeters(length: string): number | undefined {
  if (length.trim() === '') return undefined
  const value = readNumber(length) ?? Number.NaN
  if (value === 0) return undefined
  return CurrentSettingsInfo.unitValue === UnitOptions.FEET ? value * METERS_PER_FOOT : value
}

/** dB that no fiber within a tester's reach may lose: what is heard is noise. */
const NO_LIGHT = 30

/** Judges a fiber, whose length is in the user's unit; empty when nobody knows it. */
export function simplexPowerMeter(
  { powers, reference, timeStamp }: SimplexLevels,
  length: string,
  tested: TestedJob,
): SimplexResult {
  const { job, maximumLength } = tested
  const type = getProfileLimitType(tested)
  const known = readMeters(length)
  const meters = known ?? 0
  const jobLimits = getJobLimits(job, meters, type)
  // A limit that grows with the length would count as if the fiber had none.
  const isLimitOpen = known === undefined && type === ProfileLimit_Type.Certification
  const mayBeTooLong =
    known === undefined &&
    type === ProfileLimit_Type.AppCertification &&
    maximumLength !== undefined
  const limits = isLimitOpen ? ({ long: '-', short: '-' } as const) : jobLimits
  const levels = referenceLevels(reference?.NearMeasurement)
  const losses = bothSides(side => toLoss(roundExact(levels[side]) - powers[side].corrected))
  const measurement: AutoTestNearMeasurement = {
    ...powerFields(powers),
    ...lossFields(losses, limits, meters),
    ...nearCountFields(powers),
    TimeStamp: timeStamp,
  }
  const margins = {
    long: measurement.Margin_LongWaveLength,
    short: measurement.Margin_ShortWaveLength,
  }
  const gradeSide = (side: Side): SimplexStatus => {
    // Without a reference a level stands where the loss would, and strong light would pass any fiber.
    if (!reference || !(meters >= 0)) return '-'
    const hasLight = powers[side].voltage > 0 && Number.isFinite(losses[side].measured)
    if (jobLimits[side] !== '-' && !hasLight) return Status.FAIL
    if (isLimitOpen) return losses[side].measured < NO_LIGHT ? '-' : Status.FAIL
    const link = { margin: margins[side], length: meters, maximumLength }
    const status = getTestStatus(type, link, { noMargin: '-', isTolerant: true })
    return mayBeTooLong && isPassed(status) ? '-' : status
  }
  const statuses = bothSides(gradeSide)
  const sides = [statuses.short, statuses.long]
  const worst = getFinalStatus(sides)
  // A wavelength that needs no verdict does not speak for one that has none yet.
  const verdict = worst === Status.INFO && sides.includes('-') ? '-' : worst
  return { measurement, statuses, verdict, job: getDefaultSimplexProfile(job) }
}
