/*
 * Makes key files and reads them back, so that sealing and opening are held to one format. `make`
 * orders a key that opens as it is, and a test then changes something: the address, the clock, the
 * code, the file's name or its text. What comes back is either a grant or the word of a refusal.
 * The clock is frozen for each test, since a key's end is compared with the current time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { buildSettings } from '../../core/buildSettings'
import {
  decryptRefreshToken,
  decryptUsingIV,
  encryptRefreshToken,
  encryptUsingIV,
  encryptWithPassphrase,
} from '../../core/ciphers'
import { CloudStorageType, Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import type { UserInfo } from '../../core/records'
import { type KeyOrder, makeKeyFile, readKeyFile, scrambleString } from './keyFile'

/**
 * Months count from 0, so 11 is December. At 10:00 UTC it is the 24th from UTC-10 to UTC+13, which
 * matters because the file's name takes its day from local time and `issuedAt` from UTC.
 */
const now = Date.UTC(2026, 11, 24, 10)
const { GOOGLE_DRIVE, ONE_DRIVE } = CloudStorageType

const google: UserInfo = {
  isLocal: false,
  cloudStorageType: GOOGLE_DRIVE,
  sharedfodlerurl: 'folder-1',
  organizationName: 'Fiber & Söhne',
  serviceAccountEmail: 'robot@example.com',
  serviceAccountPrivateKey: 'U2FsdGVkX1enciphered',
}
/**
 * The token is enciphered here already, as makeKeyFile hands it on unchanged; whoever reads the
 * key has to decipher it.
 */
const oneDrive: UserInfo = {
  isLocal: false,
  cloudStorageType: ONE_DRIVE,
  sharedfodlerurl: 'folder-2',
  organizationName: 'Fiber Ltd',
  driveId: 'drive-2',
  oneDriveRefreshToken: encryptRefreshToken('refresh'),
}
const viewer = { email: 'Ann@example.com', role: Role.VIEWER }
const owner = { email: 'bob@example.com', role: Role.SUPER_USER }

/**
 * The default end is one millisecond ahead of the frozen clock: the key opens at `now` and is over
 * at `now + 1`.
 */
function make(order: Partial<KeyOrder> = {}) {
  const made = makeKeyFile({ sharer: google, recipient: viewer, ExpiryTime: now + 1, ...order })
  return { ...made, type: 'application/json' }
}
/**
 * Takes off the two outer layers, which need no passphrase. What is left is the text enciphered
 * for the member, with the mark behind it if the key is an owner's.
 */
const layer3 = ({ text }: { text: string }) => atob(decryptUsingIV(JSON.parse(text).data))

beforeEach(() => {
  vi.useFakeTimers({ now })
})
afterEach(() => {
  vi.useRealTimers()
})

test('a key opens for its member, whatever the case of the address, and names the way in', () => {
  const user = CurrentUser
  const key = make()
  expect(layer3(key)).not.toContain('$&')
  // toEqual passes over properties that are undefined, so the `driveId` that readDrive leaves
  // undefined for this drive needs no line here.
  expect(readKeyFile(key, 'ann@Example.com')).toEqual({
    sharedfodlerurl: 'folder-1',
    role: 'VIEWER',
    keyExpiryTime: now + 1,
    organizationName: 'Fiber & Söhne',
    serviceAccountEmail: 'robot@example.com',
    serviceAccountPrivateKey: 'U2FsdGVkX1enciphered',
    cloudStorageType: GOOGLE_DRIVE,
    sharedURLToken: '',
    oneDriveRefreshToken: '',
  })
  const grant = readKeyFile(make({ sharer: oneDrive }), 'ann@example.com')
  expect(grant).toMatchObject({ cloudStorageType: ONE_DRIVE, driveId: 'drive-2' })
  expect(grant).toMatchObject({ sharedfodlerurl: 'folder-2', organizationName: 'Fiber Ltd' })
  expect(decryptRefreshToken((grant as UserInfo).oneDriveRefreshToken)).toBe('refresh')
  expect(CurrentUser).toBe(user)
})

