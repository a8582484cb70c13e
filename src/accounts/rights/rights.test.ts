/*
 * Checks how rights are changed, judged and listed, using the real repositories on a platform kept
 * in memory. Before each test the platform is made anew, a manager is signed in and five users are
 * written, so the tests do not depend on their order. What would go to the cloud is read from the
 * queue logs, and one test syncs with a fake cloud to get lost settings back.
 */
import { beforeEach, expect, test } from 'vitest'
import { CloudStorageType, Role } from '../../core/constants'
import { CurrentUser, setCurrentUser } from '../../core/current'
import type { UserInfo } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { readAll } from '../../platform/standIns/watchedFiles'
import { ProjectRepo } from '../../repositories/projectRepo'
import { ProjectRoleRepo } from '../../repositories/projectRoles'
import { readProjectSettings } from '../../repositories/projectSettings'
import { TriggerManager } from '../../repositories/syncState'
import { writeUsers } from '../../storage/usersFile'
import { FakeCloud } from '../../sync/drives/standIns/fakeCloud'
import { syncNow } from '../../sync/syncService'
import {
  changeCreator,
  changeEach,
  giveRole,
  isMadeByAnother,
  isRestricted,
  takeRole,
} from './projectRights'
import { createMembersOf, createProjectsOf, hasProjectsToGive } from './rightsLists'

const { OPERATOR, VIEWER, MANAGER, SUPER_USER } = Role
/**
 * The usual user is a manager, because isRestricted answers false for SUPER_USER whatever the
 * project.
 */
const mia: UserInfo = {
  isLocal: false,
  role: MANAGER,
  Email: 'mia@org',
  cloudStorageType: CloudStorageType.GOOGLE_DRIVE,
  sharedfodlerurl: 'folder',
}

let phone: MemoryPlatform

beforeEach(async () => {
  phone = useMemoryPlatform()
  TriggerManager.syncEnabled = false
  setCurrentUser(mia)
  await ProjectRoleRepo.clear()
  // The users are deliberately usable as a check on sorting: their order here is not the one
  // expected from the member list in the last test.
  const user = (name: string, role: Role) => ({ name, email: `${name}@org`, role })
  await writeUsers([
    user('owner', SUPER_USER),
    user('zoe', VIEWER),
    user('mia', MANAGER),
    user('ann', VIEWER),
    user('bob', VIEWER),
  ])
})

/**
 * Reduces each queue log to one line of type, action, user action and path, so that a test can
 * compare the whole queue with plain strings.
 */
const readQueue = async (): Promise<string[]> => {
  const entries = Object.values(await readAll(phone.files, 'Marvex/QueueLogs'))
  return entries.map(text => {
    const { Type, Action, UserAction, Path } = JSON.parse(text).Data
    return [Type, Action, UserAction, Path].join(' ')
  })
}

test('a role is changed in the project and goes to the cloud, with all else as it was', async () => {
  // Created without `isQueued`, the project leaves no entry, and the queue below holds nothing but
  // the changes of rights.
  await ProjectRepo.createProject({ Name: 'Tower' }, { 'ann@org': VIEWER })
  const before = await readProjectSettings('Tower')
  // Two people in one call make one entry, since giveRole puts all emails into a single change.
  await giveRole('Tower', ['bob@org', 'zoe@org'], OPERATOR)
  const change = 'File Modified CREATE_CLOUD_PROJECT Projects/Tower/projectsettings.json'
  expect(await readQueue()).toEqual([change])
  await takeRole('Tower', 'ann@org')
  // Nobody has this email in the project, so the change answers undefined and nothing is queued.
  // That is why four calls leave three entries.
  await takeRole('Tower', 'nobody@org')
  await changeCreator('Tower', 'max@org')
  const Users = { 'bob@org': OPERATOR, 'zoe@org': OPERATOR }
  // Spreading `before` proves that the other settings are untouched: ann is gone, bob and zoe are
  // operators, and the creator is new.
  expect(await readProjectSettings('Tower')).toEqual({ ...before, Users, createdBy: 'max@org' })
  expect(await readQueue()).toEqual([change, change, change])
})

test('what fails is told, and does not keep the others from their rights', async () => {
  for (const Name of ['Tower', 'Harbour']) await ProjectRepo.createProject({ Name })
  const give = (project: string) => giveRole(project, ['ann@org'], OPERATOR)
  // The project that does not exist stands in the middle, so Harbour's new member shows that the
  // loop goes on after a failure.
  const names = ['Tower', 'Gone', 'Harbour']
  // The `$` makes Gone the last name in the message, so Harbour is not reported as failed.
  expect(await changeEach(names, give, name => name)).toMatch(/\n\*\*Gone\*\*$/)
  expect((await readProjectSettings('Harbour')).Users).toEqual({ 'ann@org': OPERATOR })
  // A failed change must not leave a folder behind for a project that was never there.
  expect(await phone.files.exists('Marvex/Projects/Gone')).toBe(false)
})

test('a project that has lost its settings gets them back before anybody joins', async () => {
  const cloud = new FakeCloud()
  phone.http.server = cloud.serve
  setCurrentUser({ ...cloud.member(CloudStorageType.GOOGLE_DRIVE, 'mia@org'), role: MANAGER })
  const members = { 'ann@org': VIEWER }
  // Queued this time, so that syncNow brings the settings to the cloud, from where they can be
  // restored.
  await ProjectRepo.createProject({ Name: 'Tower' }, members, { isQueued: true })
  await syncNow()
  // JSON that breaks off cannot be read, so the settings count as lost. giveRole then has to sync
  // before it changes anything.
  await phone.files.write('Marvex/Projects/Tower/projectsettings.json', '{"Data":')
  await giveRole('Tower', ['bob@org'], OPERATOR)
  const { createdBy, Users } = await readProjectSettings('Tower')
  // The creator and ann's role are back beside bob's new one, so the change was applied to the
  // restored settings and not to empty ones.
  expect({ createdBy, Users }).toEqual({
    createdBy: 'mia@org',
    Users: { ...members, 'bob@org': OPERATOR },
  })
})

