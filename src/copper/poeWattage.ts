/*
 * Words a port's wattage for display, with a dash where none is known.
 */
import { resolvePoEWattage } from '../core/poe'
import type { PoEData } from '../core/records'
import { localizeDecimalString } from '../i18n/decimals'

/** What the port offers: as measured, else as its type and class promise. */
function getPoEWattage(result: PoEData | null | undefined): number | undefined {
  if (!result?.isPoE) return undefined
  const { wattage, type, class: poeClass } = result
  // Zero, negative and non-finite readings don't count as measured, so the type and class decide
  // instead.
  if (wattage !== undefined && Number.isFinite(wattage) && wattage > 0) return wattage
  return resolvePoEWattage(type, poeClass)
}

export function formatPoEWattage(result: PoEData | null | undefined): string {
  const wattage = getPoEWattage(result)
  // Compares with undefined, so a resolved zero would still be shown.
  return wattage === undefined ? '-' : `${localizeDecimalString(wattage)} W`
}
