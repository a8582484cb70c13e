// Some writes arrive although the phone gives them up, and others never: what a tester holds then tells.
import { pause } from '../../core/pause'
import type { CalibrationModel } from '../../core/records'
import type { CalibrationRecord } from '../../packets/calibration'

/** Before each look. */
export const READ_PAUSE_MS = 100
/** A tester that is still writing answers with what it had before. */
export const SECOND_LOOK_MS = 500

const isNear = (one = Number.NaN, other = Number.NaN): boolean => Math.abs(one - other) < 0.01

/** Offsets come back with two decimals, powers as short floats. */
export const isKept = (sent: CalibrationRecord, kept: CalibrationModel | 0): boolean =>
  kept !== 0 &&
  kept.Calibration_Timestamp === sent.Calibration_Timestamp &&
  kept.ADC_Count === sent.ADC_Count &&
  isNear(kept.Offset_Error, sent.Offset_Error) &&
  isNear(kept.Reference_Power, sent.Reference_Power)

/** Rejects when the tester does not tell. */
export async function isTaken(
  sent: CalibrationRecord,
  read: () => Promise<CalibrationModel | 0>,
): Promise<boolean> {
  const first = await read().catch(() => undefined)
  if (first !== undefined && isKept(sent, first)) return true
  await pause(SECOND_LOOK_MS)
  return isKept(sent, await read())
}
