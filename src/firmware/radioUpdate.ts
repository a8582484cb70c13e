/*
 * Replaces the firmware of the tester's radio in two steps. UpgradeNRF announces it and waits
 * until the tester asks; nrfDfuStart then hands the firmware to the platform, which installs it
 * over a link that is expected to end.
 */
import { logError, logInfo, toJson } from '../core/log'
import { onTesterEvent } from '../drivers/testerEvents'
import { platform } from '../platform/platform'
import { expectDisconnect } from '../tester/expectDisconnect'
import { endLeftLink } from '../tester/leavingTester'
import { rememberedLink } from '../tester/rememberedLink'
import { getTesterContext } from '../tester/testerContext'
import { announceImage, COMPLAINT_MS, type RunningTask, SILENCE_MS, WANTED } from './announcement'

/** Announces new firmware for the radio. Resolves when the tester asks for it. */
export const UpgradeNRF = (task: RunningTask): Promise<void> =>
  new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout> | undefined
    let isRefused = false
    // Each call replaces the limit before it, so one timer runs at most.
    const limit = (milliseconds: number) => {
      clearTimeout(timer)
      const reason = new Error('The tester does not ask for the firmware of its radio')
      timer = setTimeout(reject, milliseconds, reason)
    }
    const listener = onTesterEvent('FIRMWARE_REQUEST_STATUS', ({ requestCommand }) => {
      if (requestCommand === WANTED) resolve()
      else if (!isRefused) {
        // Only the first complaint shortens the wait; further ones do not prolong it. A request
        // within these 5 s still resolves.
        isRefused = true
        limit(COMPLAINT_MS)
      }
    })
    task.onEnd(() => {
      clearTimeout(timer)
      listener.remove()
    })
    // A complaint may arrive before the write returns. Its short limit then stays, and the 30 s do
    // not replace it.
    announceImage('NRF', { flag: 0, version: '', imageSize: 0, chunkCount: 0, chunkSize: 0 }).then(
      () => isRefused || limit(SILENCE_MS),
      reject,
    )
  })

/** Has the phone replace the firmware of the tester's radio. The tester restarts by itself. */
export async function nrfDfuStart(
  firmware: Uint8Array,
  tell: (percent: number) => void,
): Promise<void> {
  const tester = getTesterContext()
  const id = rememberedLink()?.id ?? ''
  // Set before the install begins, as the link may end during it, and taken back in `finally`
  // after success and failure alike.
  tester.setFirmwareDfuExpectedDisconnect(true)
  try {
    logInfo('Start NRF DFU')
    await platform.radioUpdate!.install(id.toUpperCase(), firmware, tell)
    logInfo('DFU completed successfully..')
    await expectDisconnect(async () => {
      tester.markFirmwareDfuDisconnected()
      return true
    })
    void endLeftLink(id)
  } catch (error) {
    logError(`DFU Failed. | ${toJson(error)}`)
    // Thrown on, so that the caller learns of the failure and does not take the update for done.
    throw error
  } finally {
    tester.setFirmwareDfuExpectedDisconnect(false)
  }
}
