import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CloudStorageType, QueueActionType, Role } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import type { CloudUserEntry, UserInfo } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { readAll } from '../../platform/standIns/watchedFiles'
import { ProjectRepo } from '../../repositories/projectRepo'
import { readProjectSettings } from '../../repositories/projectSettings'
import { TriggerManager } from '../../repositories/syncState'
import { readUsers } from '../../storage/usersFile'
import { FakeCloud } from '../../sync/drives/standIns/fakeCloud'
import { readKeyFile } from '../../sync/organisation/keyFile'
import { replaceUsers } from '../../sync/organisation/users'
import { findKeyEnds } from './KeyDialog'
import { addMember, changeMember, deleteMembers } from './memberChanges'
import {
  areMembersSelected,
  canChange,
  createMemberList,
  isLocked,
  toggleMembers,
} from './memberList'
import { findKeyObstacle, shareKey } from './shareKey'

const { OPERATOR, VIEWER, MANAGER, SUPER_USER } = Role
const entry = (name: string, role: Role): CloudUserEntry => ({ name, email: `${name}@org`, role })
const owner = entry('owner', SUPER_USER)
const mia = entry('mia', MANAGER)
const ann = entry('ann', VIEWER)

let phone: MemoryPlatform

const signIn = (user: CloudUserEntry, more: UserInfo = {}): void =>
  setCurrentUser({
    ...new FakeCloud().member(CloudStorageType.GOOGLE_DRIVE, user.email),
    role: user.role,
    isSuperUser: user.role === SUPER_USER,
    organizationName: 'Fiber',
    ...more,
  })

beforeEach(async () => {
  phone = useMemoryPlatform()
  TriggerManager.syncEnabled = false
  signIn(owner)
  await replaceUsers([mia, owner, ann], QueueActionType.CREATED)
})
afterEach(() => vi.useRealTimers())

const names = async () => (await readUsers()).map(({ name }) => name)

test('the list of users changes with its way to the cloud, or not at all', async () => {
  await addMember(entry('bob', VIEWER))
  await expect(addMember(ann)).rejects.toThrow()
  await expect(changeMember('bob@org', ann)).rejects.toThrow()
  await deleteMembers(['ann@org'])
  expect(await names()).toEqual(['mia', 'owner', 'bob'])
  const queue = Object.values(await readAll(phone.files, 'Marvex/QueueLogs'))
  expect(queue.map(text => JSON.parse(text).Data.Path)).toEqual(Array(3).fill('Users.json'))

  // It has not come down yet, and would take the place of the common one.
  await phone.files.write('Marvex/Users.json', '')
  await phone.files.remove('Marvex/Users.json.bak')
  await expect(addMember(ann)).rejects.toThrow('no owner')
})

test('who becomes a manager needs no role in a project any more, once he is one', async () => {
  await ProjectRepo.createProject({ Name: 'Tower' }, { 'ann@org': OPERATOR, 'bob@org': VIEWER })
  const { apply } = phone.files
  phone.files.apply = () => Promise.reject(new Error('full'))
  await expect(changeMember('ann@org', { ...ann, role: MANAGER })).rejects.toThrow('full')
  phone.files.apply = apply
  expect((await readProjectSettings('Tower')).Users).toHaveProperty(['ann@org'], OPERATOR)
  await changeMember('ann@org', { ...ann, role: MANAGER })
  expect((await readProjectSettings('Tower')).Users).toEqual({ 'bob@org': VIEWER })
})

test('managers leave the owner and themselves alone', async () => {
  const list = createMemberList(() => {})
  await list.load()
  expect(list.shown()).toEqual([ann, mia, owner])
  const look = () => [list.shown().filter(isLocked), list.shown().filter(canChange)]
  expect(look()).toEqual([[], [ann, mia]])
  signIn(mia)
  expect(look()).toEqual([[mia, owner], [ann]])
  toggleMembers(list)
  expect(list.selection()).toEqual([ann])
  expect(areMembersSelected(list)).toBe(true)
  toggleMembers(list)
  expect(list.selection()).toEqual([])
})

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
    text = await phone.files.readText(path)
    return 'shared'
  })
  await shareKey(ann, end, '')
  const key = { name: 'a.json', type: 'application/json', text }
  expect(readKeyFile(key, 'ann@org')).toMatchObject({ role: VIEWER, keyExpiryTime: end })
  expect(readKeyFile(key, 'bob@org')).toBe('unreadable')
  expect(await exported()).toEqual([])

  // Another app reads it itself.
  vi.useFakeTimers()
  phone.share.isReadLater = true
  await shareKey(owner, end, '123456')
  expect(await exported()).toHaveLength(1)
  expect(readKeyFile({ ...key, text }, 'owner@org')).toBe('needsCode')
  await vi.advanceTimersByTimeAsync(600_000)
  expect(await exported()).toEqual([])
  vi.spyOn(phone.share, 'shareFile').mockResolvedValue('failed')
  await expect(shareKey(ann, end, '')).rejects.toThrow()
  expect(await exported()).toEqual([])
})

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
  signIn(mia, user)
  if (reason) expect(findKeyObstacle()).toMatch(reason)
  else expect(findKeyObstacle()).toBeUndefined()
})
