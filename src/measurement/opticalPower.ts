// The chain from a raw count to a power level. Tests, set references, power meters and calibrations
// all go through it.
import { FiberDeviceType } from '../core/constants'
import type { CalibrationModel, CalibrationRows, DeviceInfoModel } from '../core/records'
import { bleFormula, type Side } from './formulas'

/** A value for each of a tester's two wavelengths. */
export type BySide<T> = Readonly<Record<Side, T>>

export const bothSides = <T>(read: (side: Side) => T): BySide<T> => ({
  long: read('long'),
  short: read('short'),
})

export interface RawReading {
  count: number
  gain1: number
  gain2: number
}

/** The end that received the light. */
interface Receiver {
  /** Volts without light. */
  darkVoltage: number
  /** Volts per ampere; the connected tester's own when absent. */
  tiaGain?: number
  /** Degrees; 0 leaves powers uncorrected. */
  temperature: number
}

export interface PowerReading {
  raw: RawReading
  /** Volts. */
  voltage: number
  /** Amperes. */
  current: number
  /** Watts. */
  power: number
  /** dBm as received. */
  level: number
  /** dBm with the calibration offset. */
  calibrated: number
  /** dBm with the calibration offset, at the reference temperature. */
  corrected: number
}

interface Calibration {
  /** Callers that know the family better than the tester's type tells it say so. */
  isMM?: boolean
  /** Of an MPO tester, counted from 1. */
  channel?: number
}

/** Testers whose wavelengths go by the multimode names. */
export const isMultimode = ({ FiberDeviceType: type }: DeviceInfoModel): boolean =>
  type === FiberDeviceType.MM || type === FiberDeviceType.AT

/** An MPO tester has a row for each channel, counted from 1. */
export function pickRow(rows: CalibrationRows | undefined, channel = 1): CalibrationModel {
  if (rows === undefined) throw new Error('The tester has no calibration for its wavelength')
  if (Array.isArray(rows)) return rows[channel - 1] ?? { Offset_Error: 0 }
  return rows === 0 ? {} : rows
}

/** Nothing until the tester has told it. */
export function calibrationOf(
  tester: DeviceInfoModel,
  side: Side,
  isMM: boolean,
): CalibrationRows | undefined {
  const rows = isMM
    ? { long: tester.CALIBRATION_1300, short: tester.CALIBRATION_850 }
    : { long: tester.CALIBRATION_1550, short: tester.CALIBRATION_1310 }
  return rows[side]
}

/** Dark voltage for a simplex reading: amplified light comes in on the second channel. */
export const getDarkVoltage = (
  tester: Pick<DeviceInfoModel, 'Dark_Volt' | 'Dark_Volt_2'>,
  gain1: number,
): number => Number(gain1 > 1 ? tester.Dark_Volt_2 : tester.Dark_Volt)

/** What a tester's constants make of a raw reading. */
function measure(
  tester: DeviceInfoModel,
  raw: RawReading,
  responsivity: number | undefined,
  { darkVoltage, tiaGain = tester.Tia_Gain_RF }: Pick<Receiver, 'darkVoltage' | 'tiaGain'>,
) {
  const voltage = bleFormula.Voltage(
    raw.count,
    Number(tester.Ref_Voltage),
    Number(tester.ADC_Resolution),
    raw.gain1,
    raw.gain2,
    darkVoltage,
  )
  const current = bleFormula.current(voltage, Number(tiaGain))
  const power = bleFormula.power(current, Number(responsivity))
  return { raw, voltage, current, power, level: bleFormula.lossMeasurement(power) }
}

/** Highest usable count of a power-meter reading. */
export const Max_ADC_Count = 16260

/** By so many counts the dark voltage trembles: a source that is switched off must not pass for a weak one. */
const DARK_NOISE = 20

/**
 * The light that calibrates a tester, in dBm and without any offset; nothing where no more than the dark
 * voltage arrives, of which the formulas would still make a level.
 */
export function measureLight(
  tester: DeviceInfoModel,
  raw: RawReading,
  responsivity: number | undefined,
  receiver: Pick<Receiver, 'darkVoltage' | 'tiaGain'>,
): number | undefined {
  const { level } = measure(tester, raw, responsivity, receiver)
  const certain = { ...raw, count: raw.count - DARK_NOISE }
  const { voltage } = measure(tester, certain, responsivity, receiver)
  return voltage > 0 && Number.isFinite(level) ? level : undefined
}

/** The light that a tester's power meter sees, in dBm; no number where its constants are missing. */
export function readMeterLevel(
  tester: DeviceInfoModel,
  raw: RawReading,
  responsivity: number | undefined,
  calibration: CalibrationRows = 0,
): number {
  const darkVoltage = getDarkVoltage(tester, raw.gain1)
  const { level } = measure(tester, raw, responsivity, { darkVoltage })
  return bleFormula.applyError_Offset(level, Number(pickRow(calibration).Offset_Error))
}

/** What the connected tester's constants make of a raw reading, its own or the far end's. */
export function readPower(
  tester: DeviceInfoModel,
  side: Side,
  raw: RawReading,
  receiver: Receiver,
  { isMM = isMultimode(tester), channel }: Calibration = {},
): PowerReading {
  const offset = Number(pickRow(calibrationOf(tester, side, isMM), channel).Offset_Error)
  const responsivity = side === 'long' ? tester.Responsivity_W1 : tester.Responsivity_W2
  const measured = measure(tester, raw, responsivity, receiver)
  const { level } = measured
  return {
    ...measured,
    calibrated: bleFormula.applyError_Offset(level, offset),
    corrected: bleFormula.applyError_Offset(level, offset, receiver.temperature, isMM, side),
  }
}

/** The level in dBm of a power that was measured in a channel of an MPO tester, with its offset. */
export function levelInChannel(
  tester: DeviceInfoModel,
  side: Side,
  watts: number,
  channel: number,
): number {
  const { Offset_Error } = pickRow(calibrationOf(tester, side, false), channel)
  return bleFormula.applyError_Offset(bleFormula.lossMeasurement(watts), Number(Offset_Error))
}

/** Both wavelengths of one end. */
export const readPowers = (
  tester: DeviceInfoModel,
  raw: BySide<RawReading>,
  receiver: Receiver,
  calibration?: Calibration,
): BySide<PowerReading> =>
  bothSides(side => readPower(tester, side, raw[side], receiver, calibration))

/** As measurement records and set references name them. */
export const powerFields = ({ long, short }: BySide<PowerReading>) => ({
  Voltage_LongWaveLength: long.voltage,
  Voltage_ShortWaveLength: short.voltage,
  Current_LongWaveLength: long.current,
  Current_ShortWaveLength: short.current,
  Power_LongWaveLength: long.power,
  Power_ShortWaveLength: short.power,
})

/** Counts and gains of the connected tester's own end. */
export const nearCountFields = ({ long, short }: BySide<PowerReading>) => ({
  ADC_Count_Long: long.raw.count,
  ADC_Count_Short: short.raw.count,
  OP_AMP_Gain1_Long_M: long.raw.gain1,
  OP_AMP_Gain2_Long_M: long.raw.gain2,
  OP_AMP_Gain1_Short_M: short.raw.gain1,
  OP_AMP_Gain2_Short_M: short.raw.gain2,
})
