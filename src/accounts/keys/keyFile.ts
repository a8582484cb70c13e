// The file with which a member's phone gets into the organisation's folder. Anybody who has it and knows the
// member's address is that member: nothing of it may reach a log.
import { buildSettings } from '../../core/buildSettings'
import {
  decryptRefreshToken,
  decryptUsingIV,
  decryptWithPassphrase,
  encryptRefreshToken,
  encryptUsingIV,
  encryptWithPassphrase,
} from '../../core/ciphers'
import { AppVersion, CloudStorageType, Role, SECURITY_TYPE } from '../../core/constants'
import { Name } from '../../core/names'
import type { CloudUserEntry, UserInfo } from '../../core/records'
import { isValidJSONFile } from '../../storage/fileNames'
import { Extension, FileType, Path } from '../../storage/paths'

/** What a key says, in the names that its file has for it. */
interface OrganizationKeyJSONModel {
  /** Of the shared folder; enciphered since version "2". */
  Id: string
  ExpiryTime: number
  organizationName?: string
  serviceAccountEmail?: string
  serviceAccountPrivateKey?: string
  userRole: Role
  /** A JSON text. */
  ExtraInformation: string
  Version?: string
  oneDriveRefreshToken?: string
}

interface DriveInfo {
  driveType?: CloudStorageType
  driveId?: string
  sharedURLToken?: string
  oneDriveRefreshToken?: string
}

export const scrambleString = (first: string, second: string): string =>
  Array.from({ length: first.length + second.length }, (_, index) =>
    String.fromCharCode((first + second).charCodeAt(index) + 2),
  ).join('')

const passphraseOf = (email: string, code = ''): string =>
  scrambleString(email.toLowerCase(), buildSettings.sharedFolderKey + code)

/** Ends what only a code opens. */
const CODE_MARK = FileType.FileNameSeparator + SECURITY_TYPE.PASSWORDTYPEONE

// Making

const characters = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789'

/** Makes two files of one content differ. */
const makeFiller = (): string =>
  Array.from(
    crypto.getRandomValues(new Uint32Array(30)),
    number => characters[number % characters.length],
  ).join('')

const twoDigits = (...numbers: number[]): string =>
  numbers.map(number => String(number).padStart(2, '0')).join('')

function nameKeyFile(time: Date): string {
  const day = time.getFullYear() + twoDigits(time.getMonth() + 1, time.getDate())
  const clock = twoDigits(time.getHours(), time.getMinutes(), time.getSeconds())
  return `${Name.OrganizationKeyFile}_${day}_${clock}${Extension.JSON}`
}

export interface KeyOrder {
  /** Who shares his way into the organisation's folder. */
  sharer: Readonly<UserInfo>
  recipient: Pick<CloudUserEntry, 'email' | 'role'>
  /** When the key ends. */
  ExpiryTime: number
  /** Six digits without which nobody opens the key of an owner. */
  code?: string
}

export function makeKeyFile({ sharer, recipient, ExpiryTime, code }: KeyOrder): {
  name: string
  text: string
} {
  const isOneDrive = sharer.cloudStorageType === CloudStorageType.ONE_DRIVE
  const oneDriveRefreshToken = (isOneDrive && sharer.oneDriveRefreshToken) || ''
  const driveInfo: DriveInfo = {
    driveType: sharer.cloudStorageType,
    driveId: isOneDrive ? sharer.driveId : undefined,
    sharedURLToken: isOneDrive ? '' : sharer.sharedURLToken,
    oneDriveRefreshToken,
  }
  const key: OrganizationKeyJSONModel = {
    Id: encryptRefreshToken(sharer.sharedfodlerurl),
    ExpiryTime,
    organizationName: sharer.organizationName,
    serviceAccountEmail: sharer.serviceAccountEmail || undefined,
    serviceAccountPrivateKey: sharer.serviceAccountPrivateKey || undefined,
    userRole: recipient.role || Role.VIEWER,
    ExtraInformation: JSON.stringify({ driveInfo, extraInformation: makeFiller() }),
    Version: '2',
    oneDriveRefreshToken,
  }
  const isOwner = recipient.role === Role.SUPER_USER
  const passphrase = passphraseOf(recipient.email, isOwner ? code : '')
  const sealed = encryptWithPassphrase(JSON.stringify(key), passphrase) + (isOwner ? CODE_MARK : '')
  const now = new Date()
  const file = {
    version: '1',
    issuedAt: now.toISOString().slice(0, 10),
    data: encryptUsingIV(btoa(sealed)),
    context: makeFiller(),
    metadata: {
      source: Path.BrandFolderName,
      platform: 'Android',
      appVersion: AppVersion.VERSION,
    },
  }
  return { name: nameKeyFile(now), text: JSON.stringify(file) }
}

