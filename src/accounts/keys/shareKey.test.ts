/*
 * Checks the way a key leaves the phone: which ends are offered, what is handed to the share
 * sheet, how long the exported file stays, and who has nothing to share. `signIn` sets the user
 * whose access is passed on, and the platform in memory stands for the phone. A shared key is
 * proved by reading it again with readKeyFile.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CloudStorageType, Role } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import type { UserInfo } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { readAll } from '../../platform/standIns/watchedFiles'
import { FakeCloud } from '../../sync/drives/standIns/fakeCloud'
import { findKeyEnds } from './KeyDialog'
import { readKeyFile } from './keyFile'
import { findKeyObstacle, shareKey } from './shareKey'

const owner = { name: 'owner', email: 'owner@org', role: Role.SUPER_USER }
const ann = { name: 'ann', email: 'ann@org', role: Role.VIEWER }

let phone: MemoryPlatform

/**
 * A manager with a folder on Google Drive, unless `more` says otherwise; it is spread last and so
 * wins.
 */
const signIn = (more: UserInfo = {}): void =>
  setCurrentUser({
    ...new FakeCloud().member(CloudStorageType.GOOGLE_DRIVE, 'mia@org'),
    role: Role.MANAGER,
    isSuperUser: false,
    organizationName: 'Fiber',
    ...more,
  })

beforeEach(() => {
  phone = useMemoryPlatform()
  signIn()
})
afterEach(() => vi.useRealTimers())

// The times have no zone and count as local. The second row shows that each end follows from the
// one before: 31 January plus a month is "31 February", which rolls over to 3 March, and the later
// ends keep the 3rd. Counted from January, the second would be 1 May.
test.each([
  ['2026-12-24T10:00', ['2027-01-24', '2027-03-24', '2027-06-24', '2027-12-24']],
  ['2027-01-31T10:00', ['2027-03-03', '2027-05-03', '2027-08-03', '2028-02-03']],
])('keys that are made at %s end on the same day of a later month', (now, ends) => {
  const expected = ends.map(day => new Date(`${day}T10:00`).getTime())
  expect(findKeyEnds(new Date(now)).map(({ value }) => value)).toEqual(expected)
})

const exported = async () => Object.values(await readAll(phone.files, 'Marvex/temp'))

test('a shared key opens for its member, and no copy of it stays', async () => {
  const end = Date.now() + 60_000
  let text = ''
  vi.spyOn(phone.share, 'shareFile').mockImplementation(async path => {
    // Reads the file while the share is running, as it is gone once shareKey returns.
    text = await phone.files.readText(path)
    return 'shared'
  })
  await shareKey(ann, end, '')
  const key = { name: 'a.json', type: 'application/json', text }
  expect(readKeyFile(key, 'ann@org')).toMatchObject({ role: Role.VIEWER, keyExpiryTime: end })
  expect(readKeyFile(key, 'bob@org')).toBe('unreadable')
  expect(await exported()).toEqual([])

  // Another app reads it itself.
  vi.useFakeTimers()
  // From here the file has to outlive the share, because the other app opens it afterwards.
  phone.share.isReadLater = true
  await shareKey(owner, end, '123456')
  expect(await exported()).toHaveLength(1)
  // The spy is still in place, so `text` now holds the owner's key.
  expect(readKeyFile({ ...key, text }, 'owner@org')).toBe('needsCode')
  // Ten minutes. The async variant also lets the promises behind the timers run, which the removal
  // of the file needs.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(await exported()).toEqual([])
  vi.spyOn(phone.share, 'shareFile').mockResolvedValue('failed')
  await expect(shareKey(ann, end, '')).rejects.toThrow()
  // A failed share leaves nothing to be read later, so the file goes at once, although
  // `isReadLater` is still set.
  expect(await exported()).toEqual([])
})

// Without a folder the reason depends on who asks: a member needs a key himself, an owner has to
// grant more of his drive. With OneDrive it depends on the system.
test.each<[string, UserInfo, 'android' | 'web', RegExp | undefined]>([
  ['a member of an organisation', {}, 'web', undefined],
  ['a member whose key has ended', { sharedfodlerurl: '' }, 'web', /load the access key/],
  [
    'an owner who has opened only a part of his drive',
    { sharedfodlerurl: '', isSuperUser: true },
    'android',
    /not fully granted/,
  ],
  [
    'OneDrive in a browser',
    { cloudStorageType: CloudStorageType.ONE_DRIVE },
    'web',
    /only in the app on a phone/,
  ],
  ['OneDrive on a phone', { cloudStorageType: CloudStorageType.ONE_DRIVE }, 'android', undefined],
])('%s has a key to share, or hears why not', (_, user, system, reason) => {
  phone.device.system = system
  signIn(user)
  if (reason) expect(findKeyObstacle()).toMatch(reason)
  else expect(findKeyObstacle()).toBeUndefined()
})
