import { mpoCalibrationCharacteristic } from '../packets/calibration'
import {
  CONNECTIVITY_SERVICE,
  LIGHTSOURCE_POWERMETER_SERVICES as instruments,
  DEVICE_SETTING_SERVICES as settings,
  SET_REFERNCE_SERVICES as tests,
} from '../packets/services'
import type { BleCharacteristic } from '../platform/bleCentral'

const MPO_CHANNELS = Array.from({ length: 32 }, (_, index) => index + 1)

/** What this tester can do: older ones lack some characteristics. */
export function featuresOf(characteristics: readonly BleCharacteristic[]) {
  const found = new Set(
    characteristics.map(entry => `${entry.service}/${entry.characteristic}`.toUpperCase()),
  )
  const has = (service: string, ...ids: string[]): boolean =>
    ids.some(id => found.has(`${service}/${id}`))
  return {
    LightSource_PowerMeter: has(
      instruments.SERVICE_UUID,
      instruments.LIGHT_SOURCE,
      instruments.POWER_METER,
      instruments.POWER_METER_READ,
    ),
    VFL: has(settings.SERVICE_UUID, settings.VFL),
    /** On a copper tester the date of its calibration. */
    calibration: has(
      settings.SERVICE_UUID,
      settings.POWERMETER_CALIBRATIONDARA_850,
      settings.POWERMETER_CALIBRATIONDARA_1300,
      settings.POWERMETER_CALIBRATIONDARA_1310,
      settings.POWERMETER_CALIBRATIONDARA_1550,
    ),
    /** Those channels of an MPO tester that have a calibration. */
    channels: MPO_CHANNELS.filter(channel =>
      has(settings.SERVICE_UUID, mpoCalibrationCharacteristic(channel)),
    ),
    /** Every fiber tester measures light, and no copper tester. */
    light: has(settings.SERVICE_UUID, settings.DARK_VOLT),
    clock: has(settings.SERVICE_UUID, settings.TIMESTAMP_SYNC),
    type: has(CONNECTIVITY_SERVICE.SERVICE_UUID, CONNECTIVITY_SERVICE.FIBER_DEVICE_TYPE),
    storedReference: has(tests.SERVICE_UUID, tests.READ_SET_REF_DATA),
  }
}
