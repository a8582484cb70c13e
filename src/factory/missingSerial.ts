import { strings } from '../i18n/strings'
import { platform } from '../platform/platform'

type SerialTexts = Pick<
  typeof strings.MPOGoldenDeviceCalibration,
  'DEVICE_SERIAL_MISSING' | 'SERIAL_HIDDEN'
>

/** Why the maker's cloud cannot be asked about a device, or told of it. */
export const describeMissingSerial = (
  { SERIAL_HIDDEN, DEVICE_SERIAL_MISSING }: SerialTexts = strings.MPOGoldenDeviceCalibration,
): string => (platform.device.system === 'web' ? SERIAL_HIDDEN : DEVICE_SERIAL_MISSING)
