import { expect, test } from 'vitest'
import { CloudStorageType, QueueActionType, Role } from '../core/constants'
import { setCurrentUser } from '../core/current'
import type { CloudUserEntry } from '../core/records'
import { setPlatform } from '../platform/platform'
import { createMemoryPlatform } from '../platform/standIns/memory'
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
