import { FiberDeviceType } from '../core/constants'
import type { LoopbackData } from '../packets/testData'

/** What a multimode tester tells of itself when it is connected. */
export const multimodeTester = {
  FiberDeviceType: FiberDeviceType.MM,
  Ref_Voltage: 3.3,
  ADC_Resolution: 14,
  Dark_Volt: 0.01,
  Tia_Gain_RF: 100_000,
  Responsivity_W1: 0.9549,
  Responsivity_W2: 0.5349,
  CALIBRATION_1300: { Offset_Error: 0.4 },
  CALIBRATION_850: { Offset_Error: -0.25 },
}

/** Its answer to a test of a loop. */
export const loopReading: LoopbackData = {
  delay: 612.5,
  adc_Count_LongWL: 9000,
  opampgain1_LongWL: 10,
  opampgain2_LongWL: 10,
  adc_Count_ShortWL: 8192,
  opampgain1_ShortWL: 10,
  opampgain2_ShortWL: 10,
  temperature_Near: 160,
  temperature_Far: '',
  timeStamp: 1_700_000_000_000,
}
