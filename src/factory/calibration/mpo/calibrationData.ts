// What the connected MPO tester holds for each channel of its job.
import { readNumber } from '../../../core/numbers'
import type { CalibrationModel, DeviceInfoModel, ProjectProfileModel } from '../../../core/records'
import { formatTimeStamp } from '../../../core/times'
import { getConfiguredMPOCalibrationChannelCount } from '../../../tester/mpoCalibration'

export type CalibrationTab = '1310' | '1550'

/**
 * One number other than 0 is enough. Rows that `withRow` adds as padding hold just `Offset_Error:
 * 0` and so count as empty.
 */
const isAvailableCalibration = (row: CalibrationModel): boolean =>
  [row.Reference_Power, row.Offset_Error, row.Calibration_Timestamp, row.ADC_Count].some(value =>
    Boolean(readNumber(value)),
  )

/**
 * Cuts to the job's channel count, then numbers, then filters. Filtering before numbering would
 * shift channels: with row 2 empty, channel 3 would become 2.
 */
export function listCalibrations(
  tester: DeviceInfoModel,
  job: ProjectProfileModel,
  tab: CalibrationTab,
): (CalibrationModel & { channel: number })[] {
  const rows = tester[`CALIBRATION_${tab}`]
  return (Array.isArray(rows) ? rows : [])
    .slice(0, getConfiguredMPOCalibrationChannelCount(job))
    .map((row, index) => ({ ...row, channel: index + 1 }))
    .filter(isAvailableCalibration)
}

/**
 * Smaller times are taken as seconds: 1,700,000,000 is multiplied to 1,700,000,000,000, while the
 * latter passes unchanged.
 */
const LATEST_SECONDS = 1_000_000_000_000

/** Of a time in seconds or milliseconds. */
export function describeTime(time: number | undefined): string {
  // A missing time becomes 0 and ends as a dash, like 0 itself or a negative time.
  const value = readNumber(time) ?? 0
  if (value <= 0) return '-'
  return formatTimeStamp(value < LATEST_SECONDS ? value * 1000 : value) ?? '-'
}
