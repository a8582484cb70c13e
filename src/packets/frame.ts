import { parseFloat32, parseUint8, parseUint16, parseUint32 } from './bytes'

/** One value of a frame: where its bytes lie, and what they mean. */
export interface Field<T> {
  at: number
  width: number
  read(bytes: readonly number[]): T
  write(frame: DataView, value: T): void
}

/** A frame is written down once, as a table of its fields; both directions follow from it. */
export type Layout<T> = { readonly [K in keyof T]: Field<Exclude<T[K], undefined>> }

export const uint8 = (at: number): Field<number> => ({
  at,
  width: 1,
  read: bytes => parseUint8(bytes, at),
  write: (frame, value) => frame.setUint8(at, value),
})

export const uint16 = (at: number): Field<number> => ({
  at,
  width: 2,
  read: bytes => parseUint16(bytes, at),
  write: (frame, value) => frame.setUint16(at, value, true),
})

export const uint32 = (at: number): Field<number> => ({
  at,
  width: 4,
  read: bytes => parseUint32(bytes, at),
  write: (frame, value) => frame.setUint32(at, value, true),
})

export const float32 = (at: number): Field<number> => ({
  at,
  width: 4,
  read: bytes => parseFloat32(bytes, at),
  write: (frame, value) => frame.setFloat32(at, value, true),
})

/** The same bytes in other terms, such as another unit. */
export function mapped<A, B>(
  field: Field<A>,
  decode: (raw: A) => B,
  encode: (value: B) => A,
): Field<B> {
  return {
    ...field,
    read: bytes => decode(field.read(bytes)),
    write: (frame, value) => field.write(frame, encode(value)),
  }
}

/** A count or gain of 0 reads as this, because the measurement engine divides by it. */
const zeroReading = 0.000001
export const nonZero = (field: Field<number>): Field<number> =>
  mapped(
    field,
    raw => raw || zeroReading,
    value => value,
  )

/** Testers count seconds, the app milliseconds. */
export const milliseconds = (field: Field<number>): Field<number> =>
  mapped(
    field,
    raw => raw * 1000,
    value => Math.floor(value / 1000),
  )

export const byteList = (at: number, width: number): Field<number[]> => ({
  at,
  width,
  read: bytes => bytes.slice(at, at + width),
  write: (frame, value) =>
    value.slice(0, width).forEach((byte, index) => {
      frame.setUint8(at + index, byte)
    }),
})

/** Fields that form a record of their own. */
export const group = <T extends object>(layout: Layout<T>): Field<T> => {
  const { at, end } = extent(layout)
  return {
    at,
    width: end - at,
    read: bytes => decode(layout, bytes),
    write: (frame, value) => writeFields(layout, value, frame),
  }
}

/** A field of the record that has no bytes in this form of the frame. */
export const absent = <T>(value: () => T): Field<T> => ({
  at: 0,
  width: 0,
  read: value,
  write() {},
})

/** A run of bytes, one character each. */
export const characters = (at: number, width: number): Field<string> =>
  mapped(byteList(at, width), toText, toCharacters)

/** Four characters, which testers send without the points of "4.0.14"; empty when cut short. */
export const version = (at: number): Field<string> =>
  mapped(characters(at, 4), text => withPoints([...text]), withoutPoints)

export const withPoints = ([major, minor, ...patch]: (string | number)[]): string =>
  patch.length === 2 ? `${major}.${minor}.${patch.join('')}` : ''
export const withoutPoints = (text: string): string => text.replaceAll('.', '')

export function toText(bytes: readonly number[]): string {
  return String.fromCharCode(...bytes)
}
export function toCharacters(text: string): number[] {
  return [...text].map(character => character.charCodeAt(0))
}

/** Bytes beyond the end of the packet read as 0. */
export function decode<T extends object>(layout: Layout<T>, bytes: readonly number[]): T {
  const fields = Object.entries<Field<unknown>>(layout)
  return Object.fromEntries(fields.map(([name, field]) => [name, field.read(bytes)])) as T
}

/**
 * For packets without versions of different length: a field wholly beyond the end is left out of
 * the record, and a packet that ends inside a field is refused.
 */
export function decodeExact<T extends object>(layout: Layout<T>, bytes: readonly number[]): T {
  const present = Object.entries<Field<unknown>>(layout).filter(([, { at }]) => at < bytes.length)
  for (const [name, { at, width }] of present) {
    if (at + width > bytes.length) throw new Error(`The packet ends inside ${name}`)
  }
  return Object.fromEntries(present.map(([name, field]) => [name, field.read(bytes)])) as T
}

/** Values that the record lacks stay 0. */
export function encode<T extends object>(layout: Layout<T>, record: T): number[] {
  const bytes = new Uint8Array(extent(layout).end)
  writeFields(layout, record, new DataView(bytes.buffer))
  return [...bytes]
}

function writeFields<T extends object>(layout: Layout<T>, record: T, frame: DataView): void {
  const values = new Map<string, unknown>(Object.entries(record))
  for (const [name, field] of Object.entries<Field<unknown>>(layout)) {
    if (values.get(name) != null) field.write(frame, values.get(name))
  }
}

export function extent<T extends object>(layout: Layout<T>): { at: number; end: number } {
  const fields = Object.values<Field<unknown>>(layout).filter(({ width }) => width > 0)
  return {
    at: Math.min(...fields.map(({ at }) => at)),
    end: Math.max(...fields.map(({ at, width }) => at + width)),
  }
}

/** Both directions of one frame. */
export interface Frame<T> {
  decode(bytes: readonly number[]): T
  encode(record: T): number[]
}

export const exactFrame = <T extends object>(layout: Layout<T>): Frame<T> => ({
  decode: bytes => decodeExact(layout, bytes),
  encode: record => encode(layout, record),
})

/** Bytes that a tester leaves away at the end count as 0. */
export const paddedFrame = <T extends object>(layout: Layout<T>): Frame<T> => ({
  decode: bytes => decode(layout, bytes),
  encode: record => encode(layout, record),
})
