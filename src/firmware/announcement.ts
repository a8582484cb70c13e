import type { Task } from '../core/flow'
import { logError, logInfo, toJson } from '../core/log'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import type { FirmwareIndication } from '../packets/firmware'

/** What lasts until the run ends. */
export type RunningTask = Pick<Task<string>, 'onEnd'>

/** The tester did not take the announcement of an image: it is as it was. */
export class NotAnnounced extends Error {}

const ATTEMPTS = 3

/** How long a tester may say nothing before it counts as lost. */
export const SILENCE_MS = 30_000
/** After a complaint the tester may still change its mind. */
export const COMPLAINT_MS = 5000
/** In `requestCommand`: the tester wants what was announced. */
export const WANTED = 1

/** Has the tester report what it wants of an image, until the run ends. */
export async function startFirmwareReports(task: RunningTask): Promise<void> {
  const tester = DeviceManagerProxy()
  const logEnd = (error: unknown) =>
    // The tester may be gone already.
    logInfo(`Error While Stop Firmware Notification | ${toJson(error)}`)
  task.onEnd(() => {
    tester.stopFirmwareRequestNotification().catch(logEnd)
    tester.stopFirmwareAckNotification().catch(logEnd)
  })
  await tester.startFirmwareRequestNotification()
  logInfo('Start Firmware Request Notification')
  try {
    await tester.startFirmwareAckNotification()
    logInfo('Start Firmware Ack Notification')
  } catch (error) {
    // The silence after the last chunk says the same.
    logError(`Error While Start Firmware Ack Notification | ${toJson(error)}`)
  }
}

export async function announceImage(
  part: 'STM' | 'NRF',
  indication: FirmwareIndication,
): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      await DeviceManagerProxy().writeFirmware_Indication(indication)
      logInfo(`Write Firmware Indication to ${part}`)
      return
    } catch (error) {
      logError(`Error while writing firmware indication to ${part} | ${toJson(error)}`)
      if (attempt === ATTEMPTS) throw new NotAnnounced(String(error))
    }
  }
}
