import { executeWithTimeout } from '../ble/timeLimit'
import { bleManagerLib } from '../ble/transport'
import {
  AutomatedAutoTestInfo,
  CurrentDeviceInfo,
  CurrentSettingsInfo,
  setCurrentDeviceInfo,
} from '../core/current'
import { pause } from '../core/pause'
import { PreProdDeviceInfo } from '../core/preProduction'
import type { ConnectedPeripheral } from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { commandLimitMs } from '../platform/bleCentral'
import { platform } from '../platform/platform'
import { isConnecting } from './connection'
import { isFirmwareUpdating } from './firmwareUpdating'
import { forgetTester } from './forgetTester'
import { logLink, logLinkError } from './linkLog'
import { rememberedLink } from './rememberedLink'
import { isRemoteTrcShown } from './testerStarts'

const CHECK_LIMIT_MS = 5000

/** Whether the phone says that it holds the link. */
const isHeld = (id: string): Promise<boolean> =>
  executeWithTimeout(
    bleManagerLib.isPeripheralConnected(id),
    CHECK_LIMIT_MS,
    'Native BLE connection check timed out',
  )

/**
 * Compares the remembered link with what the phone really holds, now and on each return to the
 * foreground. Answers with the function that ends the watch.
 */
export function watchRememberedLink(
  link: ConnectedPeripheral,
  isPaused: () => boolean,
): () => void {
  if (CurrentSettingsInfo.demoMode) return () => {}
  let isWatching = true
  let isChecking = false

  const check = async (): Promise<void> => {
    // A tester on its way to being connected must not be used before it is identified, and one whose
    // radio is being replaced has no link meanwhile.
    if (isChecking || isPaused() || isConnecting() || isFirmwareUpdating.read()) return
    // One that is made ready for its first use never becomes the tester of everyday work.
    if (PreProdDeviceInfo.MacAddress === link.id) return
    isChecking = true
    try {
      const isConnected = await isHeld(link.id)
      if (!isWatching) return
      if (isConnected) {
        setCurrentDeviceInfo({
          ...CurrentDeviceInfo,
          IsConnected: true,
          Name: CurrentDeviceInfo.Name || link.advertising?.localName || link.name || '',
          MacAddress: CurrentDeviceInfo.MacAddress || link.id,
        })
        logLink('Persisted BLE connection confirmed natively.', link.id)
      } else {
        forgetTester()
        logLink('Cleared stale persisted BLE connection.', link.id)
      }
    } catch (error) {
      logLinkError('Native BLE connection reconciliation failed. State preserved.', link.id, error)
    } finally {
      isChecking = false
    }
  }

  void check()
  const stop = platform.lifecycle.onForeground(() => void check())
  return () => {
    isWatching = false
    stop()
  }
}

// Testers that don't answer

const AGAIN_MS = 500

/**
 * Whether the connected tester answers, or reports anything, in the time that it has for an answer. It is
 * asked no more once nobody wants to know.
 */
export async function isHeard(isWanted = () => true): Promise<boolean> {
  const { reports } = bleManagerLib
  const askedAt = performance.now()
  while (isWanted()) {
    try {
      // No tester is connected that has not told it before.
      await DeviceManagerProxy().getDeviceHardwareVer()
      return true
    } catch {
      if (bleManagerLib.reports !== reports) return true
    }
    if (performance.now() - askedAt >= commandLimitMs) break
    // Phones may refuse at once all that follows a command without an answer.
    await pause(AGAIN_MS)
  }
  return false
}

/** Bluetooth gives a link up on which a question stays unanswered for so long: no sound tester needs more. */
const SILENCE_MS = 30_000
/** A phone that has slept meanwhile has not asked all the time. */
const LEAST_QUESTIONS = 3

let rest: { isDoubted: boolean } | undefined

/**
 * From now on the tester has nothing to do. One that measures may leave anything unanswered, and its
 * result comes all the same: only testers at rest are doubted. Answers with the end of the rest.
 */
export function beginRest(): () => void {
  const begun = { isDoubted: false }
  rest = begun
  return () => {
    if (rest === begun) rest = undefined
  }
}

/** A series goes on beneath other screens, and the far end may have a reference cord tested at any time. */
const isAtWork = (): boolean =>
  AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress === true ||
  isRemoteTrcShown() ||
  isConnecting() ||
  isFirmwareUpdating.read()

/**
 * The tester has not done what it was asked for. Some phones never tell that a link was lost: a tester
 * that gives no sign of life any more is let go, of which the user is told.
 */
export async function doubtTester(): Promise<void> {
  const begun = rest
  const id = rememberedLink()?.id
  if (!begun || begun.isDoubted || !id || CurrentSettingsInfo.demoMode) return
  begun.isDoubted = true
  const doubtedAt = performance.now()
  const isAtRest = () => rest === begun && !isAtWork()
  try {
    for (let asked = 0; isAtRest(); asked++) {
      const isSilent = asked >= LEAST_QUESTIONS && performance.now() - doubtedAt >= SILENCE_MS
      if (isSilent || !(await isHeld(id))) {
        logLink('The tester does not answer any more.', id)
        await bleManagerLib.disconnect(id)
        return
      }
      if (await isHeard(isAtRest)) return
    }
  } catch (error) {
    logLinkError('The tester stays connected.', id, error)
  } finally {
    begun.isDoubted = false
  }
}
