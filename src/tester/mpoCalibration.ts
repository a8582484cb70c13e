import { CurrentDeviceInfo } from '../core/current'
import type { DeviceInfoModel } from '../core/records'
import { getStreamLength } from '../drivers/mpoStream'
import { connectedTester } from '../measurement/setReference'
import { cutAtNul } from './testerIdentity'

type Tester = Partial<DeviceInfoModel> & { Serial_Number?: string }

/** Records of older versions have it under another name. */
export const getCleanDeviceSerialNumber = ({ SerialNumber, Serial_Number }: Tester): string =>
  cutAtNul(String(SerialNumber ?? Serial_Number ?? '').trim())

/** The channels of a tester that a job has a use for. */
export const getConfiguredMPOCalibrationChannelCount = getStreamLength

/** Only MPO testers have lists, with a row for each channel. */
export const hasAvailableMPOCalibrationData = (tester: Tester): boolean =>
  Array.isArray(tester.CALIBRATION_1310) || Array.isArray(tester.CALIBRATION_1550)

/**
 * The tester's references are kept under this. They fit only the calibration with which they were
 * taken, also where a channel could not be read; and a browser gives it another address each time.
 */
export function calibratedTester(): string {
  const { CALIBRATION_1310: rows } = CurrentDeviceInfo
  const unread = (Array.isArray(rows) ? rows : []).flatMap((row, index) =>
    row.Calibration_Timestamp ? [] : [`no ${index + 1}`],
  )
  return [connectedTester(), ...unread].join()
}
