// What one fiber of an MPO tester reports, as the reading that the measurement takes.
import type { DecimalValue, MPOFiberEnd, MPOFiberNotification } from '../core/records'

/** A dual-ended reading: the names without F are of the near end. */
export interface DualEndedReading {
  adc_Count_LongWL: number
  opampgain1_LongWL: number
  opampgain2_LongWL: number
  adc_Count_ShortWL: number
  opampgain1_ShortWL: number
  opampgain2_ShortWL: number
  adc_CountF_LongWL: number
  opampgain1F_LongWL: number
  opampgain2F_LongWL: number
  adc_CountF_ShortWL: number
  opampgain1F_ShortWL: number
  opampgain2F_ShortWL: number
  delay: number
  batteryStatus: number
  TiaGain_Far: number
  FarDarkVoltADC: number
  temperature_Near: number
  temperature_Far: number
  /** Milliseconds since the epoch. */
  timeStamp: number
  Near_HardWare_Version?: string
  Near_STM_Version?: string
  Near_Serial_Number?: string
  Near_NRF_Version?: string
  Near_Calibration_Date?: DecimalValue
  Far_HardWare_Version?: string
  Far_STM_Version?: string
  Far_Serial_Number?: string
  Far_NRF_Version?: string
  Far_Calibration_Date?: DecimalValue
}

const readingsOf = (end: MPOFiberEnd | undefined) => {
  const [long, short] = [end?.waveLength?.long, end?.waveLength?.short]
  return {
    longCount: long?.ADC_count ?? 0,
    longGain1: long?.op_amp_gain1 ?? 0,
    longGain2: long?.op_amp_gain2 ?? 0,
    shortCount: short?.ADC_count ?? 0,
    shortGain1: short?.op_amp_gain1 ?? 0,
    shortGain2: short?.op_amp_gain2 ?? 0,
    temperature: end?.temperature ?? 0,
  }
}

/** Flattens one notification into the reading that the measurement takes. */
export function convertGenericWireInfo(
  notification: MPOFiberNotification | null | undefined,
): DualEndedReading | null {
  if (!notification) return null
  const near = readingsOf(notification.main)
  const far = readingsOf(notification.remote)
  const nearDevice = notification.main?.deviceData
  const farDevice = notification.remote?.deviceData
  return {
    adc_Count_LongWL: near.longCount,
    opampgain1_LongWL: near.longGain1,
    opampgain2_LongWL: near.longGain2,
    adc_Count_ShortWL: near.shortCount,
    opampgain1_ShortWL: near.shortGain1,
    opampgain2_ShortWL: near.shortGain2,
    adc_CountF_LongWL: far.longCount,
    opampgain1F_LongWL: far.longGain1,
    opampgain2F_LongWL: far.longGain2,
    adc_CountF_ShortWL: far.shortCount,
    opampgain1F_ShortWL: far.shortGain1,
    opampgain2F_ShortWL: far.shortGain2,
    delay: notification.delay_count ?? 0,
    batteryStatus: notification.battery_status ?? 0,
    TiaGain_Far: notification.tia_gain ?? 0,
    FarDarkVoltADC: notification.dark_voltage_adc_count ?? 0,
    temperature_Near: near.temperature,
    temperature_Far: far.temperature,
    timeStamp: notification.main?.testDate || Date.now(),
    Near_HardWare_Version: nearDevice?.HWVersion,
    Near_STM_Version: nearDevice?.STMVersion,
    Near_Serial_Number: nearDevice?.SerialNumber,
    Near_NRF_Version: nearDevice?.nrfFirmwareVersion,
    Near_Calibration_Date: nearDevice?.calibrationDate,
    Far_HardWare_Version: farDevice?.HWVersion,
    Far_STM_Version: farDevice?.STMVersion,
    Far_Serial_Number: farDevice?.SerialNumber,
    Far_NRF_Version: farDevice?.nrfFirmwareVersion,
    Far_Calibration_Date: farDevice?.calibrationDate,
  }
}
