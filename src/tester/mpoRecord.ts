import type { DeviceInfoModel } from '../core/records'
import { cutAtNul } from './testerIdentity'

type Tester = Partial<DeviceInfoModel> & { Serial_Number?: string }

/** Records of older versions have it under another name. */
export const getCleanDeviceSerialNumber = ({ SerialNumber, Serial_Number }: Tester): string =>
  cutAtNul(String(SerialNumber ?? Serial_Number ?? '').trim())

/** Only MPO testers have lists, with a row for each channel. */
export const hasAvailableMPOCalibrationData = (tester: Tester): boolean =>
  Array.isArray(tester.CALIBRATION_1310) || Array.isArray(tester.CALIBRATION_1550)
