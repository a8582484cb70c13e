import { beforeEach, expect, test } from 'vitest'
import { ActionFileType, Role, UserAction } from '../core/constants'
import { setCurrentUser } from '../core/current'
import { CheckRolePermission, getEffectiveRole } from '../core/roles'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { watchFiles } from '../platform/standIns/watchedFiles'
import { copyTemplateJob } from '../projects/templateJobs'
import { StorageManager } from '../storage/storageManager'
import { ProjectRoleRepo } from './projectRoles'

const { CREATE_CLOUD_PROJECT, EDIT_CLOUD_PROJECT, CREATE_CLOUD_JOB, EDIT_CLOUD_JOB } = UserAction
const { DELETE_CLOUD_JOB, UPLOAD_TEST_RESULT } = UserAction
const { validatePermission } = ProjectRoleRepo

const storage = new StorageManager()
const PROJECT = 'Marvex/Projects/Tower'
let phone: MemoryPlatform

const signIn = (role: Role, Email = 'ann@example.com') =>
  setCurrentUser({ isLocal: false, role, Email, sharedfodlerurl: 'folder' })

async function writeProject(createdBy: string): Promise<void> {
  const settings = { createdBy, projectId: 'tower' }
  await storage.writeFile(settings, ActionFileType.PROJECTSETTING, { ProjectName: 'Tower' })
}

async function writeJob(ProfileName: string, createdBy: string): Promise<void> {
  const path = { ProjectName: 'Tower', ProfileName }
  const job = { ...copyTemplateJob('MMF')!, ProfileName, createdBy }
  await storage.writeFile(job, ActionFileType.JOBSETTING, path)
}

async function writeResult(ID: string, email?: string): Promise<void> {
  const path = { ProjectName: 'Tower', ProfileName: 'Riser' }
  const OperatorDetails = email === undefined ? undefined : { userName: 'Operator', email }
  const ProjectProfileDetail = { ...copyTemplateJob('MMF')!, OperatorDetails }
  await storage.writeFile({ ID, ProjectProfileDetail }, ActionFileType.TESTRESULT, path)
}

beforeEach(async () => {
  phone = useMemoryPlatform()
  await ProjectRoleRepo.clear()
  await ProjectRoleRepo.create('Tower', Role.OPERATOR)
  signIn(Role.VIEWER)
})

test('each role has its actions', () => {
  const counts = Object.entries(CheckRolePermission).map(([role, allowed]) => [
    role,
    Object.values(allowed).filter(entry => entry === 'Y').length,
  ])
  expect(Object.fromEntries(counts)).toEqual({
    SUPER_USER: 17,
    MANAGER: 15,
    LEADER: 11,
    OPERATOR: 11,
    VIEWER: 7,
  })
})

test.each<[who: string, role: Role, users: Record<string, Role>, found: Role | undefined]>([
  ['an owner', Role.SUPER_USER, {}, Role.SUPER_USER],
  ['a manager in the list', Role.MANAGER, { 'ann@example.com': Role.VIEWER }, Role.VIEWER],
  ['a member', Role.VIEWER, { 'ann@example.com': Role.OPERATOR }, Role.OPERATOR],
  ['a member in other letters', Role.VIEWER, { 'Ann@example.com': Role.OPERATOR }, undefined],
  ['a member called manager', Role.VIEWER, { 'ann@example.com': Role.MANAGER }, undefined],
  ['somebody else', Role.VIEWER, {}, undefined],
])('%s has a role in a project', (_, role, users, found) => {
  signIn(role)
  expect(getEffectiveRole(users)).toBe(found)
})

test('owners may all, managers what belongs to their own projects', async () => {
  const ask = (project = 'Tower') =>
    Promise.all([
      validatePermission(project, EDIT_CLOUD_PROJECT),
      validatePermission(project, UPLOAD_TEST_RESULT, true, 'Riser', 'F3$&A$&P$&1.json'),
      validatePermission(project, UserAction.SHARE_STORAGE_ACCOUNT, false),
    ])
  await writeProject('bob@example.com')
  signIn(Role.SUPER_USER)
  expect(await ask()).toEqual([true, true, true])
  expect(await ask('Elsewhere')).toEqual([true, true, true])
  expect(await ask('Local Default')).toEqual([false, false, false])

  signIn(Role.MANAGER, 'Bob@example.com')
  expect(await ask()).toEqual([true, true, false])
  // Archived meanwhile.
  expect(await ask('Elsewhere')).toEqual([true, true, false])
  signIn(Role.MANAGER)
  expect(await ask()).toEqual([false, false, false])
  await phone.files.move(PROJECT, 'Marvex/RecycleBin/Tower')
  expect(await ask()).toEqual([false, false, false])
  // The list of users.
  expect(await validatePermission('', CREATE_CLOUD_PROJECT, false)).toBe(true)
})