test('without a network, a project that has lost its settings gets no members', async () => {
  phone.network.setOnline(false)
  await ProjectRepo.createProject({ Name: 'Tower' }, { 'ann@org': VIEWER })
  // Marks the project as one of the cloud. changeRights insists on settings from there for such
  // projects alone.
  await ProjectRoleRepo.create('Tower', MANAGER)
  await phone.files.write('Marvex/Projects/Tower/projectsettings.json', '{"Data":')
  await ProjectRepo.getAllProjectListwithPermittedUsers()
  // Offline, the sync cannot bring the settings, so the second check, inside the change itself,
  // throws before bob is written.
  await expect(giveRole('Tower', ['bob@org'], OPERATOR)).rejects.toThrow('have yet to come')
  expect((await readProjectSettings('Tower')).Users).toEqual({})
  // Nothing is queued either, so the made-up settings do not travel to the cloud.
  expect(await phone.files.exists('Marvex/QueueLogs')).toBe(false)
})

// Each row has a title, the signed-in user, the creator, and the expected answers of isRestricted
// and isMadeByAnother. The two differ for the owner alone, who may change the project of another
// although he did not make it. "Mia@org" shows that case does not matter in emails. An empty
// creator is nobody and restricts nothing, while "-" is a non-empty text that matches no user and
// so counts as somebody else.
test.each<[string, UserInfo, string, boolean, boolean]>([
  ['a manager in his own project', mia, 'Mia@org', false, false],
  ['a manager in that of another', mia, 'max@org', true, true],
  ['a manager where nobody is named', mia, '', false, false],
  ['a manager where nobody had signed in', mia, '-', true, true],
  ['the owner', { ...mia, role: SUPER_USER }, 'max@org', false, true],
  ['somebody without an organisation', { isLocal: true }, 'max@org', false, false],
])('%s', (_, user, createdBy, cannotChange, cannotGrantInBulk) => {
  setCurrentUser(user)
  expect(isRestricted({ createdBy })).toBe(cannotChange)
  expect(isMadeByAnother({ createdBy })).toBe(cannotGrantInBulk)
})

test('the projects of a member are told from the others', async () => {
  // This project turns up in neither list below: it is left out of the member's projects and of
  // the others.
  await ProjectRepo.createProject({ Name: 'Local Default' })
  await ProjectRepo.createProject({ Name: 'Empty' })
  await ProjectRepo.createProject({ Name: 'Harbour' }, { 'bob@org': VIEWER })
  await ProjectRepo.createProject({ Name: 'Tower' }, { 'bob@org': VIEWER, 'ann@org': OPERATOR })
  // Answers the names of the member's projects, the names of the others, and whether it is
  // read-only. `member` is read after the load, which fills it.
  const look = async (email: string) => {
    const { list, member } = createProjectsOf(email, () => {})
    await list.load()
    const { isReadOnly, others } = member.read()
    const names = (rows: readonly { Project: string }[]) => rows.map(({ Project }) => Project)
    return [names(list.shown()), names(others), isReadOnly]
  }
  expect(await look('ann@org')).toEqual([['Tower'], ['Empty', 'Harbour'], false])
  const all = ['Empty', 'Harbour', 'Tower']
  // Neither mia nor the owner is named in the members of a project, yet both have all of them, and
  // `others` holds the same projects again.
  expect(await look('mia@org')).toEqual([all, all, true])
  expect(await look('owner@org')).toEqual([all, all, true])
})

test('a manager has projects to give once he has made one', async () => {
  await ProjectRepo.createProject({ Name: 'Local Default' })
  // With another creator Harbour is not mia's to give, and the default project does not count, so
  // the first answer is false.
  await ProjectRepo.createProject({ Name: 'Harbour' }, {}, { createdBy: 'max@org' })
  expect(await hasProjectsToGive()).toBe(false)
  await ProjectRepo.createProject({ Name: 'Tower' })
  expect(await hasProjectsToGive()).toBe(true)
})

test('a project lists its members first, and those who need no leave last', async () => {
  await ProjectRepo.createProject({ Name: 'Tower' }, { 'zoe@org': VIEWER, 'bob@org': OPERATOR })
  const { list, project } = createMembersOf('Tower', () => {})
  await list.load()
  // bob comes before zoe although the project names zoe first. mia and the owner have no role of
  // their own in it and follow at the end.
  const rows = list.shown().map(({ name, roleInProject }) => [name, roleInProject])
  expect(rows).toEqual([
    ['bob', OPERATOR],
    ['zoe', VIEWER],
    ['mia', undefined],
    ['owner', undefined],
  ])
  // No creator was given, so it is the user who is signed in.
  expect(project.read()?.createdBy).toBe(CurrentUser.Email)
  // ann has no role in Tower and is no manager, which leaves her as the one who can still be
  // added.
  expect(project.read()?.others.map(({ name }) => name)).toEqual(['ann'])
  // Ticking all passes over mia and the owner, so they cannot end up in a removal.
  list.toggleAll()
  expect(list.state.read().selected).toEqual(['bob@org', 'zoe@org'])
})
