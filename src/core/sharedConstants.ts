import { buildSettings } from './buildSettings'
import { LanguageOptions, type ValueOf } from './constants'

/**
 * Wavelength labels; records and screens compare by these texts. The automotive tester's long slot
 * holds the smaller number. `DarkVoltage` is no wavelength but a target of the calibration screen.
 */
export const WaveLength = {
  ShortWaveLength_MM: '850',
  LongWaveLength_MM: '1300',
  ShortWaveLength_SM: '1310',
  LongWaveLength_SM: '1550',
  ShortWaveLength_AT: '980',
  LongWaveLength_AT: '850',
  DarkVoltage: 'Dark Voltage',
} as const
export type WaveLength = ValueOf<typeof WaveLength>

/** The tester's index of a wavelength; a text without an index is never sent. */
export const WaveLengthMap: Readonly<Record<string, number | undefined>> = {
  '850': 0,
  '1300': 1,
  '1310': 2,
  '1550': 3,
}

/** From the index that a tester reports for its light source to the label. */
export const LightScource_WL: Readonly<Record<number, string | undefined>> = {
  0: '850',
  1: '1300',
  2: '1310',
  3: '1550',
}

/** Selection of the automatic wavelength of light source and power meter. */
export const Auto = 'Auto'

export const Duty_Cycle_LS = { DutyCycle: 50, simplex_DutyCycle: 1 } as const

// Parts of the serial number that the fiber driver puts together.
export const MPODeviceType = { MPO: 'MPO' } as const
export const DeviceType = { SM: 'SM', MM: 'MM' } as const
export const ClientIdentification = { Nox: 'NoX', TRL: 'TRL' } as const

/** Name of the test-reference-cord limits; results are told apart by it. */
export const Limit_TRC = 'TRC'
export const Limit_Simplex = 'Simplex'

/** Reference power in dBm that the calibration screen accepts, bounds included. */
export const Start_RefPower = -25
export const End_RefPower = 6

/** Highest usable count of a power-meter reading. */
export const Max_ADC_Count = 16260

export const FileNames = {
  LSPMNormalCSVFileName: 'LSPMNormalData.csv',
  LSPMAutoCSVFileName: 'LSPMAutoData.csv',
} as const

/** Field of every result file name, after the time stamp. */
export const FixedNumber = 1000

/** What a tester's error code means; read with `getDeviceErrorMessage`. */
export const DEVICE_ERROR_MESSAGE: Readonly<Record<number, string | undefined>> = {
  1: 'nRF send command to STM for set ref/Auto test',
  2: 'Device in Ideal state',
  3: 'STM initiated Set ref/Auto test but failed',
  4: 'Fail after length measurement complete',
  5: 'Fail after Long Wavelength loss calculation complete',
  6: 'Fail after Short Wavelength loss calculation complete',
  7: 'Fail in Data sharing from STM to NRF',
}

export const getDeviceErrorMessage = (code: number): string =>
  DEVICE_ERROR_MESSAGE[code] ?? 'Unknown Error'

/** In the order of the language picker. */
export const LanguageStrings: Readonly<Record<LanguageOptions, string>> = {
  [LanguageOptions.ENGLISH]: 'English',
  [LanguageOptions.GERMAN]: 'German (Deutsch)',
  [LanguageOptions.JAPANESE]: 'Japanese (日本語)',
  [LanguageOptions.SPANISH]: 'Spanish (Español)',
  [LanguageOptions.CZECH]: 'Czech (Čeština)',
  [LanguageOptions.CHINESE]: 'Chinese (中文)',
  [LanguageOptions.ITALIAN]: 'Italian (Italiano)',
  [LanguageOptions.DUTCH]: 'Dutch (Nederlands)',
  [LanguageOptions.POLISH]: 'Polish (Polski)',
  [LanguageOptions.RUSSIAN]: 'Russian (Русский)',
  [LanguageOptions.FRENCH]: 'French (français)',
}

/** The detail records of a fiber result, one for each direction and wavelength, in order. */
export const TEST_RESULT_DETAIL_KEYS = [
  'F1Short_MR_TestDetail',
  'F1Long_MR_TestDetail',
  'F2Short_RM_TestDetail',
  'F2Long_RM_TestDetail',
  'F11Short_MR_TestDetail',
  'F11Long_MR_TestDetail',
  'F22Short_RM_TestDetail',
  'F22Long_RM_TestDetail',
] as const
export type TestResultDetailKey = (typeof TEST_RESULT_DETAIL_KEYS)[number]

/** Sound assets, by the moment at which they are played. */
export const TONE_CONSTANT = {
  ConnectTone: 'testerconnected',
  TestPassTone: 'testpasstone',
  TestFailTone: 'testfailtone',
  CableConnectTone: 'cableconnected',
  CableDisconnectedTone: 'cabledisconnected',
} as const
export type TONE_CONSTANT = ValueOf<typeof TONE_CONSTANT>

/** Milliseconds. */
export const ToastTime = { SHORT: 500, LONG: 2000 } as const

/** Access codes of hidden screens. */
export const Password = {
  FactoryMenu: buildSettings.accessCodes.factoryMenu,
  Device_Configure: buildSettings.accessCodes.configureDevice,
  CSV_PreProd: buildSettings.accessCodes.preProductionCsv,
  CalibrationScreen: buildSettings.accessCodes.calibration,
} as const

export const Copper_EncryptKey_UniqueDevice = buildSettings.copperDeviceIdKey

/** Run-mode flags that the demo testers and the screens that drive them share; edited in place. */
export const Mode = {
  IsDev: false,
  /** The next reading of the demo fiber tester is a set reference. */
  IsSetRef: false,
  /** Demo readings are multimode, otherwise single-mode. */
  IsMM: true,
  IsDemoLSON: false,
  IsDemoSimplexLSON: false,
  IsDemoPMON: false,
  IsDemoSimplexPMON: false,
}

/** A label read by the camera or typed, for the next result to be saved; edited in place. */
export const Scan = { IsScanned: false, ScannedText: '' }
