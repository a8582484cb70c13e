import type { Polarities } from '../core/constants'
import type { MPOFiberNotification } from '../core/records'
import {
  byteList,
  encode,
  group,
  type Layout,
  milliseconds,
  nonZero,
  paddedFrame,
  uint8,
  uint16,
  uint32,
  version,
} from './frame'
import { serialNumber } from './serialNumber'

/** Fiber positions that a sequence has room for. */
const positions = 64

interface MpoSequences {
  seq1: number[]
  seq2: number[]
  seq3: number[]
}

/** By polarity, the remote fiber that a main one meets in a cable of `count` fibers. */
export const remoteFibers = {
  POLARITY_A: fiber => fiber,
  POLARITY_B: (fiber, count) => count + 1 - fiber,
  // Neighbours change places; the last one of an odd count has none.
  POLARITY_C: (fiber, count) => (fiber % 2 === 0 ? fiber - 1 : Math.min(fiber + 1, count)),
} as const satisfies Partial<Record<Polarities, (fiber: number, count: number) => number>>

/** For each fiber of the main end the one it meets at the remote end: polarities A, B and C. */
export function createDefaultSequences(fiberCount: number): MpoSequences {
  const sequence = (remoteFiber: (fiber: number, count: number) => number) =>
    Array.from({ length: positions }, (_, index) =>
      index < fiberCount ? remoteFiber(index + 1, fiberCount) : 0,
    )
  return {
    seq1: sequence(remoteFibers.POLARITY_A),
    seq2: sequence(remoteFibers.POLARITY_B),
    seq3: sequence(remoteFibers.POLARITY_C),
  }
}

/** Starts (status 1) or stops (0) the stream of fiber readings. */
interface MpoWiremapCommand {
  status: number
  fiber_number: number
  number_of_fiber: number
  sequence1: number[]
  sequence2: number[]
  sequence3: number[]
}
const wiremapCommand: Layout<MpoWiremapCommand & { sequences: number }> = {
  status: uint8(0),
  fiber_number: uint8(1),
  number_of_fiber: uint8(2),
  sequences: uint8(3),
  sequence1: byteList(4, positions),
  sequence2: byteList(4 + positions, positions),
  sequence3: byteList(4 + 2 * positions, positions),
}
export const decodeMpoWiremapCommand = paddedFrame<MpoWiremapCommand>(wiremapCommand).decode

/** Sequences that are not given take the default order of their polarity. */
export function generateWiremapStatusPacketData(command: Partial<MpoWiremapCommand>): number[] {
  const { status = 0, fiber_number = 0, number_of_fiber = 16 } = command
  const { seq1, seq2, seq3 } = createDefaultSequences(number_of_fiber)
  const { sequence1 = seq1, sequence2 = seq2, sequence3 = seq3 } = command
  return encode(wiremapCommand, {
    status,
    fiber_number,
    number_of_fiber,
    sequences: 3,
    sequence1,
    sequence2,
    sequence3,
  })
}

const reading = (at: number) =>
  group({
    ADC_count: nonZero(uint16(at)),
    op_amp_gain1: nonZero(uint8(at + 2)),
    op_amp_gain2: nonZero(uint8(at + 3)),
  })
const device = (at: number) =>
  group({
    HWVersion: version(at),
    STMVersion: version(at + 4),
    SerialNumber: serialNumber(at + 8),
    nrfFirmwareVersion: version(at + 15),
    calibrationDate: uint32(at + 19),
  })

const fiberReading = paddedFrame<MPOFiberNotification>({
  main: group({
    fiber_count: uint8(0),
    temperature: uint16(1),
    waveLength: group({ short: reading(3), long: reading(7) }),
    testDate: milliseconds(uint32(11)),
    deviceData: device(15),
  }),
  remote: group({
    fiber_count: uint8(38),
    temperature: uint16(51),
    waveLength: group({ short: reading(39), long: reading(43) }),
    deviceData: device(60),
  }),
  /** Picoseconds. */
  delay_count: uint32(47),
  battery_status: uint8(53),
  dark_voltage_adc_count: uint16(54),
  tia_gain: uint32(56),
})

/** One fiber of an MPO tester. A fiber that no light left holds nothing but its number. */
export function parseNotificationInfo(bytes: readonly number[]): MPOFiberNotification {
  if (bytes.length > 0 && bytes.slice(2).every(byte => byte === 0)) {
    return { main: { fiber_count: bytes[0]! }, remote: { fiber_count: 0 } }
  }
  return fiberReading.decode(bytes)
}
export const encodeMpoReading = fiberReading.encode

/** The fault locator lights its channels in turn, `onTime` seconds each. */
export interface MpoVflState {
  vflON: number
  onTime: number
  numChannels: number
  channels: number[]
}
export const mpoVflOff: MpoVflState = { vflON: 0, onTime: 0, numChannels: 0, channels: [] }
export const mpoVflFrame = paddedFrame<MpoVflState>({
  vflON: uint8(0),
  onTime: uint8(1),
  numChannels: uint8(2),
  channels: byteList(3, positions),
})
