import type { CalibrationModel } from '../core/records'
import {
  absent,
  decode,
  decodeExact,
  encode,
  exactFrame,
  type Field,
  type Frame,
  float32,
  type Layout,
  mapped,
  uint8,
  uint16,
  uint32,
} from './frame'
import { DEVICE_SETTING_SERVICES } from './services'

/** The offset is kept in hundredths of a dB. */
const offset = (at: number): Field<number> =>
  mapped(
    float32(at),
    raw => Number(raw.toFixed(2)),
    value => value,
  )

const reading = (at: number) => ({
  Reference_Power: float32(at),
  Offset_Error: offset(at + 4),
  Calibration_Timestamp: uint32(at + 8),
  ADC_Count: uint16(at + 12),
})

/**
 * The record of one wavelength. Its last byte is the wavelength's index, which fiber and MPO testers
 * count differently.
 */
export type CalibrationRecord = Required<CalibrationModel>
const record: Layout<CalibrationRecord> = { ...reading(0), Calibration_WaveLength: uint8(14) }
export const calibrationFrame: Frame<CalibrationRecord> = {
  ...exactFrame(record),
  decode(bytes) {
    if (bytes.length < 8) throw new Error('The calibration record has no offset')
    return decodeExact(record, bytes)
  },
}

/** The record of one channel, as an MPO tester takes it. */
export interface MpoChannelCalibration extends CalibrationRecord {
  /** From 1. */
  channel: number
}
export const mpoChannelCalibrationFrame = exactFrame<MpoChannelCalibration>({
  ...record,
  channel: uint8(15),
})

export interface MpoCalibration {
  calibration1310: CalibrationRecord
  calibration1550: CalibrationRecord
}
const mpoRecord = (at: number, waveLength: number): Layout<CalibrationRecord> => ({
  ...reading(at),
  Calibration_WaveLength: absent(() => waveLength),
})
const mpoRecordBytes = 14

/** Newer testers put two filler bytes between the two records. */
const secondRecordAt = (bytes: readonly number[]) =>
  bytes.length >= 32 && bytes[14] === 0xff && bytes[15] === 0xff ? 16 : mpoRecordBytes

export function decodeMpoCalibration(
  bytes: readonly number[] | undefined,
  characteristic: string,
): MpoCalibration {
  if (!bytes || bytes.length < 2 * mpoRecordBytes) {
    throw new Error(`Invalid MPO calibration data for ${characteristic}`)
  }
  return {
    calibration1310: decode(mpoRecord(0, 1310), bytes),
    calibration1550: decode(mpoRecord(secondRecordAt(bytes), 1550), bytes),
  }
}

export function encodeMpoCalibration(calibration: MpoCalibration): number[] {
  return [
    ...encode(mpoRecord(0, 1310), calibration.calibration1310),
    ...encode(mpoRecord(0, 1550), calibration.calibration1550),
  ]
}

/** When a copper tester was calibrated, as it counts year and month. */
export interface CalibrationMonth {
  year: number
  month: number
}
export const calibrationMonthFrame = exactFrame<CalibrationMonth>({
  year: uint8(0),
  month: uint8(1),
})

/** Where an MPO tester keeps the calibration of a channel, counted from 1. */
export function mpoCalibrationCharacteristic(channel: number): string {
  const first = Number.parseInt(DEVICE_SETTING_SERVICES.MPO_POWERMETER_CALIBRATION_START, 16)
  const last = Number.parseInt(DEVICE_SETTING_SERVICES.MPO_POWERMETER_CALIBRATION_END, 16)
  const id = first + Number(channel) - 1
  if (!Number.isInteger(id) || id < first || id > last) {
    throw new Error(`Invalid MPO calibration channel: ${channel}`)
  }
  return id.toString(16).toUpperCase()
}
