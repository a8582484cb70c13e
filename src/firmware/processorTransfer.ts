import { logError, logInfo, toJson } from '../core/log'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { onTesterEvent } from '../drivers/testerEvents'
import type { FirmwareAck, FirmwareChunk, FirmwareRequest } from '../packets/firmware'
import { announceImage, COMPLAINT_MS, type RunningTask, SILENCE_MS, WANTED } from './announcement'

/** The version that an update announces to the tester. */
const Upgrade_Version = '3700'
/** Image bytes in one packet. */
const Upgrade_ChunkSize = 208

/** A tester that has all of the image may still ask for a part of it again. */
const SETTLE_MS = 10_000
const SUCCESSFUL = 1
/** Bytes of a chunk and what is told of it. */
export const CHUNK_FRAME = Upgrade_ChunkSize + 6

/** Chunks count from 1. The last one has what is left, which may be nothing. */
function cutChunk(image: Uint8Array, number: number): FirmwareChunk {
  const start = (number - 1) * Upgrade_ChunkSize
  const bytes = [...image.subarray(start, start + Upgrade_ChunkSize)]
  return { number, length: bytes.length, sum: bytes.reduce((sum, byte) => sum + byte, 0), bytes }
}

/**
 * Gives the measurement processor of a fiber or MPO tester a new image. The tester asks for each chunk,
 * also more than once and in any order. Resolves when it has taken the image. `tell` hears how far it is.
 */
export function UpgradeSTM(
  image: Uint8Array,
  task: RunningTask,
  tell: (percent: number) => void,
): Promise<void> {
  const chunkCount = Math.floor(image.length / Upgrade_ChunkSize) + 1
  const missing = new Set(
    Array.from({ length: Math.ceil(image.length / Upgrade_ChunkSize) }, (_, index) => index + 1),
  )
  return new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout>
    let complaint: number | undefined
    let isOver = false
    let writing = 0
    /** The chunk that was asked for last, and since when it alone is. */
    let latest = { number: 0, since: 0 }

    const end = () => {
      isOver = true
      clearTimeout(timer)
      for (const listener of listeners) listener.remove()
    }
    const succeed = (source: string) => {
      logInfo(`Continuing firmware flow after STM completion. Source: ${source}`)
      end()
      resolve()
    }
    const fail = (reason: unknown) => {
      end()
      reject(reason)
    }
    /** A tester that says nothing more has taken the image, or is out of reach: then it answers nothing. */
    const settle = async () => {
      const silence = timer
      const isBroken = () => isOver || writing > 0 || timer !== silence
      try {
        await DeviceManagerProxy().getBatteryChargingState()
        if (!isBroken()) succeed('silence after the last chunk')
      } catch (error) {
        if (!isBroken()) fail(error)
      }
    }
    /** Begins anew with all that is written. */
    const limitSilence = () => {
      if (isOver) return
      clearTimeout(timer)
      if (complaint !== undefined) {
        const left = complaint + COMPLAINT_MS - Date.now()
        timer = setTimeout(fail, left, new Error('The tester refuses the image'))
      } else if (missing.size === 0) {
        timer = setTimeout(settle, SETTLE_MS)
      } else {
        timer = setTimeout(fail, SILENCE_MS, new Error('The tester asks for nothing more'))
      }
    }

    const send = async (number: number) => {
      if (latest.number !== number) latest = { number, since: Date.now() }
      else if (Date.now() - latest.since > SILENCE_MS) {
        fail(new Error(`The tester does not get beyond chunk ${number}`))
        return
      }
      if (complaint === undefined) clearTimeout(timer)
      const isMissing = missing.delete(number)
      tell((number / chunkCount) * 100)
      writing++
      try {
        await DeviceManagerProxy().writeFirmware_Chunk(cutChunk(image, number))
        // An earlier write of it may have failed.
        missing.delete(number)
      } catch (error) {
        // The tester can ask for it again.
        if (isMissing) missing.add(number)
        logError(`Error while Write firmware chunk to stm | ${toJson(error)}`)
      }
      writing--
      // The tester is not silent as long as it waits for another chunk.
      if (writing === 0) limitSilence()
    }
    const answer = ({ chunk_Number, requestCommand }: FirmwareRequest) => {
      if (requestCommand !== WANTED) {
        logError(`The tester complains about the image | ${requestCommand}`)
        complaint ??= Date.now()
        limitSilence()
      } else if (chunk_Number >= 1 && chunk_Number <= chunkCount) void send(chunk_Number)
      else logError(`The image has no chunk ${chunk_Number}`)
    }
    const acknowledge = ({ FirmwareUpgradeSuccess }: FirmwareAck) => {
      logInfo(`On Notification Firmware Ack Data Recevied: ${FirmwareUpgradeSuccess}`)
      if (FirmwareUpgradeSuccess === SUCCESSFUL) succeed('stm ack notification')
      else if (missing.size === 0) fail(new Error('The tester has not taken the image'))
    }
    const listeners = [
      onTesterEvent('FIRMWARE_REQUEST_STATUS', answer),
      onTesterEvent('FIRMWARE_ACK_STATUS', acknowledge),
    ]
    task.onEnd(end)

    announceImage('STM', {
      flag: 1,
      version: Upgrade_Version,
      imageSize: image.length,
      chunkCount,
      chunkSize: Upgrade_ChunkSize,
    }).then(limitSilence, fail)
  })
}
