import { FiberDeviceType } from '../../core/constants'
import { setCurrentDeviceInfo } from '../../core/current'
import { DeviceInfoModel } from '../../core/records'
import { store } from '../../core/store'

const offset = { Offset_Error: 0.5 }

/** A connected tester that can turn its counts into levels. */
export function connectCalibrated(type: FiberDeviceType): void {
  const isMpo = type === FiberDeviceType.MPO
  const MacAddress = 'AA:10'
  store.dispatch({ type: 'SET_DEVICEID', payload: MacAddress })
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), {
      IsConnected: true,
      CopperTesterON: false,
      MPOTesterON: isMpo,
      FiberDeviceType: type,
      SerialNumber: 'M10201',
      STMVersion: '4.1.46',
      MacAddress,
      Ref_Voltage: 0.8,
      ADC_Resolution: 14,
      Dark_Volt: 0.14,
      Tia_Gain_RF: 40200,
      Responsivity_W1: 0.8,
      Responsivity_W2: 0.8,
      CALIBRATION_850: offset,
      CALIBRATION_1300: offset,
      CALIBRATION_1310: isMpo ? [offset] : offset,
      CALIBRATION_1550: isMpo ? [offset] : offset,
    }),
  )
}
