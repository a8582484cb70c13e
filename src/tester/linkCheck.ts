import { executeWithTimeout } from '../ble/timeLimit'
import { BleCentralEvent, bleManagerLib } from '../ble/transport'
import { CurrentDeviceInfo, CurrentSettingsInfo, setCurrentDeviceInfo } from '../core/current'
import { appEvents } from '../core/eventBus'
import { pause } from '../core/pause'
import { PreProdDeviceInfo } from '../core/preProduction'
import type { ConnectedPeripheral } from '../core/records'
import { DEVICE_SETTING_SERVICES as about } from '../packets/services'
import { commandLimitMs } from '../platform/bleCentral'
import { platform } from '../platform/platform'
import { isConnecting } from './connection'
import { isFirmwareUpdating } from './firmwareUpdating'
import { forgetTester } from './forgetTester'
import { logLink, logLinkError } from './linkLog'

const CHECK_LIMIT_MS = 5000
/** A tester may be out of reach for a moment. One that leaves so many without an answer has gone. */
const QUESTIONS = 3

/**
 * Compares the remembered link with what the phone really holds, now and on each return to the
 * foreground; and with the tester itself when a command fails, as some phones never tell that a link
 * was lost. Answers with the function that ends the watch.
 */
export function watchRememberedLink(
  link: ConnectedPeripheral,
  isPaused: () => boolean,
): () => void {
  if (CurrentSettingsInfo.demoMode) return () => {}
  let isWatching = true
  let isChecking = false

  // A tester on its way to being connected must not be used before it is identified, and one whose
  // radio is being replaced has no link meanwhile. One that is made ready for its first use never
  // becomes the tester of everyday work.
  const isLeftAlone = (): boolean =>
    !isWatching ||
    isPaused() ||
    isConnecting() ||
    isFirmwareUpdating.read() ||
    PreProdDeviceInfo.MacAddress === link.id

  const inTurn = async (check: () => Promise<void>): Promise<void> => {
    if (isChecking || isLeftAlone()) return
    isChecking = true
    try {
      await check()
    } catch (error) {
      logLinkError('Native BLE connection reconciliation failed. State preserved.', link.id, error)
    } finally {
      isChecking = false
    }
  }

  const askPhone = async (): Promise<void> => {
    const isConnected = await executeWithTimeout(
      bleManagerLib.isPeripheralConnected(link.id),
      CHECK_LIMIT_MS,
      'Native BLE connection check timed out',
    )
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
  }

  const askTester = async (): Promise<void> => {
    for (let asked = 0; CurrentDeviceInfo.IsConnected && !isLeftAlone(); asked++) {
      if (asked === QUESTIONS) {
        logLink('The tester does not answer any more.', link.id)
        await bleManagerLib.disconnect(link.id)
        return
      }
      // Phones may refuse at once all that follows a command without an answer.
      const turn = pause(commandLimitMs)
      try {
        await bleManagerLib.read(link.id, about.SERVICE_UUID, about.HARDWARE_VER)
        return
      } catch {
        await turn
      }
    }
  }

  void inTurn(askPhone)
  const stop = platform.lifecycle.onForeground(() => void inTurn(askPhone))
  const failures = appEvents.addListener(
    BleCentralEvent.COMMAND_FAILED,
    () => void inTurn(askTester),
  )
  return () => {
    isWatching = false
    stop()
    failures.remove()
  }
}
