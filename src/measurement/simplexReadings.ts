// One fiber, measured through the tester's simplex power meter, which hears both wavelengths at once.

import { UnitOptions } from '../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo, SimplexSetRefInfo } from '../core/current'
import type { AutoTestNearMeasurement, DecimalValue, SetRefNearMeasurement } from '../core/records'
import { roundExact } from '../core/rounding'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import type { SimplexReading } from '../packets/instruments'
import { type EndPowers, referenceFields } from './endPowers'
import { lossFields, referenceLevels, toLoss } from './fiberResults'
import { bleFormula, type Limit } from './formulas'
import { DefaultSimplexProfile, getJobLimits, type TestedJob } from './jobLimits'
import {
  type BySide,
  bothSides,
  getDarkVoltage,
  nearCountFields,
  powerFields,
  readPowers,
} from './opticalPower'
import { connectedTester, isOwnReference } from './setReference'

const METERS_PER_FOOT = 0.3048

async function readTester(): Promise<SimplexReading> {
  const reading = await DeviceManagerProxy().getNotify_Simplex_PowerMeter()
  if (!reading) throw new Error('The tester has no simplex reading')
  return reading
}

/** The powers of a simplex reading. `isMM` is true for every tester that is not single-mode. */
function readSimplexPowers(reading: SimplexReading, isMM: boolean, darkVoltage: number): EndPowers {
  const temperature = bleFormula.temperatureForPower(reading.temperature)
  const raw = bothSides(side => ({
    count: reading[`${side}_ADC_Count`],
    gain1: reading[`${side}_Opam_Gain1`],
    gain2: reading[`${side}_Opam_Gain2`],
  }))
  const powers = readPowers(CurrentDeviceInfo, raw, { darkVoltage, temperature }, { isMM })
  return { powers, temperature }
}

/** Takes what the tester hears now as the reference of later measurements. */
export async function simplexSetReference(isMM: boolean): Promise<SetRefNearMeasurement> {
  const reading = await readTester()
  const darkVoltage = getDarkVoltage(CurrentDeviceInfo, reading.long_Opam_Gain1)
  const end = readSimplexPowers(reading, isMM, darkVoltage)
  return {
    DateTimeSetRef: new Date().toISOString(),
    ...referenceFields(end),
    ...nearCountFields(end.powers),
    TakenBy: connectedTester(),
  }
}

/** An empty length counts as none. */
function toMeters(length: DecimalValue): number {
  const value = Number.parseFloat(String(length)) || 0
  return CurrentSettingsInfo.unitValue === UnitOptions.FEET ? value * METERS_PER_FOOT : value
}

function limitsOf({ job, cord }: TestedJob, length: number): BySide<Limit> {
  if (cord) return { long: cord.limits.LongWL as Limit, short: cord.limits.ShortWL as Limit }
  return getJobLimits(job, length, DefaultSimplexProfile.ProfileLimit.Type)
}

/** Measures a fiber of the given length, which is in the user's unit. */
export async function simplexPowerMeter(
  length: DecimalValue,
  isMM: boolean,
  tested: TestedJob,
): Promise<AutoTestNearMeasurement> {
  const meters = toMeters(length)
  const limits = limitsOf(tested, meters)
  const { NearMeasurement } = SimplexSetRefInfo
  const reference = referenceLevels(isOwnReference(NearMeasurement) ? NearMeasurement : undefined)
  const reading = await readTester()
  // Unlike the reference, a measurement always takes the first channel's dark voltage.
  const { powers } = readSimplexPowers(reading, isMM, Number(CurrentDeviceInfo.Dark_Volt))
  const losses = bothSides(side => toLoss(roundExact(reference[side]) - powers[side].corrected))
  return {
    ...powerFields(powers),
    ...lossFields(losses, limits, meters),
    ...nearCountFields(powers),
    ...(reading.timeStamp ? { TimeStamp: reading.timeStamp } : {}),
  }
}