test('what a manager makes in the project of another one goes to the cloud', async () => {
  await writeProject('bob@example.com')
  await writeJob('Riser', 'bob@example.com')
  await writeJob('Cellar', 'ann@example.com')
  await writeResult('F3$&A-1$&P$&1', 'ann@example.com')
  await writeResult('F3$&A-2$&P$&1', 'bob@example.com')
  signIn(Role.MANAGER)
  const sendResult = (name: string) =>
    validatePermission('Tower', UPLOAD_TEST_RESULT, true, 'Riser', `${name}.json`)
  expect(await sendResult('F3$&A-1$&P$&1')).toBe(true)
  expect(await sendResult('F3$&A-2$&P$&1')).toBe(false)
  expect(await validatePermission('Tower', CREATE_CLOUD_JOB, true, 'Cellar')).toBe(true)
  expect(await validatePermission('Tower', EDIT_CLOUD_JOB, true, 'Riser')).toBe(false)
})

test('an operator may do with his own jobs what his role allows', async () => {
  await writeProject('ann@example.com')
  await writeJob('Riser', 'ANN@example.com')
  await writeJob('Cellar', 'bob@example.com')
  const ask = (action: UserAction, job: string) => validatePermission('Tower', action, true, job)
  expect(await ask(CREATE_CLOUD_JOB, 'Riser')).toBe(true)
  expect(await ask(CREATE_CLOUD_JOB, 'Cellar')).toBe(false)
  expect(await validatePermission('Tower', CREATE_CLOUD_JOB, false, 'Cellar')).toBe(true)
  expect(await ask(EDIT_CLOUD_JOB, 'Riser')).toBe(false)
  expect(await validatePermission('Tower', EDIT_CLOUD_PROJECT)).toBe(false)

  await phone.files.move(`${PROJECT}/Riser`, 'Marvex/RecycleBin/Tower/Riser')
  expect(await ask(DELETE_CLOUD_JOB, 'Riser')).toBe(true)
  expect(await ask(DELETE_CLOUD_JOB, 'Gone')).toBe(false)

  await ProjectRoleRepo.update(Role.VIEWER, 'Tower')
  expect(await ask(DELETE_CLOUD_JOB, 'Riser')).toBe(false)
  await ProjectRoleRepo.update(Role.MANAGER, 'Tower')
  expect(await ask(CREATE_CLOUD_JOB, 'Riser')).toBe(false)
})

test.each([
  ['his own', 'F3$&A-1$&P$&1', 'Ann@example.com', true],
  ["another's", 'F3$&A-1$&P$&1', 'bob@example.com', false],
  ['one that he tested without a key', 'F3$&A-1$&P$&1', '-', true],
  ['one that names nobody', 'F3$&A-1$&P$&1', undefined, true],
  ['one whose label looks like an escape', 'F3$&CAB_01$&P$&1', 'ann@example.com', true],
])('an operator sends %s result: %s', async (_, name, email, isAllowed) => {
  await writeResult(name, email)
  const ask = () => validatePermission('Tower', UPLOAD_TEST_RESULT, true, 'Riser', `${name}.json`)
  expect(await ask()).toBe(isAllowed)
  await phone.files.move(`${PROJECT}/Riser`, 'Marvex/RecycleBin/Tower/Riser')
  expect(await ask()).toBe(isAllowed)
})

test('what is missing or damaged is forbidden, an inspection alone never', async () => {
  const ask = (name: string) =>
    validatePermission('Tower', UPLOAD_TEST_RESULT, true, 'Riser', `${name}.json`)
  expect(await ask('F3$&A-1$&P$&1')).toBe(false)
  expect(await ask('I1$&A-1$&P$&1')).toBe(true)
  await writeResult('F3$&A-1$&P$&1', 'ann@example.com')
  const [file] = await phone.files.list(`${PROJECT}/Riser/TestResults`)
  const text = await phone.files.readText(file!.path)
  await phone.files.write(file!.path, text.replace('Operator', 'Operetta'))
  expect(await ask('F3$&A-1$&P$&1')).toBe(false)
  // Without settings nobody is known to have made the project.
  signIn(Role.MANAGER)
  expect(await validatePermission('Tower', EDIT_CLOUD_PROJECT)).toBe(false)
})

test('nothing is forbidden for want of an answer', async () => {
  await writeResult('F3$&A-1$&P$&1', 'ann@example.com')
  const ask = () =>
    validatePermission('Tower', UPLOAD_TEST_RESULT, true, 'Riser', 'F3$&A-1$&P$&1.json')
  const { files, database } = phone
  phone.files = watchFiles(files, ({ name }) => {
    if (name === 'readText') throw new Error('EIO')
  })
  expect(await ask()).toBeUndefined()
  phone.files = files
  phone.database = { ...database, run: () => Promise.reject(new Error('SQLITE_BUSY')) }
  expect(await ask()).toBeUndefined()
  phone.database = database

  // A damaged database begins anew.
  await ProjectRoleRepo.clear()
  expect(await ask()).toBeUndefined()
  expect(await validatePermission('Tower', EDIT_CLOUD_PROJECT)).toBe(false)
  await ProjectRoleRepo.create('Cellar', Role.OPERATOR)
  expect(await ask()).toBe(false)
  await ProjectRoleRepo.delete('Cellar')
  expect(await ask()).toBe(false)
  await ProjectRoleRepo.create('Tower', Role.LEADER)
  expect([await ask(), await ProjectRoleRepo.isCloud('Tower')]).toEqual([true, 'Tower'])
})
