/** A table cell or measured value as a number; nothing for "-", an empty or an unreadable one. */
export function readNumber(value: unknown): number | undefined {
  if (typeof value !== 'number' && typeof value !== 'string') return undefined
  if (typeof value === 'string' && value.trim() === '') return undefined
  const number = Number(value)
  return Number.isFinite(number) ? number : undefined
}

/** Typed decimals with a point, whatever the keyboard offers. */
export const normalizeDecimalInput = (value: unknown): string =>
  String(value ?? '')
    .replaceAll(',', '.')
    .trim()

/** At least 0, and 0 for what is no number. */
export const safeNumber = (value: unknown): number => Math.max(0, Number(value) || 0)

/** Compares versions such as "4.4.0" part by part; a missing part counts 0. */
export function isVersionAtLeast(version: string, minimum: string): boolean {
  const parts = version.split('.').map(Number)
  const minimums = minimum.split('.').map(Number)
  for (let i = 0; i < Math.max(parts.length, minimums.length); i++) {
    const difference = (parts[i] || 0) - (minimums[i] || 0)
    if (difference !== 0) return difference > 0
  }
  return true
}

/** The time of now in whole seconds, least significant byte first, as testers take it. */
export function getLittleEndianEpochTimestamp(): number[] {
  const bytes = new DataView(new ArrayBuffer(4))
  bytes.setUint32(0, Math.floor(Date.now() / 1000), true)
  return [...new Uint8Array(bytes.buffer)]
}

/** Any whole number of a range, its ends included. */
export const drawWhole = (lowest: number, highest: number): number =>
  lowest + Math.floor(Math.random() * (highest - lowest + 1))
