import { UnitOptions } from './constants'
import { CurrentSettingsInfo } from './current'

export const FEET_PER_METER = 3.28084

/** Reads a length however it was typed: "1,5 m" is 1.5. */
function readLength(value: unknown): number {
  const text = String(value ?? '')
    .replaceAll(',', '.')
    .replace(/[^\d.-]/g, '')
  return (typeof value === 'number' ? value : Number.parseFloat(text)) || 0
}

const feetPerUnit = (): number =>
  CurrentSettingsInfo.unitValue === UnitOptions.FEET ? FEET_PER_METER : 1

/** From stored metres to the unit that the user has chosen. */
export const convertLengthToFeet = (value: unknown): number => readLength(value) * feetPerUnit()

/** From the unit that the user has chosen to stored metres. */
export const convertLengthToMeter = (value: unknown): number => readLength(value) / feetPerUnit()
