import { expect, test } from 'vitest'
import { CloudStorageType, QueueActionType, Role } from '../core/constants'
import { CurrentUser, setCurrentUser } from '../core/current'
import type { CloudUserEntry } from '../core/records'
import { setPlatform } from '../platform/platform'
import { createMemoryPlatform, type MemoryPlatform } from '../platform/standIns/memory'
import { ProjectRoleRepo } from '../repositories/projectRoles'
import { readUsers } from '../storage/usersFile'
import { FakeCloud } from './drives/standIns/fakeCloud'
import type { FakeItem } from './drives/standIns/fakeTree'
import { changeUsers, replaceUsers } from './organisation/users'
import { syncNow } from './syncService'

const user = (name: string): CloudUserEntry => ({
  name,
  email: `${name}@org`,
  role: Role.VIEWER,
})

const add = (name: string) => changeUsers(users => [...users, user(name)], QueueActionType.CREATED)

let phone: MemoryPlatform

/** A new phone, with a cloud of its own. */
async function takePhone(): Promise<FakeCloud> {
  phone = createMemoryPlatform()
  setPlatform(phone)
  await phone.files.makeFolder('Marvex/Projects')
  const cloud = new FakeCloud()
  phone.http.server = cloud.serve
  return cloud
}

test('whenever somebody is added during a sync, he stays and comes to the others', async () => {
  let isOver = false
  for (let moment = 0; !isOver; moment++) {
    const cloud = await takePhone()
    // What a sync knows of a folder is its user's.
    const owner = { ...user('owner'), email: `owner${moment}@org`, role: Role.SUPER_USER }
    const member = cloud.member(CloudStorageType.GOOGLE_DRIVE, owner.email)
    setCurrentUser({ ...member, role: Role.SUPER_USER })
    await replaceUsers([owner], QueueActionType.CREATED)
    await add('ann')

    let requests = 0
    isOver = true
    phone.http.server = async request => {
      if (requests++ === moment) {
        isOver = false
        await add('bob')
      }
      return cloud.serve(request)
    }
    await syncNow()
    if (isOver) return expect(moment).toBeGreaterThan(8)
    await syncNow()
    const names = ['owner', 'ann', 'bob']
    expect(
      (await readUsers()).map(({ name }) => name),
      `at request ${moment}`,
    ).toEqual(names)
    const { Users } = JSON.parse(cloud.texts()['Users.json']!).Data
    expect(Users.map(({ name }: CloudUserEntry) => name)).toEqual(names)
  }
})

test.each<[string, Partial<FakeItem>]>([
  ['deleted', { isBinned: true }],
  ['damaged', { text: '{"Data":' }],
])('a list that somebody has %s in the drive comes back whole', async (_, change) => {
  const cloud = await takePhone()
  const owner = { ...user('owner'), role: Role.SUPER_USER }
  setCurrentUser({ ...cloud.member(CloudStorageType.ONE_DRIVE, owner.email), role: owner.role })
  await replaceUsers([owner, user('ann')], QueueActionType.CREATED)
  await syncNow()
  const names = () => {
    const { Users } = JSON.parse(cloud.texts()['Users.json']!).Data
    return Users.map(({ name }: CloudUserEntry) => name)
  }
  const lose = () => cloud.tree.change(cloud.tree.at(cloud.folder, 'Users.json')!, change)
  lose()
  expect(await syncNow()).toBe('done')
  expect(names()).toEqual(['owner', 'ann'])
  lose()
  await add('bob')
  expect(await syncNow()).toBe('done')
  expect(names()).toEqual(['owner', 'ann', 'bob'])
})

test.each([
  ['becomes a manager', Role.VIEWER, Role.MANAGER, Role.MANAGER],
  ['is no manager any more', Role.MANAGER, Role.VIEWER, false],
  ['owns the drive, but came with the key of a member', Role.VIEWER, Role.SUPER_USER, false],
])('a member who %s', async (_, before, listed, inProject) => {
  const cloud = await takePhone()
  const { folder, owner, tree } = cloud
  const put = (parent: string, name: string, Data: object) =>
    tree.add({ parent, name, owner, text: JSON.stringify({ Version: 1, Data }) })
  const tower = cloud.addFolder(tree.at(folder, 'Projects')!, 'Tower')
  // Managers are in no project's list.
  put(tower.id, 'projectsettings.json', { projectId: 'tower', Users: {} })
  const ann = { ...user('ann'), role: listed }
  put(folder.id, 'Users.json', { TotalNumberOfUsers: 1, Users: [ann] })
  setCurrentUser({ ...cloud.member(CloudStorageType.GOOGLE_DRIVE, ann.email), role: before })
  expect(await syncNow()).toBe('done')
  expect(CurrentUser.role).toBe(inProject || Role.VIEWER)
  expect(await ProjectRoleRepo.getRoleForProject('Tower')).toBe(inProject)
})
