import { expect, test } from 'vitest'
import { CloudStorageType, QueueActionType, Role } from '../core/constants'
import { CurrentUser, setCurrentUser } from '../core/current'
import type { CloudUserEntry } from '../core/records'
import { setPlatform } from '../platform/platform'
import { createMemoryPlatform } from '../platform/standIns/memory'
import { ProjectRoleRepo } from '../repositories/projectRoles'
import { readUsers } from '../storage/usersFile'
import { FakeCloud } from './drives/standIns/fakeCloud'
import { changeUsers, replaceUsers } from './organisation/users'
import { syncNow } from './syncService'

const user = (name: string): CloudUserEntry => ({
  name,
  email: `${name}@org`,
  role: Role.VIEWER,
})

const add = (name: string) => changeUsers(users => [...users, user(name)], QueueActionType.CREATED)

test('whenever somebody is added during a sync, he stays and comes to the others', async () => {
  let isOver = false
  for (let moment = 0; !isOver; moment++) {
    const phone = createMemoryPlatform()
    setPlatform(phone)
    await phone.files.makeFolder('Marvex/Projects')
    const cloud = new FakeCloud()
    phone.http.server = cloud.serve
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

test.each([
  ['becomes a manager', Role.VIEWER, Role.MANAGER, Role.MANAGER],
  ['is no manager any more', Role.MANAGER, Role.VIEWER, false],
  ['owns the drive, but came with the key of a member', Role.VIEWER, Role.SUPER_USER, false],
])('a member who %s', async (_, before, listed, inProject) => {
  const phone = createMemoryPlatform()
  setPlatform(phone)
  await phone.files.makeFolder('Marvex/Projects')
  const cloud = new FakeCloud()
  const { folder, owner, tree } = cloud
  phone.http.server = cloud.serve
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
