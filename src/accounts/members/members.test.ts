import { beforeEach, expect, test } from 'vitest'
import { CloudStorageType, QueueActionType, Role } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import type { CloudUserEntry } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { readAll } from '../../platform/standIns/watchedFiles'
import { ProjectRepo } from '../../repositories/projectRepo'
import { readProjectSettings } from '../../repositories/projectSettings'
import { TriggerManager } from '../../repositories/syncState'
import { readUsers } from '../../storage/usersFile'
import { FakeCloud } from '../../sync/drives/standIns/fakeCloud'
import { replaceUsers } from '../../sync/organisation/users'
import { addMember, changeMember, deleteMembers } from './memberChanges'
import {
  areMembersSelected,
  canChange,
  createMemberList,
  isLocked,
  toggleMembers,
} from './memberList'

const { OPERATOR, VIEWER, MANAGER, SUPER_USER } = Role
const entry = (name: string, role: Role): CloudUserEntry => ({ name, email: `${name}@org`, role })
const owner = entry('owner', SUPER_USER)
const mia = entry('mia', MANAGER)
const ann = entry('ann', VIEWER)

let phone: MemoryPlatform

const signIn = (user: CloudUserEntry): void =>
  setCurrentUser({
    ...new FakeCloud().member(CloudStorageType.GOOGLE_DRIVE, user.email),
    role: user.role,
    isSuperUser: user.role === SUPER_USER,
    organizationName: 'Fiber',
  })

beforeEach(async () => {
  phone = useMemoryPlatform()
  TriggerManager.syncEnabled = false
  signIn(owner)
  await replaceUsers([mia, owner, ann], QueueActionType.CREATED)
})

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
