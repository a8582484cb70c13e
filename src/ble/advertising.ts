/** Introduces the manufacturer's part of an advertising record. */
const manufacturerMark = 0xff

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const bytesOf = (value: unknown): number[] | undefined => {
  const bytes = isRecord(value) ? value.bytes : value
  return Array.isArray(bytes) ? bytes : undefined
}

/**
 * The bytes that a tester advertises of itself: byte 0 is its type code, byte 2 its battery. They
 * begin where other devices have a company identifier, under which some radios report the rest.
 */
export function normalizeManufacturerBytes(
  advertising: { manufacturerData?: unknown } | null | undefined,
): number[] {
  const data = advertising?.manufacturerData
  if (!isRecord(data)) return []
  const record = bytesOf(data)
  if (record) return record.slice(record.indexOf(manufacturerMark) + 1)
  const [identifier = '', rest] = Object.entries(data)[0] ?? []
  const company = Number.parseInt(identifier, 16) || 0
  return [company & 0xff, (company >> 8) & 0xff, ...(bytesOf(rest) ?? [])]
}
