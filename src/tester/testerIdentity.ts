import { normalizeManufacturerBytes } from '../ble/advertising'
import { CurrentDeviceInfo } from '../core/current'
import { logInfo, toJson } from '../core/log'
import type { DeviceInfoModel } from '../core/records'
import { getAdvertisedBatteryPercentage } from '../drivers/copperBattery'
import type { BlePeripheral } from '../platform/bleCentral'

type Readings<R> = { [K in keyof R]: Exclude<Awaited<R[K]>, null> }

/** Waits for readings that were all asked for at once, so that the queue takes them back to back. */
export async function readAll<R extends Record<string, Promise<unknown> | undefined>>(
  asked: R,
): Promise<Readings<R>> {
  const values = await Promise.all(Object.values(asked))
  const readings = Object.keys(asked).map((name, index) => [name, values[index] ?? undefined])
  logInfo(`READ ALL PROMISE | ${toJson(values)}`)
  return Object.fromEntries(readings)
}

/** Testers fill up short texts with zero bytes. */
export function cutAtNul(text = ''): string {
  const end = text.indexOf('\0')
  return end > 0 ? text.slice(0, end) : text
}

/** What every tester tells of itself in the same way. */
export const commonIdentity = (
  { id, advertising }: BlePeripheral,
  { name = '', serialNumber }: { name?: string; serialNumber?: string },
) => ({
  Name: name.replaceAll('"', '') || (advertising.localName ?? ''),
  MacAddress: id,
  SerialNumber: cutAtNul(serialNumber),
  IsConnected: true,
  // The tester may have reported its charge already, which is newer than what it tells on the air.
  BatteryPercentage:
    CurrentDeviceInfo.BatteryPercentage ||
    (getAdvertisedBatteryPercentage(normalizeManufacturerBytes(advertising)) ?? 0),
})

/** Writes down who was connected. */
export function logTester(
  fields: readonly (keyof DeviceInfoModel)[],
  tester: DeviceInfoModel = CurrentDeviceInfo,
): void {
  logInfo(`[MacAddress : ${tester.MacAddress}] Device got Connected!`)
  for (const field of fields) {
    const value = tester[field]
    logInfo(`[${field} : ${typeof value === 'object' ? toJson(value) : value}]`)
  }
}
