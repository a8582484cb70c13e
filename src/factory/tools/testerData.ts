// What the app knows of the connected tester and its reference, as it stands in the records.
import { FiberDeviceType } from '../../core/constants'
import type { DeviceInfoModel, SetRefDetail } from '../../core/records'
import { normalizeMacAddress } from '../../measurement/mpoReference'

export type Data = Readonly<Record<string, unknown>>

export const isRecord = (value: unknown): value is Data =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const isFilled = (value: unknown): boolean =>
  value !== undefined &&
  value !== null &&
  value !== '' &&
  (typeof value !== 'object' || Object.keys(value).length > 0)

export const isMpoTester = ({ MPOTesterON, FiberDeviceType: type }: DeviceInfoModel): boolean =>
  MPOTesterON === true || type === FiberDeviceType.MPO

/** That of an MPO tester has a row for each fiber, for which there is another screen. */
export function toDeviceData(tester: DeviceInfoModel): Data {
  if (!isMpoTester(tester)) return { ...tester }
  return Object.fromEntries(Object.entries(tester).filter(([name]) => !/calibration/i.test(name)))
}

/** The references that an MPO tester took, fiber by fiber. */
export const isMPOSetRefEntry = (value: unknown): value is unknown[] =>
  Array.isArray(value) &&
  value.some(
    entry => isRecord(entry) && (isFilled(entry.NearMeasurement) || isFilled(entry.FarMeasurement)),
  )

const fiberFields = ['Delay', 'NearMeasurement', 'FarMeasurement', 'TimeStamp'] as const

/** `deviceId` is the address under which the tester was connected. */
export function toReferenceData(
  tester: DeviceInfoModel,
  reference: SetRefDetail,
  deviceId: string,
): Data {
  const entries = Object.entries(reference)
  if (!isMpoTester(tester)) {
    const known = Object.fromEntries(entries)
    return Object.fromEntries(
      fiberFields.flatMap(name => (isFilled(known[name]) ? [[name, known[name]]] : [])),
    )
  }
  const ids = [tester.MacAddress, tester.Unique_Device_MAC, deviceId]
    .map(normalizeMacAddress)
    .filter(Boolean)
  const own = entries.find(
    ([name, value]) => ids.includes(normalizeMacAddress(name)) && isMPOSetRefEntry(value),
  )
  return Object.fromEntries(own ? [own] : [])
}

/** "Dark Volt 2" from "Dark_Volt_2", and "Mac Address" from "MacAddress". */
export function toLabel(name: string): string {
  const words = name
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .replace(/[_-]+/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
  return words.charAt(0).toUpperCase() + words.slice(1)
}

export function formatValue(value: unknown): string {
  if (value === undefined || value === null || value === '') return '--'
  return typeof value === 'boolean' ? (value ? 'Yes' : 'No') : String(value)
}

/** As `formatValue`, but for what was measured: there is no number that is none. */
export const formatMeasured = (value: unknown): string =>
  typeof value === 'number' && !Number.isFinite(value) ? '--' : formatValue(value)

/** "2025-03-14 09:26:53 UTC" */
export function formatDateTime(value: unknown): string {
  if (!value) return '--'
  const date = new Date(value as string | number)
  if (Number.isNaN(date.getTime())) return String(value)
  return `${date.toISOString().slice(0, 19).replace('T', ' ')} UTC`
}
