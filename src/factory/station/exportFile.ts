// The file in which the maker gets all that the bench has found out about a fiber device.
import {
  PreProdDeviceInfo,
  PreProduction_DualEnd_SetRefInfo,
  PreProductionSetRefInfo,
} from '../../core/preProduction'
import type { CalibrationAllData } from '../calibration/calibrationData'
import {
  AutoTest_DE_LongCableData,
  AutoTestShortCableData,
  afterChargingBatteryData,
  beforeChargingBatteryData,
  SimplexShortCableData,
  VFLInfo,
} from './deviceResults'

const twoDigits = (value: number): string => String(value).padStart(2, '0')

/** A browser does not tell serial numbers: there the file bears the device's name. */
function toFileName(now: Date): string {
  const { SerialNumber, Name = '' } = PreProdDeviceInfo
  const device = (SerialNumber || Name).replace(/[/\\:*?"<>|]/g, '_')
  const date = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map(twoDigits).join('-')
  const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map(twoDigits).join('-')
  return `${device}_${date}_${time}.json`
}

/** What has no value is left out. */
export function writeTestData(calibrationData?: CalibrationAllData, now = new Date()): File {
  const data = {
    deviceInfo: PreProdDeviceInfo,
    setRefData: PreProductionSetRefInfo,
    autoTestShortData: AutoTestShortCableData,
    setRefDualEndData: PreProduction_DualEnd_SetRefInfo,
    autoTestDualEndLongData: AutoTest_DE_LongCableData,
    simplexShortData: SimplexShortCableData,
    VFLInfo,
    beforeChargingBatteryData,
    afterChargingBatteryData,
    pcbNumber: (PreProdDeviceInfo.SerialNumber ?? '').replace(/\D/g, ''),
    calibrationData,
  }
  return new File([JSON.stringify(data, null, 2)], toFileName(now), { type: 'application/json' })
}
