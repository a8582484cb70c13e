/*
 * Turns the count of a channel into dBm and, with the golden device's power, into the record that
 * the tester is to store. `calculateMPOPower` takes constants from the current tester and throws a
 * text for the user when one is missing or no light is measured, so its result can go straight
 * into `toChannelRecord`. That record holds the time in whole seconds and the wavelength as its
 * index in `calibrationWavelengths`, by which `writeChannel` later picks the row to compare.
 */
import { CurrentDeviceInfo } from '../../../core/current'
import { bleFormula } from '../../../measurement/formulas'
import { measureLight } from '../../../measurement/opticalPower'
import type { MpoChannelCalibration } from '../../../packets/calibration'
import type { BenchTexts } from './benchTexts'
import type { MPOLiveReading } from './channelReadings'
import { getDeviceNumber } from './deviceNumber'
import {
  type CalibrationWavelength,
  calibrationWavelengths,
  type ReferenceReading,
} from './referenceReadings'

type PowerTexts = Pick<BenchTexts, 'DEVICE_CONFIG_MISSING' | 'NOLIGHT'>

function getResponsivityForWavelength(wavelength: CalibrationWavelength): number | undefined {
  const { Responsivity_W1, Responsivity_W2, ...tester } = CurrentDeviceInfo
  // The pairing runs crosswise: 1310 goes with W2 and 1550 with W1. Swapping them would still give
  // a number, but a wrong power.
  const [own, singleMode] =
    wavelength === 1310
      ? [Responsivity_W2, tester.Responisvity_SM_ShortWL]
      : [Responsivity_W1, tester.Responisvity_SM_LongWL]
  // `||` lets a 0 fall through to the single-mode value, which `??` would not. If that is 0 or
  // missing too, `calculateMPOPower` throws.
  return getDeviceNumber(own) || getDeviceNumber(singleMode)
}

/** dBm that the connected tester measures in a channel, without any offset. */
export function calculateMPOPower(
  { adcCount, opAmpGain1, opAmpGain2, tiaGain: reported }: MPOLiveReading,
  wavelength: CalibrationWavelength,
  darkVoltage: number | undefined,
  texts: PowerTexts,
): number {
  const { Ref_Voltage, ADC_Resolution, Tia_Gain_RF } = CurrentDeviceInfo
  // The gain in the tester's record wins over the one reported with the reading, which steps in
  // when the former is 0 or missing.
  const tiaGain = getDeviceNumber(Tia_Gain_RF) || reported
  const responsivity = getResponsivityForWavelength(wavelength)
  // For the first four a 0 counts as missing, as no power can be computed with it. A dark voltage
  // of 0 is valid, hence its separate test for undefined, NaN and infinity.
  if (
    !(Ref_Voltage && ADC_Resolution && tiaGain && responsivity) ||
    darkVoltage === undefined ||
    !Number.isFinite(darkVoltage)
  ) {
    throw new Error(texts.DEVICE_CONFIG_MISSING)
  }
  const raw = { count: adcCount, gain1: opAmpGain1, gain2: opAmpGain2 }
  const light = measureLight(CurrentDeviceInfo, raw, responsivity, { darkVoltage, tiaGain })
  // Undefined means no light. A plain truth test would also reject a measured 0 dBm.
  if (light === undefined) throw new Error(texts.NOLIGHT)
  return light
}

/** The constants with which a channel measures what the golden device does. */
export const toChannelRecord = (
  { channelNumber, wavelength, referencePower }: ReferenceReading,
  { adcCount }: MPOLiveReading,
  calculatedPower: number,
): MpoChannelCalibration => ({
  Reference_Power: referencePower,
  Offset_Error: bleFormula.findError_Offset(referencePower, calculatedPower),
  Calibration_Timestamp: Math.floor(Date.now() / 1000),
  ADC_Count: adcCount,
  Calibration_WaveLength: calibrationWavelengths.indexOf(wavelength),
  channel: channelNumber,
})
