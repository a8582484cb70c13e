import { bleManagerLib } from '../ble/transport'
import { logInfo } from '../core/log'
import { BATTERY_SERVICES } from '../packets/services'
import { firstByte } from '../packets/values'
import type { BlePeripheral, BleServices } from '../platform/bleCentral'
import { batteryGate, dispatchNotification } from './notifications'
import { raiseTesterEvent } from './testerEvents'

/**
 * A value read from a tester: null when this kind of tester has none, undefined when it answered
 * with too few bytes.
 */
export type Reading<T> = Promise<T | null | undefined>

/** A table of `packets/services`. */
type ServiceTable = { readonly SERVICE_UUID: string } & Readonly<Record<string, string>>
type CharacteristicOf<S> = Exclude<keyof S, 'SERVICE_UUID'> & string

/** How long one scan lasts. */
export const scanSeconds = 5

/** ATT packet size that the app asks a tester for. */
export const MaxMTUSize = 256

/** The link to one tester, and the three shapes of all that is done over it. */
export class TesterLink {
  /** The tester that is spoken to; it stays after a disconnect. */
  peripheralId: string | null
  /** Counts the changes of the power state, so that an older reading is not taken for news. */
  batteryStatusRevision = 0

  constructor(peripheralId: string | null = null) {
    this.peripheralId = peripheralId
  }

  bleStart(): Promise<void> {
    return bleManagerLib.start()
  }

  enableDeviceBluetooth(): Promise<void> {
    return bleManagerLib.enableBluetooth()
  }

  /** Testers arrive as `BleCentralEvent.DISCOVER`; only simulated ones come with the answer. */
  async scanDevices(): Promise<BlePeripheral[] | undefined> {
    await bleManagerLib.scan([], scanSeconds, true)
    return undefined
  }

  /** From now on this manager hears the tester. */
  deviceConnect(peripheralId: string): Promise<unknown> {
    this.peripheralId = peripheralId
    return bleManagerLib.connect(peripheralId, (value, service, characteristic) =>
      dispatchNotification(this, value, service, characteristic),
    )
  }

  /** Undefined when the tester refuses; it then works with the size it has. */
  async requestMTU(): Promise<number | undefined> {
    try {
      const granted = await bleManagerLib.requestMTU(this.peripheralId, MaxMTUSize)
      logInfo(`In request MTU response ${granted}`)
      return granted
    } catch (error) {
      logInfo(`In request MTU error ${error}`)
      return undefined
    }
  }

  deviceDisconnect(peripheralId: string): Promise<unknown> {
    this.peripheralId = peripheralId
    return bleManagerLib.disconnect(peripheralId)
  }

  retrieveDeviceServices(peripheralId: string): Promise<BleServices | undefined> {
    return bleManagerLib.retrieveServices(peripheralId)
  }

  // Battery. The gate is one for all managers: closing it silences every tester's battery.

  normalizeBatteryPercentage(level: number): number {
    return level
  }

  getBatteryChargingState(): Reading<number> {
    return this.read(BATTERY_SERVICES, 'BATTERY_POWER_STATE', firstByte)
  }

  /** Opens the gate and tells the charging state, unless a notification is faster. */
  async startBatteryStatusNotification(): Promise<unknown> {
    batteryGate.isOpen = true
    const { peripheralId } = this
    const revision = ++this.batteryStatusRevision
    await this.startNotification(BATTERY_SERVICES, 'BATTERY_POWER_STATE')
    try {
      const state = await this.getBatteryChargingState()
      const isNews =
        batteryGate.isOpen &&
        this.peripheralId === peripheralId &&
        this.batteryStatusRevision === revision
      if (isNews) raiseTesterEvent('BATTERY_POWER_STATUS', state!)
    } catch (error) {
      console.warn('Initial battery charging state read failed', error)
    }
    return undefined
  }

  resetBatteryStatus(): void {
    this.batteryStatusRevision++
    batteryGate.isOpen = false
  }

  stopBatteryStatusNotification(): Promise<unknown> {
    this.resetBatteryStatus()
    return this.stopNotification(BATTERY_SERVICES, 'BATTERY_POWER_STATE')
  }

  /** Where an operation goes, as the transport takes it. */
  protected to<S extends ServiceTable>(service: S, characteristic: CharacteristicOf<S>) {
    return [this.peripheralId, service.SERVICE_UUID, service[characteristic]!] as const
  }

  protected async read<S extends ServiceTable, T>(
    service: S,
    characteristic: CharacteristicOf<S>,
    decode: (bytes: number[]) => T,
  ): Promise<T> {
    return decode(await bleManagerLib.read(...this.to(service, characteristic)))
  }

  protected startNotification<S extends ServiceTable>(
    service: S,
    characteristic: CharacteristicOf<S>,
  ): Promise<unknown> {
    return bleManagerLib.startNotification(...this.to(service, characteristic))
  }

  protected stopNotification<S extends ServiceTable>(
    service: S,
    characteristic: CharacteristicOf<S>,
  ): Promise<unknown> {
    return bleManagerLib.stopNotification(...this.to(service, characteristic))
  }
}

/** Writes the bytes of a reading into the log before they are decoded. */
export const logged =
  <T>(text: string, decode: (bytes: number[]) => T) =>
  (bytes: number[]): T => {
    logInfo(`${text}${bytes}`)
    return decode(bytes)
  }
