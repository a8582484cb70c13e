// Little-endian readers of a tester's value. Bytes beyond its end count as zero: testers of older
// firmware send shorter packets.

function view(bytes: readonly number[], offset: number, width: number): DataView {
  const padded = new Uint8Array(width)
  padded.set(bytes.slice(offset, offset + width))
  return new DataView(padded.buffer)
}

export const parseUint8 = (bytes: readonly number[], offset: number): number =>
  view(bytes, offset, 1).getUint8(0)

export const parseUint16 = (bytes: readonly number[], offset: number): number =>
  view(bytes, offset, 2).getUint16(0, true)

export const parseUint32 = (bytes: readonly number[], offset: number): number =>
  view(bytes, offset, 4).getUint32(0, true)

export const parseFloat32 = (bytes: readonly number[], offset: number): number =>
  view(bytes, offset, 4).getFloat32(0, true)
