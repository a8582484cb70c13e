import { DeviceRole } from '../core/constants'
import { exactFrame, toCharacters, uint8, withoutPoints, withPoints } from './frame'
import { SERVICES_VALUES } from './services'

const zero = '0'.charCodeAt(0)

/** "4146" → "4.1.46"; empty for a value that is cut short. */
export const decodeVersion = (bytes: readonly number[]): string =>
  withPoints(bytes.slice(0, 4).map(code => code - zero))
export const encodeVersion = (version: string): number[] => toCharacters(withoutPoints(version))

const { MPO_DEVICE_ROLE_MAIN_READ, MPO_DEVICE_ROLE_REMOTE_READ } = SERVICES_VALUES

/** Testers give the role as a number or as its digit, with or without a byte before it. */
export function decodeRole(bytes: readonly number[] | undefined): DeviceRole {
  if (!bytes) throw new Error('MPO Device Role read returned empty value.')
  const last = bytes.at(-1)
  if (last === undefined) throw new Error('MPO Device Role read returned no bytes.')
  const role = last >= zero && last <= zero + 9 ? last - zero : last
  if (role === MPO_DEVICE_ROLE_MAIN_READ) return DeviceRole.Main
  return role === MPO_DEVICE_ROLE_REMOTE_READ ? DeviceRole.Remote : DeviceRole.Unknown
}
export const encodeRole = (role: DeviceRole): number[] => [
  ...(role === DeviceRole.Main
    ? SERVICES_VALUES.MPO_DEVICE_ROLE_MAIN
    : SERVICES_VALUES.MPO_DEVICE_ROLE_REMOTE),
]

/** Its code says what went wrong in a test. */
export interface DeviceError {
  error_Code?: number
}
export const deviceErrorFrame = exactFrame<DeviceError>({ error_Code: uint8(2) })

interface TypeCode {
  type?: number
}
export const deviceTypeFrame = exactFrame<TypeCode>({ type: uint8(31) })

/** Two upper-case hexadecimal digits for each byte. */
export const toHex = (bytes: readonly number[]): string =>
  bytes.map(byte => byte.toString(16).toUpperCase().padStart(2, '0')).join('')
export const fromHex = (text: string): number[] =>
  (text.match(/../g) ?? []).map(pair => Number.parseInt(pair, 16))
