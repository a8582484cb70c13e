// Numbers as people and machines write them into files and cloud documents.
import type { Foreign } from '../../../platform/documentStore'

/** With groups of thousands, else with a point or a comma before its decimals. */
const token = /([+-]?\d{1,3}(?:,\d{3})+(?:\.\d+)?)|[+-]?\d+(?:[.,]\d+)?/

const withoutNul = (text: string): string => text.replaceAll('\0', '')

/** The first number in a text: "Ch 3" is 3, "-3,25 dBm" is -3.25, and "1,234" is 1234. */
export function getDeviceNumber(value: unknown, { keepsNul = false } = {}): number | undefined {
  if (value == null) return undefined
  if (typeof value === 'number') return Number.isFinite(value) ? value : undefined
  const text = keepsNul ? String(value) : withoutNul(String(value))
  const [found, grouped] = token.exec(text.replace(/[−‒–—]/g, '-')) ?? []
  if (!found) return undefined
  const number = Number(grouped ? grouped.replaceAll(',', '') : found.replace(',', '.'))
  return Number.isFinite(number) ? number : undefined
}

/** "Wavelength (nm)" and "wavelength_nm" are the same name. */
export const looseName = (name: string): string =>
  withoutNul(name)
    .toLowerCase()
    .replace(/[^a-z0-9]/g, '')

/** Of several fields with a fitting name, that of the first name counts. */
export function findField(record: Foreign, names: readonly string[]): unknown {
  const fields = Object.keys(record)
  for (const name of names) {
    const found = fields.find(field => looseName(field) === name)
    if (found !== undefined) return record[found]
  }
  return undefined
}
