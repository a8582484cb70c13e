import type { PairValue } from '../core/records'
import { byteList, exactFrame, type Field, mapped, uint8, uint16 } from './frame'

/** Which ends of the fibers under test a fiber tester finds connected. */
export interface FiberWiremapStatus {
  wiremapStatus: number
  connectionType: number
  deviceRole: number
}
export const fiberWiremapFrame = exactFrame<FiberWiremapStatus>({
  wiremapStatus: uint8(0),
  connectionType: uint8(1),
  deviceRole: uint8(2),
})

/** What a copper tester measured on a cable, position by position and pair by pair. */
export interface CopperWiremapPacket {
  /** Flags; the functions below read them. */
  status: number
  /** From 1. */
  remoteId: number
  /** For each wire of the main end the position it reaches, 8 for none. */
  main: number[]
  remote: number[]
  /** The wire that each one is shorted to, 8 for none. */
  short: number[]
  /** Tenths of an ohm by pair, or hundredths of a volt on a live line. */
  resistances: PairValue[]
  /** Capacitance in pF by pair. */
  capacitances: PairValue[]
}

/** Two values in each byte, the first in the high half. */
const halfBytes = (at: number): Field<number[]> =>
  mapped(
    byteList(at, 4),
    bytes => bytes.flatMap(byte => [byte >> 4, byte & 15]),
    values => [0, 2, 4, 6].map(index => ((values[index]! & 15) << 4) | (values[index + 1]! & 15)),
  )

/** All bits set means that the pair was not measured. */
const notMeasured = 0xffff
const pairValues = (at: number): Field<PairValue[]> => {
  const pairs = [at, at + 2, at + 4, at + 6].map(uint16)
  return {
    at,
    width: 8,
    read: bytes =>
      pairs.map(pair => pair.read(bytes)).map(value => (value === notMeasured ? '-' : value)),
    write: (frame, values) =>
      pairs.forEach((pair, index) => {
        const value = values[index]!
        pair.write(frame, value === '-' ? notMeasured : value)
      }),
  }
}

const copperFrame = exactFrame<CopperWiremapPacket>({
  status: uint8(0),
  remoteId: mapped(
    uint8(1),
    raw => (raw >> 4) + 1,
    id => (id - 1) << 4,
  ),
  main: halfBytes(2),
  remote: halfBytes(6),
  short: halfBytes(10),
  resistances: pairValues(14),
  capacitances: pairValues(22),
})
const copperFrameLength = 30

export const encodeCopperWiremap = copperFrame.encode
export function decodeCopperWiremap(bytes: readonly number[]): CopperWiremapPacket {
  if (bytes.length < copperFrameLength) throw new Error('The wiremap packet is incomplete')
  return copperFrame.decode(bytes)
}

// The flags of a copper wiremap.
const hasBit =
  (mask: number) =>
  (status: number): boolean =>
    (status & mask) !== 0
export const isShielded = (status: number): boolean => !hasBit(128)(status)
export const isHighVoltage = hasBit(64)
export const isMiswireDetected = hasBit(32)
export const isSplitDetected = hasBit(16)
export const isShortDetected = hasBit(8)
export const isCrossoverDetected = hasBit(2)
