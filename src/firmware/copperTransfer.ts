/*
 * Sends a new image to a copper tester and tells the flow of the update how it went. The order is
 * fixed: subscribe to confirmations, announce the size, wait for readiness, write the pieces, then
 * write the two closing commands. The events sent through the task move the flow on, and
 * 'received' has to come before the last wait, because from then on a lost link counts as silence
 * and no longer as a failure.
 */
import { executeWithTimeout } from '../ble/timeLimit'
import { bleManagerLib } from '../ble/transport'
import type { Task } from '../core/flow'
import { logError, logInfo, toJson } from '../core/log'
import { pause } from '../core/pause'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { onTesterEvent } from '../drivers/testerEvents'
import { buildBaseAddressPayload, CopperUpdateStep } from '../packets/firmware'
import { TAVIK_CONNECTIVITY_SERVICE as service } from '../packets/services'
import { rememberedLink } from '../tester/rememberedLink'
import { getTesterContext } from '../tester/testerContext'
import type { RunningTask } from './announcement'
import type { UpdateEvent } from './updateFlow'

/** Bytes of the image in one packet. */
export const PIECE = 240
/** The tester needs a moment before it can confirm anything. */
const SUBSCRIBED_MS = 150
const CONFIRMATION_MS = 8000
const READY = 2
const RESTARTS = 1

/** To be called before the command that it answers: a tester may be quicker than the write. */
const waitForConfirmation = (task: RunningTask): Promise<number> =>
  new Promise(resolve => {
    // The first status settles the promise and ends the listening, so each command that is
    // answered needs a wait of its own. If none comes, the end of the run removes the listener.
    const listener = onTesterEvent('FIRMWARE_INDICATION_STATUS', status => {
      listener.remove()
      resolve(status)
    })
    task.onEnd(() => listener.remove())
  })

/**
 * The time counts from this call, not from the start of the listening, so a slow write before it
 * takes nothing from the 8 s.
 */
const limited = (confirmation: Promise<number>): Promise<number> =>
  executeWithTimeout(confirmation, CONFIRMATION_MS, 'Timeout waiting for confirmation indication')

/** Gives a copper tester its new image, after which it restarts by itself. */
export async function startOTAForCopper(
  image: Uint8Array,
  task: Task<UpdateEvent | 'failure'>,
  tell: (percent: number) => void,
): Promise<void> {
  const id = rememberedLink()?.id
  const write = (characteristic: string, bytes: number[]) =>
    bleManagerLib.writeWithoutResponse(
      id,
      service.EXTENDED_SERVICE_UUID,
      characteristic,
      bytes,
      PIECE,
    )
  const command = (...payload: Parameters<typeof buildBaseAddressPayload>) =>
    write(service.FUOTA_BASE_ADDR, buildBaseAddressPayload(...payload))

  await task.answer(getTesterContext().stopNotificationWireMapStatus())
  logInfo('Starting FUOTA process...')
  await task.answer(
    bleManagerLib.startNotification(id, service.EXTENDED_SERVICE_UUID, service.FUOTA_CONFIRMATION),
  )
  await task.answer(pause(SUBSCRIBED_MS))

  const start = waitForConfirmation(task)
  await task.answer(command(CopperUpdateStep.START, image.length))
  const readiness = await task.answer(limited(start))
  logInfo(`Confirmation Status after Base Address : ${readiness}`)
  // Any other status ends here, before a byte of the image has left.
  if (readiness !== READY) {
    task.send('notReady')
    return
  }

  logInfo('Starting firmware transfer')
  for (let offset = 0; offset < image.length; offset += PIECE) {
    // subarray stops at the end of the image, so the last piece may be shorter: 20,000 bytes give
    // 83 pieces of 240 and one of 80.
    await task.answer(write(service.FUOTA_RAW_DATA, [...image.subarray(offset, offset + PIECE)]))
    // The end of the last piece may lie beyond the image: with 250 bytes the second one would tell
    // 192 %, hence the limit.
    tell(Math.min(100, Math.floor(((offset + PIECE) / image.length) * 100)))
  }
  await task.answer(command(CopperUpdateStep.END_OF_FILE))
  const end = waitForConfirmation(task)
  // A tester that confirms at once may be gone before the write returns; its confirmation then
  // suffices.
  await task.answer(Promise.race([command(CopperUpdateStep.FINISHED), end]))
  task.send('received')

  try {
    const status = await task.answer(limited(end))
    logInfo(`Reeboot Confirmation Status : ${status}`)
    task.send(status === RESTARTS ? 'confirmed' : 'unconfirmed')
  } catch (error) {
    logError(`The tester does not confirm its restart | ${toJson(error)}`)
    // One that restarts is out of reach.
    const isThere = DeviceManagerProxy()
      .getBatteryChargingState()
      .then(
        () => true,
        () => false,
      )
    // Only a tester that did not restart can still tell its charging state, so an answer means
    // 'unconfirmed' and a failed read 'silent'.
    task.send((await task.answer(isThere)) ? 'unconfirmed' : 'silent')
  }
}
