// The ids of a tester's services and characteristics, as the app compares them: four upper-case
// hexadecimal digits. Several tables share one service.

export const DEVICE_SETTING_SERVICES = {
  SERVICE_UUID: '180A',
  DEVICE_NAME: '7711',
  SERIAL_NUMBER: '2A25',
  /** Firmware of the measurement processor. */
  STM_VER: '2A27',
  /** Firmware of the radio. */
  NRF_VER: '2A28',
  HARDWARE_VER: '2A29',
  MPO_DEVICE_ROLE: '7710',
  TIAGAIN_RF: '7703',
  REF_VOLTAGE: '7704',
  ADC_RESOLUTION: '7705',
  DARK_VOLT: '7706',
  DARK_VOLT_2: '7708',
  RESPONISVITY_SM_LONG_WL: '7721',
  RESPONISVITY_SM_SHORT_WL: '7722',
  RESPONISVITY_MM_LONG_WL: '7723',
  RESPONISVITY_MM_SHORT_WL: '7724',
  VFL: '770B',
  VFL_ACTIVE_CHANNEL: '770C',
  /** On a copper tester the date of its calibration. */
  POWERMETER_CALIBRATIONDARA_850: '7751',
  POWERMETER_CALIBRATIONDARA_1300: '7752',
  POWERMETER_CALIBRATIONDARA_1310: '7753',
  POWERMETER_CALIBRATIONDARA_1550: '7754',
  /** The first of 32 characteristics, one for each channel. */
  MPO_POWERMETER_CALIBRATION_START: '7760',
  MPO_POWERMETER_CALIBRATION_END: '777F',
  UNIQUE_DEVICE_MAC: '7732',
  TIMESTAMP_SYNC: '7730',
} as const

export const BATTERY_SERVICES = {
  SERVICE_UUID: '180F',
  BATTERY_COMMAND_TO_READ: '9901',
  BATTERY_RRMAINIG_CAPACITY_mAh: '9906',
  BATTERY_POWER_STATE: '2A1A',
  BATTERY_VOLTAGE: '9905',
  BATTERY_CURRENT: '9902',
  BATTERY_TIME_TO_EMPTY: '9903',
  BATTERY_INPUT_VOLTAGE: '9904',
  BATTERY_TIME_TO_FULL: '9907',
} as const

export const SET_REFERNCE_SERVICES = {
  SERVICE_UUID: '6600',
  SET_REFERNCE: '6601',
  SET_REFERNCE_STATUS: '6603',
  SET_LOOP_BACKDATA: '6613',
  SET_REF_DATA: '6634',
  /** The set reference that the tester keeps. */
  READ_SET_REF_DATA: '6611',
} as const

export const LIGHTSOURCE_POWERMETER_SERVICES = {
  SERVICE_UUID: '6600',
  LIGHT_SOURCE: '6604',
  /** On a copper tester the command of the tone generator. */
  POWER_METER: '6605',
  /** On a copper tester the state of the tone generator. */
  POWER_METER_READ: '6606',
  CALIBRATION: '6607',
  SIMPLEX_LIGHT_SOURCE: '6644',
  SIMPLEX_POWER_METER: '6645',
  SIMPLEX_POWER_METER_READ: '6646',
} as const

export const TEST_STATE = { SERVICE_UUID: '6600', AFTER_TEST_STATUS: '6609' } as const

export const TEST = { SERVICE_UUID: '8800', TEST_ERROR_CODE: '880B' } as const

export const CONNECTIVITY_SERVICE = {
  SERVICE_UUID: '8800',
  WIREMAP_COMMAND: '8821',
  WIREMAP_STATUS: '8822',
  MPO_WIREMAP_STATUS: '8823',
  FIRMWARE_UPGRADE_INDICATION: '8890',
  FIRMWARE_UPGRADE_REQUEST: '8891',
  FIRMWARE_UPGRADE_CHUNK: '8892',
  FIRMWARE_UPGRADE_ACK: '8893',
  POWER_OFF_RESTART: '8810',
  FIBER_DEVICE_TYPE: '8820',
} as const

export const POEMODE_SERVICE = {
  SERVICE_UUID: 'AB10',
  POEMODE: 'AB13',
  SETUP_CLASS: 'AB12',
} as const

/** Firmware update of the copper testers; its ids are off the Bluetooth base. */
export const TAVIK_CONNECTIVITY_SERVICE = {
  /** How notifications name the service. */
  SERVICE_UUID: 'FE20',
  EXTENDED_SERVICE_UUID: '0000fe20-cc7a-482a-984a-7f2ed5b3e58f',
  FUOTA_BASE_ADDR: '0000fe22-8e22-4541-9d4c-21edae82ed19',
  FUOTA_CONFIRMATION: '0000fe23-8e22-4541-9d4c-21edae82ed19',
  FUOTA_RAW_DATA: '0000fe24-8e22-4541-9d4c-21edae82ed19',
} as const

/** Every service that the app uses on a connected tester; browsers want to know them beforehand. */
export const USED_SERVICES = [
  DEVICE_SETTING_SERVICES.SERVICE_UUID,
  BATTERY_SERVICES.SERVICE_UUID,
  SET_REFERNCE_SERVICES.SERVICE_UUID,
  CONNECTIVITY_SERVICE.SERVICE_UUID,
  POEMODE_SERVICE.SERVICE_UUID,
  TAVIK_CONNECTIVITY_SERVICE.EXTENDED_SERVICE_UUID,
]

export const SERVICES_VALUES = {
  // Operation and set-up of a test: set reference, auto test or test reference cord; loopback or
  // dual ended.
  SET_REFERNCE_LOOPBACK: [1, 1],
  SET_REFERNCE_DUAL: [1, 2],
  AUTO_TEST_LOOPBACK: [2, 1],
  AUTO_TEST_DUAL: [2, 2],
  TRC_TEST_LOOPBACK: [3, 1],
  TRC_TEST_DUAL: [3, 2],
  BATTERY_COMMAND_WRITE: 1,
  STOP_LIGHT_SOURCE_POWER_METER: [0, 0],
  MPO_DEVICE_ROLE_MAIN: [1],
  MPO_DEVICE_ROLE_REMOTE: [2],
  MPO_DEVICE_ROLE_MAIN_READ: 1,
  MPO_DEVICE_ROLE_REMOTE_READ: 2,
} as const
