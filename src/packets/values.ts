import { parseFloat32, parseUint16, parseUint32 } from './bytes'

/** The first of a run of equal numbers; none in an empty value, and a broken run is refused. */
const firstOf =
  (width: number, parse: (bytes: readonly number[], offset: number) => number) =>
  (bytes: readonly number[]): number | undefined => {
    if (bytes.length % width !== 0) {
      throw new Error(`A value of ${bytes.length} bytes holds no numbers of ${width}`)
    }
    return bytes.length > 0 ? parse(bytes, 0) : undefined
  }

export const firstUint16 = firstOf(2, parseUint16)
export const firstUint32 = firstOf(4, parseUint32)
export const firstFloat32 = firstOf(4, parseFloat32)
export const firstByte = ([byte]: readonly number[]): number | undefined => byte
