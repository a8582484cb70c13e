import { CopperDeviceType } from '../core/constants'

/** Copper testers count their battery in bars, 0 to 4; any other value is taken as it is. */
export const copperBatteryBarsToPercentage = (level: number): number =>
  [0, 1, 2, 3, 4].includes(level) ? level * 25 : level

const copperCodes: readonly (number | undefined)[] = [
  CopperDeviceType.COPPER_LITE,
  CopperDeviceType.COPPER_LITE_PLUS,
  CopperDeviceType.COPPER_POE,
]

/** From the bytes that `normalizeManufacturerBytes` gives. */
export function getAdvertisedBatteryPercentage([type, , level]: readonly number[]):
  | number
  | undefined {
  return level !== undefined && copperCodes.includes(type)
    ? copperBatteryBarsToPercentage(level)
    : level
}
