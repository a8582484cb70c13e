import { LogCategory, ProfileLimit_Type } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { logWarning } from '../core/log'
import type { DecimalValue } from '../core/records'
import { roundExact, roundHalfUp } from '../core/rounding'
import {
  copperHighVoltageCalculation,
  copperLengthMeasurement,
  copperResistanceCalculation,
} from '../drivers/copperWiremap'

/** The shorter or the longer of a tester's two wavelengths. */
export type Side = 'short' | 'long'

/** "-" where a limit leaves a wavelength open. */
export type Limit = number | '-'

type Loose = DecimalValue | null | undefined

/** Metres that light travels in a nanosecond. */
const LIGHT_SPEED = 0.299792458

/** Degrees at which a tester's power readings need no correction. */
const REFERENCE_TEMPERATURE = 30

/** dB for each degree above the reference temperature. */
const temperatureDrift = {
  multimode: { short: -0.0126, long: 0.0277 },
  singleMode: { short: 0.04, long: 0.087 },
} as const

// Metres too many by dB of loss: coefficients of the first to the sixth power.
const lengthErrors = {
  multimode: [-1.204501, 1.752583, -0.595323, 0.098654, -0.007668, 0.00023],
  singleMode: [3.3646, -1.1519, 0.1822, -0.0099, -0.0001, 0.00002],
} as const

const family = (isMM: boolean) => (isMM ? 'multimode' : 'singleMode')

/** Reads a number, or the number with which a text begins. */
const leading = (value: Loose): number => Number.parseFloat(String(value))

function readTemperatureCount(operation: string, count: unknown): number | undefined {
  const number = Number(count)
  if (count != null && !Number.isNaN(number)) return number
  const text = `${operation}: invalid adc_temp (${count}), defaulting to 0`
  logWarning(text, LogCategory.CALCULATION)
  return undefined
}

const darkVoltage = (count: number, refVoltage: number): number => (count * refVoltage) / 2 ** 14

const temperatureForPower = (count: unknown): number =>
  (readTemperatureCount('temperatureForPower', count) ?? 0) / 4

/** Versions are written "2.3" or "2-3". */
function isMPOHardwareVersionAtLeast2_3(version?: string | null): boolean {
  const [, major, minor] = /(\d+)[.-](\d+)/.exec(version ?? '')?.map(Number) ?? []
  if (major === undefined || minor === undefined) return false
  return major > 2 || (major === 2 && minor >= 3)
}

const flatLimit = (lossLimit: Loose): Limit => (lossLimit === '-' ? '-' : leading(lossLimit))

/** The arithmetic of the app: from what testers count to volts, dBm, dB and metres. */
export const bleFormula = {
  /** Volts at the photodiode. */
  Voltage(
    adcCount: number,
    refVoltage: number,
    adcBits: number,
    gain1: number,
    gain2: number,
    dark: number,
  ): number {
    const gains = gain1 * gain2
    const divisor = gains - dark === 0 ? dark - 0.000001 : gains
    return (adcCount * (refVoltage / 2 ** adcBits) - dark) / divisor
  },

  /** Amperes. */
  current: (voltage: number, tiaGain: number): number => voltage / tiaGain,

  /** Watts. */
  power: (current: number, responsivity: number): number => current / roundExact(responsivity),

  /** The level in dBm of a power in watts; minus infinity in the dark. */
  lossMeasurement: (power: number): number => 10 * Math.log10(Math.abs(power * 1000)),

  /** Metres from nanoseconds. */
  lengthMeasurement: (delay: number, refractiveIndex: number): number =>
    (LIGHT_SPEED * delay) / refractiveIndex,

  /** A lossy link answers late; this takes the metres off that its loss in dB has added. */
  lengthTemp(length: number, loss: number, isMM: boolean): number {
    const error = lengthErrors[family(isMM)].reduce(
      (sum, coefficient, i) => sum + coefficient * loss ** (i + 1),
      0,
    )
    const isCorrected = CurrentSettingsInfo.lengthEquationCorrectionDebug && error > 0
    return isCorrected ? Math.max(0, length - error) : length
  },

  convertMPODelayPicosecondsToNanoseconds: (delay: number): number => delay / 1000,

  /** Degrees for the correction of powers. */
  temperatureForPower,

  getMPOTemperatureForPower(count: unknown, hardwareVersion?: string | null, isMPO = false) {
    const raw = readTemperatureCount('getMPOTemperatureForPower', count)
    if (raw === undefined) return 0
    if (!isMPO || !isMPOHardwareVersionAtLeast2_3(hardwareVersion)) return temperatureForPower(raw)
    return (raw > 32767 ? raw - 65536 : raw) / 128
  },

  isMPOHardwareVersionAtLeast2_3,

  /** Degrees for display. */
  temperature: (count: number): number => ((3.3 * count) / 2 ** 14 - 0.752) / 0.0025 + 30,

  darkVoltage,
  darkVoltage_2: darkVoltage,

  /** The offset in dB that calibrates a tester. */
  findError_Offset: (referenceLevel: number, measuredLevel: number): number =>
    referenceLevel - measuredLevel,

  /** A level with its calibration offset and, when temperature and side are given, without drift. */
  applyError_Offset(
    level: number,
    offset: number,
    temperature?: number,
    isMM = false,
    side?: Side,
  ): number {
    const base = level + offset
    const isCorrected = CurrentSettingsInfo.isPowerUsingTemperature && temperature && side
    if (!isCorrected) return base
    return base + temperatureDrift[family(isMM)][side] * (temperature - REFERENCE_TEMPERATURE)
  },

  /** A tiny gain is noise and counts as no loss. */
  actualCableLoss: (loss: number): number => (loss > -0.1 && loss <= 0 ? 0 : roundHalfUp(loss)),

  /**
   * The allowed dB. A certification limit grows with the length in metres and the parts of the link;
   * the others are flat.
   */
  testLimit(
    lossLimit: Loose,
    length: Loose,
    endAdapterLoss: Loose,
    noOfEndConnector: Loose,
    adapterLoss: Loose,
    noOfAdaptor: Loose,
    spliceLoss: Loose,
    noOfSplice: Loose,
    limitType?: string,
  ): Limit {
    if (
      limitType === ProfileLimit_Type.LossBudget ||
      limitType === ProfileLimit_Type.AppCertification
    ) {
      return flatLimit(lossLimit)
    }
    return roundHalfUp(
      (leading(lossLimit) * leading(length)) / 1000 +
        leading(noOfEndConnector) * leading(endAdapterLoss) +
        leading(noOfAdaptor) * leading(adapterLoss) +
        leading(noOfSplice) * leading(spliceLoss),
    )
  },

  testLimit_LSPM: flatLimit,

  /** dB between limit and loss. */
  actulaMargin: (limit: Limit, loss: number): Limit => (limit === '-' ? '-' : limit - loss),

  copperLengthMeasurement,
  copperResistanceCalculation,
  copperHighVoltageCalculation,
}
