import { beforeEach, expect, test } from 'vitest'
import { QueueActionType, Role } from '../../core/constants'
import type { CloudUserEntry } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { readAll, watchFiles } from '../../platform/standIns/watchedFiles'
import { readUsers, writeUsers } from '../../storage/usersFile'
import { changeUsers, findOrganizationName, joinUsers, replaceUsers, withOwner } from './users'

const { SUPER_USER, MANAGER, VIEWER } = Role

const user = (email: string, role: Role = VIEWER, organizationName?: string): CloudUserEntry => ({
  name: email.split('@')[0]!,
  email,
  role,
  ...(organizationName && { organizationName }),
})
const ann = user('ann@example.com', SUPER_USER, 'Annex')
const bob = user('bob@example.com', SUPER_USER, 'Bobbin')
const cid = user('cid@example.com')

let phone: MemoryPlatform
beforeEach(() => {
  phone = useMemoryPlatform()
})

test.each([
  ['the file itself', { OrganizationName: ' Fiber ', Users: [ann] }, undefined, 'Fiber'],
  ['its second name', { OrganizationName: ' ', organizationName: 'Fiber' }, undefined, 'Fiber'],
  [
    'the row of the reader',
    { OrganizationName: 7, Users: [ann, bob] },
    'BOB@example.com',
    'Bobbin',
  ],
  [
    'the first owner',
    { Users: [cid, { ...ann, organizationName: ' ' }, bob] },
    ann.email,
    'Bobbin',
  ],
  ['nobody', { Users: [{ ...cid, organizationName: 'Cidre' }] }, cid.email, ''],
  ['no list', undefined, undefined, ''],
])('the name of an organisation comes from %s', (_, data, email, name) => {
  expect(findOrganizationName(data, email)).toBe(name)
})

test('an owner is put into the list, or recognised there', () => {
  const manager = user('Ann@example.com', MANAGER)
  expect(withOwner([cid, manager], 'ann@EXAMPLE.com', 'Fiber')).toEqual([
    cid,
    { ...manager, role: SUPER_USER, organizationName: 'Fiber' },
  ])
  expect(withOwner([cid], 'Ann@example.com', 'Fiber')).toMatchObject([
    cid,
    { name: 'Owner', email: 'ann@example.com', role: SUPER_USER, organizationName: 'Fiber' },
  ])
})

test('lists are joined by address, and the common one wins', () => {
  const mine = [user('Cid@example.com', MANAGER), user('dora@example.com'), user('')]
  expect(joinUsers(mine, [ann, cid])).toEqual([cid, user('dora@example.com'), ann])
})

test('a change of the list and the word of it to the cloud are one step', async () => {
  await writeUsers([ann])
  const changes: string[] = []
  phone.files = watchFiles(phone.files, ({ isChange, name }) => {
    if (isChange) changes.push(name)
  })
  await changeUsers(users => [...users, cid], QueueActionType.CREATED)
  expect(changes).toEqual(['apply'])
  expect(await readUsers()).toEqual([ann, cid])
  const files = Object.entries(await readAll(phone.files, 'Marvex/QueueLogs'))
  expect(files.map(([, text]) => JSON.parse(text).Data)).toMatchObject([
    { Type: 'File', Action: 'Created', UserAction: 'CREATE_CLOUD_PROJECT', Path: 'Users.json' },
  ])
})

test('a list without an owner is never written: it would sign everybody out', async () => {
  await writeUsers([])
  await expect(changeUsers(users => [...users, cid], QueueActionType.CREATED)).rejects.toThrow()
  expect(await readUsers()).toEqual([])
  // As damaged lists are, which a sign-in replaces.
  await phone.files.write('Marvex/Users.json', '{"Data":{"TotalNumberOfUsers":2,"Users":[]}}')
  await phone.files.remove('Marvex/Users.json.bak').catch(() => {})
  await replaceUsers([ann], QueueActionType.CREATED)
  expect(await readUsers()).toEqual([ann])
})
