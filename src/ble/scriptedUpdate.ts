/*
 * Plays the tester's side of a firmware update, for both the fiber and the copper protocol. A
 * write of the app goes to `answer`, which picks a handler by target and returns the reports to
 * send back. The fiber side drives the transfer by asking for chunks by number, while the copper
 * side takes a start command, raw data in sequence and a finish command. Both build up `image`, so
 * a test can compare it with what was sent.
 */
import {
  buildBaseAddressPayload,
  CopperUpdateStep,
  decodeFirmwareChunk,
  decodeFirmwareIndication,
  firmwareAckFrame,
  firmwareRequestFrame,
} from '../packets/firmware'
import {
  TAVIK_CONNECTIVITY_SERVICE as copper,
  CONNECTIVITY_SERVICE as fiber,
} from '../packets/services'

type Report = [target: string, bytes: number[]]

const at = (characteristic: string) => `${fiber.SERVICE_UUID}/${characteristic}`
const copperAt = (characteristic: string) => `${copper.EXTENDED_SERVICE_UUID}/${characteristic}`

export const updateTargets = {
  announce: at(fiber.FIRMWARE_UPGRADE_INDICATION),
  request: at(fiber.FIRMWARE_UPGRADE_REQUEST),
  chunk: at(fiber.FIRMWARE_UPGRADE_CHUNK),
  acknowledge: at(fiber.FIRMWARE_UPGRADE_ACK),
  copperCommand: copperAt(copper.FUOTA_BASE_ADDR),
  copperAnswer: copperAt(copper.FUOTA_CONFIRMATION),
  copperData: copperAt(copper.FUOTA_RAW_DATA),
}

/** For tests: asks the app for something, and acknowledges it. */
export const askFor = (chunk_Number: number, requestCommand = 1): Report => [
  updateTargets.request,
  firmwareRequestFrame.encode({ chunk_Number, requestCommand }),
]
export const acknowledge = (FirmwareUpgradeSuccess: number): Report => [
  updateTargets.acknowledge,
  firmwareAckFrame.encode({ FirmwareUpgradeSuccess }),
]

/** For tests: the part of a tester that takes new firmware, and refuses whatever is not in order. */
export class ScriptedUpdate {
  /** What it has received so far. */
  image = new Uint8Array()
  /** The numbers of the chunks that it will ask for, in this order. */
  plan = (chunks: number): number[] => Array.from({ length: chunks }, (_, index) => index + 1)
  /**
   * Chunk numbers still to be asked for; `askNext` takes them from the front.
   */
  private asked: number[] = []
  /**
   * Where the next copper data goes. Raw data carries no position, so the order of the writes
   * decides it, and START must come first to make room.
   */
  private filled = 0

  /** What the tester says to a write of the app. */
  answer(target: string, bytes: readonly number[]): Report[] {
    switch (target) {
      case updateTargets.announce:
        return this.hearAnnouncement(bytes)
      case updateTargets.chunk:
        return this.takeChunk(bytes)
      case updateTargets.copperCommand:
        return this.obey(bytes)
      case updateTargets.copperData:
        this.image.set(bytes, this.filled)
        this.filled += bytes.length
        return []
      default:
        return []
    }
  }

  private hearAnnouncement(bytes: readonly number[]): Report[] {
    // The radio is replaced by the phone.
    if (bytes.length === 1 && bytes[0] === 0) return [askFor(1)]
    // The copy turns the readonly list into a mutable one for the decoder.
    const { flag, imageSize, chunkCount, chunkSize } = decodeFirmwareIndication([...bytes])
    if (flag !== 1 || chunkSize !== 208) throw new Error('A wrong announcement')
    this.image = new Uint8Array(imageSize)
    // The plan is read only now, so a test can replace it until the announcement arrives, for
    // example with [1, 2, 2] to have a chunk sent twice. An empty plan is acknowledged at once.
    this.asked = this.plan(chunkCount)
    return this.askNext()
  }

  private takeChunk(frame: readonly number[]): Report[] {
    const { number, length, sum, bytes } = decodeFirmwareChunk(frame)
    const total = bytes.reduce((all, byte) => all + byte, 0)
    if (length !== bytes.length || sum !== total) throw new Error('A damaged chunk')
    // Numbers count from 1, so chunk 3 starts at byte 416. As the place depends on the number
    // alone, chunks may come in another order, and a repeated one overwrites itself.
    this.image.set(bytes, (number - 1) * 208)
    return this.askNext()
  }

  private askNext(): Report[] {
    const next = this.asked.shift()
    // An exhausted plan means success, reported with 1.
    return next === undefined ? [acknowledge(1)] : [askFor(next)]
  }

  private obey(command: readonly number[]): Report[] {
    const [step, , , , sectors = 0] = command
    if (step === CopperUpdateStep.START) {
      // The fifth byte of the command gives the size in sectors: 3 make room for 24576 bytes.
      this.image = new Uint8Array(sectors * 8192)
      this.filled = 0
      return [[updateTargets.copperAnswer, [2]]]
    }
    if (step !== CopperUpdateStep.FINISHED) return []
    // Arrays are compared by their comma-joined text, since `!==` on them would compare identity.
    if (String(command) !== String(buildBaseAddressPayload(step)))
      throw new Error('A wrong command')
    // Drops the unused rest of the last sector: of 24576 bytes with 20000 written, 20000 remain.
    this.image = this.image.slice(0, this.filled)
    return [[updateTargets.copperAnswer, [1]]]
  }
}
