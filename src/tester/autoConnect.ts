import { BleCentralEvent } from '../ble/transport'
import { LogCategory } from '../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../core/current'
import { appEvents } from '../core/eventBus'
import { logError, logInfo, toJson } from '../core/log'
import type { ConnectedDevice } from '../core/state/tester'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import type { BlePeripheral } from '../platform/bleCentral'
import type { PermissionKind, PermissionState } from '../platform/permissions'
import { platform } from '../platform/platform'
import { fiberReconnectSequence } from './connectFiber'
import { connection } from './connection'
import { connectWith } from './connectTester'
import { forgetTester } from './forgetTester'
import { kindOfPeripheral } from './testerKinds'
import { canScanUnasked, isTester, scansByLocation } from './testerScan'

const isWanted = (): boolean =>
  store.getState().settingInfo.autoConnectDeviceStatus &&
  !CurrentSettingsInfo.demoMode &&
  !CurrentDeviceInfo.IsConnected &&
  canScanUnasked()

/** Never asks the user: the first start did. */
async function isAllowed(): Promise<boolean> {
  const kinds: PermissionKind[] = scansByLocation() ? ['location'] : ['location', 'bluetooth']
  const states: Partial<Record<PermissionKind, PermissionState>> = {}
  for (const kind of kinds) {
    try {
      states[kind] = await platform.permissions.check(kind)
    } catch (error) {
      logError(`Error ${kind} ${toJson(error)}`, LogCategory.PERMISSION)
      return false
    }
    // The next look-up could wake the radio, which asks by itself.
    if (states[kind] !== 'granted') break
  }
  logInfo(`Permission Status ${toJson(states)}`, LogCategory.PERMISSION)
  if (kinds.every(kind => states[kind] === 'granted')) return true
  logError('Required permissions not granted', LogCategory.PERMISSION)
  return false
}

/**
 * The tester that was connected last, unless the app ended that link; else the strongest of those
 * never connected. Of equals the later one.
 */
export function chooseTester(
  inRange: readonly BlePeripheral[],
  history: readonly ConnectedDevice[],
): BlePeripheral | undefined {
  const last = history
    .filter(entry => !entry.ForceDisconnect && inRange.some(({ id }) => id === entry.MacAddress))
    .toSorted((one, other) => one.LastConnectON - other.LastConnectON)
    .at(-1)
  if (last) {
    logInfo(`LAST connnected on ${toJson(last)}`, LogCategory.BLECOMMUNICATION)
    return inRange.find(({ id }) => id === last.MacAddress)
  }
  return inRange
    .filter(({ id }) => !history.some(entry => entry.MacAddress === id))
    .toSorted((one, other) => one.rssi - other.rssi)
    .at(-1)
}

/** Looks for a known tester once in a run of the app, and connects it without being asked. */
export class AutoConnect {
  private hasScanned = false
  private isScanning = false
  private inRange: BlePeripheral[] = []

  /** Hears the radio until the answer is called. */
  listen(): () => void {
    this.inRange = []
    const subscriptions = [
      appEvents.addListener(BleCentralEvent.DISCOVER, this.onDiscover),
      appEvents.addListener(BleCentralEvent.SCAN_STOP, this.onScanStop),
    ]
    return () => {
      for (const subscription of subscriptions) subscription.remove()
    }
  }

  async start(): Promise<void> {
    if (this.hasScanned || !isWanted() || !(await isAllowed())) return
    // The user may have been faster, or have come here twice.
    if (this.hasScanned || !isWanted()) return
    this.hasScanned = true
    logInfo('Start Scan in Tester Connected Component')
    const tester = DeviceManagerProxy()
    try {
      await tester.bleStart()
      await tester.enableDeviceBluetooth()
      await tester.scanDevices()
      // Only now: the end of a scan before this one is none of its own.
      this.isScanning = true
    } catch (error) {
      logError(`ble scan returned in error ${toJson(error)}`)
    }
  }

  private readonly onDiscover = (peripheral: BlePeripheral): void => {
    if (!this.isScanning || !isTester(peripheral)) return
    if (kindOfPeripheral(peripheral).family !== 'fiber') return
    if (!this.inRange.some(({ id }) => id === peripheral.id)) this.inRange.push(peripheral)
  }

  private readonly onScanStop = (): void => {
    if (!this.isScanning) return
    this.isScanning = false
    logInfo('SCAN STOPPED')
    const chosen = chooseTester(this.inRange, store.getState().devicesInfo.connectedDeviceInfo)
    this.inRange = []
    if (chosen && isWanted()) void reconnect(chosen)
  }
}

async function reconnect(tester: BlePeripheral): Promise<void> {
  if (connection.read().phase !== 'idle') return
  // A tester that went out of reach is not one to disconnect: it may come back the next time.
  forgetTester()
  if (await connectWith(fiberReconnectSequence, tester)) connection.set({ phase: 'idle' })
}

export const autoConnect = new AutoConnect()