// Reading

/** What a user's record holds once the key is his. */
export type KeyGrant = Pick<
  UserInfo,
  | 'sharedfodlerurl'
  | 'role'
  | 'keyExpiryTime'
  | 'organizationName'
  | 'serviceAccountEmail'
  | 'serviceAccountPrivateKey'
  | 'oneDriveRefreshToken'
  | 'cloudStorageType'
  | 'driveId'
  | 'sharedURLToken'
>

/**
 * - `notAKey`: another file, or a key of the time before the present form.
 * - `unreadable`: damaged, made for somebody else, or past its end.
 * - `needsCode`: an owner's key, which opens with his six digits alone.
 */
export type KeyRefusal = 'notAKey' | 'unreadable' | 'needsCode'

const parseRecord = (text: string): Record<string, unknown> | undefined => {
  try {
    const value = JSON.parse(text)
    return typeof value === 'object' && value !== null ? value : undefined
  } catch {
    return undefined
  }
}

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '')

/** What a key says of the drive; nothing where it says nothing that can be read. */
function readDrive({
  ExtraInformation,
  oneDriveRefreshToken,
}: OrganizationKeyJSONModel): Partial<KeyGrant> {
  const extra = parseRecord(textOf(ExtraInformation))
  if (!extra) return {}
  const { driveType, driveId, ...tokens } = (extra.driveInfo ?? {}) as DriveInfo
  const isOneDrive = driveType === CloudStorageType.ONE_DRIVE
  return {
    ...(driveType && { cloudStorageType: driveType }),
    driveId: isOneDrive ? driveId : undefined,
    sharedURLToken: tokens.sharedURLToken ?? '',
    oneDriveRefreshToken: tokens.oneDriveRefreshToken || oneDriveRefreshToken || '',
  }
}

function readKey(key: OrganizationKeyJSONModel): KeyGrant | KeyRefusal {
  const sharedfodlerurl = key.Version === '2' ? decryptRefreshToken(key.Id) : key.Id
  const drive = readDrive(key)
  const isOpen = sharedfodlerurl && key.ExpiryTime > Date.now()
  // Both become parts of addresses.
  if (!isOpen || /[/\\?#]/.test(`${sharedfodlerurl}${drive.driveId}`)) return 'unreadable'
  const texts = {
    sharedfodlerurl,
    role: key.userRole,
    organizationName: key.organizationName,
    serviceAccountEmail: key.serviceAccountEmail,
    serviceAccountPrivateKey: key.serviceAccountPrivateKey,
    oneDriveRefreshToken: key.oneDriveRefreshToken,
    ...drive,
  }
  // The user's record keeps them: anything else there could stop the app at each start.
  const areTexts = Object.values(texts).every(value => typeof (value ?? '') === 'string')
  return areTexts ? { ...texts, keyExpiryTime: key.ExpiryTime } : 'unreadable'
}

interface PickedFile {
  name: string
  type: string
  text: string
}

/** Older keys have no ending, so that a phone may not know what they are: their content tells. */
const isKey = (file: PickedFile, data: unknown): boolean =>
  isValidJSONFile(file) || (!file.name.includes('.') && typeof data === 'string')

/** Opens a key that was made for this address. */
export function readKeyFile(file: PickedFile, email: string, code = ''): KeyGrant | KeyRefusal {
  const data = parseRecord(file.text)?.data
  if (!isKey(file, data)) return 'notAKey'
  try {
    const sealed = atob(decryptUsingIV(textOf(data)))
    const [enciphered = '', mark] = sealed.split(FileType.FileNameSeparator)
    const isOwners = mark === SECURITY_TYPE.PASSWORDTYPEONE
    if (isOwners && !code) return 'needsCode'
    const passphrase = passphraseOf(email, isOwners ? code : '')
    return readKey(JSON.parse(decryptWithPassphrase(enciphered, passphrase)))
  } catch {
    // Each layer refuses what it cannot open, in its own words.
    return 'unreadable'
  }
}
