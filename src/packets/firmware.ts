import type { ValueOf } from '../core/constants'
import { characters, encode, exactFrame, type Layout, uint8, uint16, uint32 } from './frame'

/** Announces an image. */
export interface FirmwareIndication {
  /** 1 for the measurement processor. 0 is for the radio, of which nothing else is told. */
  flag: number
  /** Four digits. */
  version: string
  imageSize: number
  chunkCount: number
  chunkSize: number
}
const indication: Layout<FirmwareIndication & { versionNumber: number }> = {
  flag: uint8(0),
  version: characters(1, 4),
  imageSize: uint32(5),
  chunkCount: uint16(9),
  versionNumber: uint16(11),
  chunkSize: uint32(13),
}
export const decodeFirmwareIndication = exactFrame<FirmwareIndication>(indication).decode
export const encodeFirmwareIndication = (announced: FirmwareIndication): number[] =>
  announced.flag === 0
    ? [0]
    : encode(indication, { ...announced, versionNumber: Number(announced.version) })

export interface FirmwareChunk {
  number: number
  length: number
  /** Sum of the bytes; its low 16 bits are sent. */
  sum: number
  bytes: number[]
}
const chunkHead: Layout<Omit<FirmwareChunk, 'bytes'>> = {
  number: uint16(0),
  length: uint16(2),
  sum: uint16(4),
}
export const encodeFirmwareChunk = ({ bytes, ...head }: FirmwareChunk): number[] => [
  ...encode(chunkHead, head),
  ...bytes,
]
export const decodeFirmwareChunk = (frame: readonly number[]): FirmwareChunk => ({
  ...exactFrame(chunkHead).decode(frame),
  bytes: frame.slice(6),
})

/** The tester asks for a chunk. */
export interface FirmwareRequest {
  chunk_Number: number
  requestCommand: number
}
export const firmwareRequestFrame = exactFrame<FirmwareRequest>({
  chunk_Number: uint16(0),
  requestCommand: uint16(2),
})

export interface FirmwareAck {
  FirmwareUpgradeSuccess: number
}
export const firmwareAckFrame = exactFrame<FirmwareAck>({ FirmwareUpgradeSuccess: uint8(0) })

/** How the update of a copper tester begins and ends. */
export const CopperUpdateStep = { START: 2, END_OF_FILE: 6, FINISHED: 7 } as const

/** Where a copper tester puts a new image. */
const IMAGE_ADDRESS = [0x07, 0x00, 0x00]
const SECTOR_SIZE = 8192

/** Of the start it tells how much room the image needs. */
export const buildBaseAddressPayload = (
  step: ValueOf<typeof CopperUpdateStep>,
  imageSize = 0,
): number[] => [step, ...IMAGE_ADDRESS, Math.ceil(imageSize / SECTOR_SIZE) & 0xff]