test('the file says nothing but what it is', () => {
  const key = make()
  const { data, context, ...rest } = JSON.parse(key.text)
  // Compares arrays, so the order of the fields counts as well as their names.
  expect(Object.keys(JSON.parse(key.text))).toEqual([
    'version',
    'issuedAt',
    'data',
    'context',
    'metadata',
  ])
  expect(rest).toMatchObject({ version: '1', issuedAt: '2026-12-24' })
  expect(rest.metadata).toMatchObject({ source: 'Marvex', platform: 'Android' })
  expect(context).toMatch(/^[A-Za-z0-9]{30}$/)
  expect(JSON.parse(make().text).context).not.toBe(context)
  expect(key.name).toMatch(/^OrganizationKey_20261224_\d{6}\.json$/)
})

test('a key opens for nobody else, and not after its end', () => {
  const key = make()
  expect(readKeyFile(key, 'bob@example.com')).toBe('unreadable')
  // The end itself is already too late, because readKey asks for an end greater than the current
  // time.
  vi.setSystemTime(now + 1)
  expect(readKeyFile(key, 'ann@example.com')).toBe('unreadable')
})

// makeKeyFile seals such a folder without complaint; it is readKey that refuses an id with a
// slash, backslash, question mark or hash.
test('a key leads to a folder, and to no other address of its drive', () => {
  const sharer = { ...google, sharedfodlerurl: 'a/../../b' }
  expect(readKeyFile(make({ sharer }), 'ann@example.com')).toBe('unreadable')
})

test('a key with anything but texts in it is refused', () => {
  const sharer = { ...google, organizationName: { name: 'Fiber' } as unknown as string }
  expect(readKeyFile(make({ sharer }), 'ann@example.com')).toBe('unreadable')
})

test("an owner's key asks for its six digits", () => {
  const key = make({ recipient: owner, code: '604172' })
  // The mark stands outside the passphrase's layer, so readKeyFile can ask for the code before it
  // tries to decipher anything.
  expect(layer3(key)).toMatch(/\$&PASSWORDTYPE1$/)
  expect(readKeyFile(key, owner.email)).toBe('needsCode')
  expect(readKeyFile(key, owner.email, '604173')).toBe('unreadable')
  expect(readKeyFile(key, owner.email, '604172')).toMatchObject({ role: 'SUPER_USER' })
})

// The third name has no dot and no type, so its content decides: `data` is a text. The fourth has
// the same content, but its ending rules it out.
test.each([
  ['named as JSON', 'key.JSON', '', 'read'],
  ['with the type of JSON', 'key', 'text/json', 'read'],
  ['of older versions, of which nothing is known', 'OrganizationKey_20240101_120000', '', 'read'],
  ['with another ending', 'key.txt', 'text/plain', 'notAKey'],
])('a file %s is looked at or not', (_, name, type, expected) => {
  const answer = readKeyFile({ ...make(), name, type }, 'ann@example.com')
  expect(typeof answer === 'string' ? answer : 'read').toBe(expected)
})

test.each([
  ['no JSON', 'key.json', 'hello', 'unreadable'],
  ['no payload', 'key.json', '{"data":1}', 'unreadable'],
  ['another payload', 'key.json', '{"data":"0123456789abcdef"}', 'unreadable'],
  ['an old form', 'OrganizationKey_20200101', 'U2FsdGVkX1', 'notAKey'],
])('a file with %s is refused', (_, name, text, refusal) => {
  expect(readKeyFile({ name, type: '', text }, 'ann@example.com')).toBe(refusal)
})

test('keys of older versions have their folder in the clear, and may say nothing of the drive', () => {
  const key = { Id: 'folder-3', ExpiryTime: now + 1, userRole: 'MANAGER', ExtraInformation: 'none' }
  const passphrase = scrambleString('ann@example.com', buildSettings.sharedFolderKey)
  const data = encryptUsingIV(btoa(encryptWithPassphrase(JSON.stringify(key), passphrase)))
  const file = { name: 'key.json', type: '', text: JSON.stringify({ data }) }
  const grant = readKeyFile(file, 'ann@example.com')
  expect(grant).toMatchObject({ sharedfodlerurl: 'folder-3', role: 'MANAGER' })
  // The property has to be absent, not undefined: loadKey spreads the grant over the current user,
  // whose own drive then stays.
  expect(grant).not.toHaveProperty('cloudStorageType')
  // Each character moves up by two: "ab" and "c" join to "abc", codes 97 to 99, which become 99 to
  // 101, "cde".
  expect([scrambleString('ab', 'c'), scrambleString('', '')]).toEqual(['cde', ''])
})
