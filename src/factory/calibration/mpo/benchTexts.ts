import { englishStrings, strings } from '../../../i18n/strings'

type Texts = typeof strings.MPOGoldenDeviceCalibration

/** What the two calibrations of MPO testers say in the same situations. */
export interface BenchTexts extends Texts {
  NOLIGHT: string
  /** After a run in which not everything was written. */
  SAVE_ALL_FAILED: string
}

export const goldenTexts = (): BenchTexts => {
  const texts = strings.MPOGoldenDeviceCalibration
  return {
    ...texts,
    NOLIGHT: strings.CalibrationScreen.NOLIGHT,
    SAVE_ALL_FAILED: texts.CALIBRATION_WRITE_FAILED,
  }
}

/** The calibration of testers has no translations. */
export const dutTexts = (): BenchTexts => ({
  ...englishStrings.MPOGoldenDeviceCalibration,
  NOLIGHT: englishStrings.CalibrationScreen.NOLIGHT,
  CALIBRATION_WRITE_SUCCESS: 'MPO DUT calibration written to device.',
  CALIBRATION_WRITE_FAILED: 'Unable to write MPO DUT calibration to the connected device.',
  INTERNET_REQUIRED: 'Please enable internet to save dark voltage.',
  RANGE_CONFIG_MISSING: 'MPO dark voltage range is missing in Firestore.',
  SAVE_ALL_COMPLETE: 'All available MPO DUT calibration values written.',
  SAVE_ALL_FAILED: 'Some MPO DUT calibration values failed to write.',
})

/** In every language. */
export const DISCONNECTED = 'Device disconnected. Calibration stopped.'
