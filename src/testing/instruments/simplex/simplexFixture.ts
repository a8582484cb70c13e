// A multimode tester for tests of single fibers, and what it hears.
import { FiberDeviceType } from '../../../core/constants'
import { DeviceInfoModel } from '../../../core/records'
import type { SimplexReading } from '../../../packets/instruments'

/** The same at both wavelengths: 10,000 counts are -18.16 dBm, and half of them 3.01 dB less. */
export const hears = (count: number): SimplexReading => ({
  simplex_Status: 1,
  short_Opam_Gain1: 1,
  short_Opam_Gain2: 1,
  short_ADC_Count: count,
  long_Opam_Gain1: 1,
  long_Opam_Gain2: 1,
  long_ADC_Count: count,
  temperature: 0,
})

export const simplexTester: DeviceInfoModel = Object.assign(new DeviceInfoModel(), {
  IsConnected: true,
  MacAddress: 'A',
  SerialNumber: 'M1',
  FiberDeviceType: FiberDeviceType.MM,
  Ref_Voltage: 2.5,
  ADC_Resolution: 14,
  Dark_Volt: 0,
  Tia_Gain_RF: 100_000,
  Responsivity_W1: 1,
  Responsivity_W2: 1,
  CALIBRATION_1300: { Offset_Error: 0 },
  CALIBRATION_850: { Offset_Error: 0 },
})
