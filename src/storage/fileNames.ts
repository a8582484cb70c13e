import { isCloudUser } from '../core/cloudUser'
import { CloudStorageType } from '../core/constants'
import { CurrentUser } from '../core/current'
import { Name } from '../core/names'
import { LONGEST_NAME } from '../platform/paths'
import { checksumOf } from './envelopes'

const forbidden = /[%\\/:*?"<>|#]/
const everyForbidden = new RegExp(forbidden, 'g')

/**
 * Makes a name safe for every file system. What a "_" is followed by tells it from an escaped
 * character, so `restoreSanitizedFileName` gives back the very same name.
 */
export const sanitizeFileName = (name: string): string =>
  name
    .replaceAll('_', '_U')
    .replace(everyForbidden, character => `_${character.charCodeAt(0).toString(16).toUpperCase()}`)

export const restoreSanitizedFileName = (storedName: string): string =>
  storedName
    .replace(/_([0-9A-F]{2})/g, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)))
    .replaceAll('_U', '_')

/** For a name that is only read: its characters don't come back. */
export const toFileName = (text: string): string =>
  text.replace(/\p{C}/gu, '').replace(/\s/g, ' ').replace(everyForbidden, '_')

/** A result also has its verdict, length and time beside the label. */
const MOST_BYTES = 150

const byteCount = (text: string): number => new TextEncoder().encode(text).length

export const isTooLong = (name: string): boolean => byteCount(sanitizeFileName(name)) > MOST_BYTES

/**
 * What is too long loses letters before its ending. Letters and digits in their place tell it from all
 * others that begin like it.
 */
export function shortenName(text: string, ending = '', mostBytes = LONGEST_NAME): string {
  if (byteCount(text + ending) <= mostBytes) return text + ending
  const mark = `_${checksumOf(text).slice(0, 6)}${ending}`
  const room = new Uint8Array(Math.max(0, mostBytes - byteCount(mark)))
  const { read } = new TextEncoder().encodeInto(text, room)
  return text.slice(0, read) + mark
}

export const isValidProjectOrJobName = (name: string): boolean =>
  name.trim() !== '' && !name.trim().startsWith('.') && !forbidden.test(name) && !isTooLong(name)

/** They begin the names of what was deleted. */
const reserved = [Name.DeletePrefix, Name.LocalPDeleted].map(mark => mark.toLowerCase())

/** What may be the name of a room, but not that of a folder in OneDrive. */
const refusedByOneDrive = /^~|\.$|^(?:AUX|CON|PRN|NUL|COM\d|LPT\d)$/i

const isRefusedByDrive = (name: string): boolean =>
  isCloudUser() &&
  CurrentUser.cloudStorageType === CloudStorageType.ONE_DRIVE &&
  refusedByOneDrive.test(name.trim())

export type NameFault = 'invalid' | 'taken'

/** Why a project or a job cannot be called so, beside those that have their names. */
export function findFaultOfName(name: string, others: readonly string[]): NameFault | undefined {
  const lower = name.toLowerCase()
  const isReserved = reserved.some(mark => lower.includes(mark))
  if (isReserved || isRefusedByDrive(name) || !isValidProjectOrJobName(name)) return 'invalid'
  return others.includes(name) ? 'taken' : undefined
}

/** What tells a name from those that are taken: nothing, " (2)", " (3)" and so on. */
export async function findFreeEnding(
  isTaken: (ending: string) => Promise<boolean>,
): Promise<string> {
  let ending = ''
  for (let number = 2; await isTaken(ending); number++) ending = ` (${number})`
  return ending
}

/** Pickers name the type of a JSON file differently, or not at all. */
export const isValidJSONFile = (file: { type?: string | null; name?: string | null }): boolean =>
  ['application/json', 'text/json'].includes(file.type?.toLowerCase() ?? '') ||
  (file.name?.toLowerCase().endsWith('.json') ?? false)

export const getFileName = (path: string): string => path.slice(path.lastIndexOf('/') + 1)
