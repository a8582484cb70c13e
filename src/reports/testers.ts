import type { DeviceInfoModel, NoxelDeviceDetail } from '../core/records'

/** What a tester says of itself, "-" for nothing. Testers fill the rest of a text up with zero bytes. */
export const testerText = (text: unknown): string =>
  String(text ?? '')
    .replace(/\0.*/s, '')
    .trim() || '-'

interface Tested {
  /** What the app read when it connected. */
  DeviceInfoDetail?: Partial<DeviceInfoModel>
  MainDeviceData?: NoxelDeviceDetail | null
  CalibrationDate?: number
}

/** Testers fill the rest of a serial number up with zero bytes. */
export function readSerialNumber({ DeviceInfoDetail: read }: Tested): string | undefined {
  const serial = read?.SerialNumber
  const end = serial?.indexOf('\0') ?? -1
  return end > 0 ? serial?.slice(0, end) : serial
}

/**
 * Who measured a result. Where a tester's answer does not tell, there is nothing or a zero: then the app
 * has read it when it connected.
 */
export function mainTesterOf(result: Tested): NoxelDeviceDetail {
  const { MainDeviceData: told, DeviceInfoDetail: read, CalibrationDate } = result
  const choose = <T>(...values: (T | undefined)[]) =>
    values.find(value => !['-', '0'].includes(testerText(value)))
  return {
    Serial_Number: choose(told?.Serial_Number, read?.SerialNumber),
    STM_Version: choose(told?.STM_Version, read?.STMVersion),
    NRF_Version: choose(told?.NRF_Version, read?.NRFVersion),
    HardWare_Version: choose(told?.HardWare_Version, read?.HardwareVersion),
    Calibration_Date: choose(told?.Calibration_Date, CalibrationDate),
  }
}
