// What the calibration of a new tester hands on to its tests. It is written into a file, so its names
// and types are fixed.
import { FiberDeviceType } from '../../core/constants'
import { formatEpochDateTime } from '../../core/times'
import { readDecimal } from '../../i18n/decimals'
import { identifyTester } from '../certificate/certificate'
import { type CalibratedDevice, storedRow, type Wavelength, wavelengths } from './calibratedDevice'
import { defaultRows } from './factoryDefaults'
import { type FiberCalibration, isOffered, type Step } from './fiberCalibration'

/** New testers, but for single-mode ones, count their default at 1310 and 1550 nm, whatever they hold. */
function fixedCountOf(type: FiberDeviceType | undefined, wavelength: Wavelength) {
  const isFixed = wavelength === '1310' || wavelength === '1550'
  if (!isFixed || type === FiberDeviceType.SM) return undefined
  return defaultRows[type ?? -1]?.[wavelength][0]
}

/** What the tester counted when it was calibrated at a wavelength. */
export function countOf({ bench, record }: CalibratedDevice, wavelength: Wavelength) {
  const fixed = bench === 'underTest' ? fixedCountOf(record.FiberDeviceType, wavelength) : undefined
  return fixed ?? storedRow(record, wavelength).ADC_Count
}

export interface CalibrationAllData {
  isCalibrationPass: boolean
  powerMeterADCCount?: number
  Dark_Volt?: number
  Dark_Volt_2?: number
  CalibrationWLInfo: Record<
    `Calibration_${Wavelength}`,
    { Reference_Power?: number | null; ADC_Count?: number }
  >
  TestInstrument: string
  SerialNumber: string
  LatestCalibrationTime: string | number
}

/** Nothing while a step that the tester needs is still to be done. */
export function toCalibrationData(calibration: FiberCalibration): CalibrationAllData | undefined {
  const { device, light, state } = calibration
  const { record } = device
  const { marks } = state.read()
  const steps: Step[] = ['dark', ...wavelengths]
  const needed = steps.filter(step => isOffered(step, record.FiberDeviceType))
  if (!needed.every(step => marks[step] === 'done')) return undefined
  const row = (wavelength: Wavelength) => ({
    // A field that holds no number is empty in the file, not missing.
    Reference_Power: readDecimal(calibration.referenceOf(wavelength)) ?? null,
    ADC_Count: countOf(device, wavelength),
  })
  return {
    isCalibrationPass: true,
    powerMeterADCCount: light.count.read(),
    Dark_Volt: record.Dark_Volt,
    Dark_Volt_2: record.Dark_Volt_2,
    CalibrationWLInfo: {
      Calibration_850: row('850'),
      Calibration_1300: row('1300'),
      Calibration_1310: row('1310'),
      Calibration_1550: row('1550'),
    },
    TestInstrument: identifyTester(record).model,
    SerialNumber: record.SerialNumber ?? '',
    LatestCalibrationTime: formatEpochDateTime(record.CalibrationDate),
  }
}
