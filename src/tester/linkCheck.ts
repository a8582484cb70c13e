import { executeWithTimeout } from '../ble/timeLimit'
import { bleManagerLib } from '../ble/transport'
import { CurrentDeviceInfo, CurrentSettingsInfo, setCurrentDeviceInfo } from '../core/current'
import { PreProdDeviceInfo } from '../core/preProduction'
import type { ConnectedPeripheral } from '../core/records'
import { platform } from '../platform/platform'
import { isConnecting } from './connection'
import { isFirmwareUpdating } from './firmwareUpdating'
import { forgetTester } from './forgetTester'
import { logLink, logLinkError } from './linkLog'

const CHECK_LIMIT_MS = 5000

/** Whether the phone says that it holds the link. */
export const isHeld = (id: string): Promise<boolean> =>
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
