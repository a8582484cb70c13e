/*
 * Checks what a project's job list shows, what it lets each kind of user do and what loading it
 * does to the current job. The tests use createJobList directly, without a screen: a mock takes
 * the questions, and a fixed answer says whether the user still sees the list. Rights are tested
 * by playing through each action with one job selected and joining the labels of those that work.
 * Each test starts with the empty project Tower and a current job from Local Default.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { ProfileType, Role } from '../../core/constants'
import { setCurrentUser } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import type { ProjectProfileModel, UserInfo } from '../../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { createDefaultData } from '../../projects/defaultData'
import { copyTemplateJob } from '../../projects/templateJobs'
import { ProfileRepo } from '../../repositories/profileRepo'
import { ProjectRepo } from '../../repositories/projectRepo'
import { changeProjectSettings } from '../../repositories/projectSettings'
import { createJobList, type JobQuestion } from './jobList'

const Email = 'ann@example.com'
const phoneUser: UserInfo = { isLocal: true }
const member = { isLocal: false, role: Role.OPERATOR, Email }
const manager = { ...member, role: Role.MANAGER }

/**
 * Shared by all tests and cleared before each, so calls are counted per test; within one test they
 * add up over several lists.
 */
const ask = vi.fn<(question: JobQuestion) => void>()

/** As it would come from the cloud: nobody changes its lock. */
async function createJob(
  Name: string,
  ProfileName: string,
  changes: Partial<ProjectProfileModel> = {},
): Promise<void> {
  const job = copyTemplateJob(ProfileType.SMF)!
  const Project = { ...job.Project, Name }
  // The changes are spread last, so a test can override any field of the template, such as
  // createdBy, IsLock or ProfileType.
  await ProfileRepo.createProfile({ ...job, ProfileName, Project, ...changes }, true)
}

/**
 * Loads once, as the screen does when it opens. Passing false for isSeen plays a user who has left
 * before the jobs were read.
 */
async function open(projectName: string, isSeen = true) {
  const jobs = createJobList(projectName, ask, () => isSeen)
  await jobs.list.load()
  return jobs
}

let phone: MemoryPlatform

beforeEach(async () => {
  phone = useMemoryPlatform()
  setCurrentUser(phoneUser)
  ask.mockClear()
  await createDefaultData()
  setCurrentProfile(copyTemplateJob(ProfileType.MMF)!)
  await ProjectRepo.createProject({ Name: 'Tower' })
})

/** What the user can do with a job, and with its project. */
async function findActions(projectName: string, jobName: string): Promise<string> {
  const { list } = await open(projectName)
  // An action without takes, such as Add Job, works as soon as it can start. The others are
  // started, given the one job and then asked whether they are ready and allowed, so a job that
  // the action refuses must fail one of the two.
  const possible = list.offered().filter(action => {
    if (!list.canStart(action)) return false
    if (!action.takes) return true
    list.start(action)
    for (const job of list.shown()) if (job.ProfileName === jobName) list.toggle(job)
    const { isReady, isAllowed } = list.readiness()
    return isReady && isAllowed
  })
  // Follows the order in which the list offers its actions, so the expected strings depend on that
  // order too.
  return possible.map(({ label }) => label()).join(', ')
}

const local = { IsLocal: true, IsLock: false }
const shared = { IsLocal: false, IsLock: false, createdBy: 'bob@example.com' }
const all = 'Add Job, Copy, Rename, Lock / Unlock, Delete'
const unlocked = 'Add Job, Copy, Rename, Delete'

test.each<
  [string, UserInfo, Role | undefined, Partial<ProjectProfileModel>, free: string, locked: string]
>([
  ['a phone user', phoneUser, undefined, local, unlocked, unlocked],
  ['a viewer', member, undefined, shared, 'Add Job, Copy, Delete', ''],
  [
    'a viewer, of their own job',
    member,
    undefined,
    { ...shared, createdBy: 'Ann@example.com' },
    unlocked,
    'Rename',
  ],
  ['an operator', member, Role.OPERATOR, shared, 'Add Job, Copy, Delete', ''],
  [
    'an operator, of a local job',
    member,
    Role.OPERATOR,
    local,
    'Add Job, Copy, Delete',
    'Add Job, Copy, Delete',
  ],
  ['a leader', member, Role.LEADER, shared, unlocked, ''],
  [
    'a leader, of a locked job',
    member,
    Role.LEADER,
    { ...shared, IsLock: true },
    'Add Job, Copy, Delete',
    '',
  ],
  ['a manager', manager, undefined, { ...shared, IsLock: true }, all, unlocked],
])('what %s can do', async (_, user, role, job, free, locked) => {
  // The role in this project, which is separate from the role of the account: the leader signs in
  // as the same member with the role OPERATOR, and yet may rename. Without a role the user is a
  // viewer.
  const Users: Record<string, Role> = role ? { [Email]: role } : {}
  await changeProjectSettings('Tower', settings => ({ ...settings, Users, doNotSync: false }))
  await createJob('Tower', 'Floor', job)
  // Switched after the set-up, so the project and the job are prepared as the phone user, whatever
  // rights the tested user has.
  setCurrentUser(user)
  expect(await findActions('Tower', 'Floor')).toBe(free)
  // The same job and user again; the lock of the project is all that changes between the two
  // expectations.
  await changeProjectSettings('Tower', settings => ({ ...settings, IsLock: true }))
  expect(await findActions('Tower', 'Floor')).toBe(locked)
})

test("in a colleague's project a manager locks only the jobs that he has made", async () => {
  const { createdBy } = shared
  // Needed for the difference below: in the table the manager may lock a job of the same
  // colleague, because Tower is not marked there as the colleague's project.
  await changeProjectSettings('Tower', settings => ({ ...settings, IsLocal: false, createdBy }))
  await createJob('Tower', 'Theirs', shared)
  await createJob('Tower', 'His', { ...shared, createdBy: Email })
  setCurrentUser(manager)
  expect(await findActions('Tower', 'Theirs')).toBe(unlocked)
  expect(await findActions('Tower', 'His')).toBe(all)
  const { list } = await open('Tower')
  list.start(list.offered().find(({ testID }) => testID === 'LockUnlockBtn')!)
  // Selecting all passes over 'Theirs', as the lock action does not accept it, so the dialog would
  // get just the manager's own job.
  list.toggleAll()
  expect(list.selection().map(({ ProfileName }) => ProfileName)).toEqual(['His'])
})

test('the jobs that every phone has keep their names and stay', async () => {
  expect(await findActions('Local Default', 'Copper Test')).toBe('Add Job, Copy')
  setCurrentUser(manager)
  expect(await findActions('Local Default', 'Copper Test')).toBe('Add Job, Copy, Lock / Unlock')
  // The same name in another project: here the job can be renamed and deleted, so the name alone
  // does not make a job one that every phone has.
  await createJob('Tower', 'Copper Test')
  expect(await findActions('Tower', 'Copper Test')).toBe(all)
})

test('a look at other jobs makes the first of them current, also when it is called alike', async () => {
  const current = () => `${CurrentProfile.Project.Name}: ${CurrentProfile.ProfileName}`
  await open('Tower')
  // There is no job to make current, so the old one stays and the user is asked for a first job.
  expect(current()).toBe('Local Default: MM Fiber Certification')
  expect(ask).toHaveBeenCalledWith(expect.objectContaining({ action: 'add', isForced: true }))

  // Created out of order, to show that the list sorts by the number in the name and puts 2 before
  // 10.
  for (const name of ['Floor 10', 'Floor 2', 'Floor 1']) await createJob('Tower', name)
  // A job without its record cannot be tested for.
  await phone.files.remove('Marvex/Projects/Tower/Floor 1/jobsettings.json')
  const { list } = await open('Tower')
  expect(list.shown().map(({ ProfileName }) => ProfileName)).toEqual([
    'Floor 1',
    'Floor 2',
    'Floor 10',
  ])
  // Floor 1 is listed first but has no record, so the first job that can become current is Floor
  // 2.
  expect(current()).toBe('Tower: Floor 2')
  await open('Tower')
  // Still the one call from the empty project at the start; the two later looks found jobs and
  // asked nothing.
  expect(ask).toHaveBeenCalledOnce()

  await ProjectRepo.createProject({ Name: 'Annex' })
  await createJob('Annex', 'Floor 2')
  await open('Annex')
  // Both projects have a Floor 2. The switch happens because the project names are compared, not
  // the job names.
  expect(current()).toBe('Annex: Floor 2')
})

test('a job of another project that is chosen while the list is open stays current', async () => {
  await createJob('Tower', 'Floor')
  const { list } = await open('Tower')
  setCurrentProfile(copyTemplateJob(ProfileType.MMF)!)
  // The second load of the same list. It finds the project already known and returns before the
  // step that makes a job current, so the choice made in between is kept.
  await list.load()
  expect(CurrentProfile.Project.Name).toBe('Local Default')
})

test('a list that the user has left before it was read changes nothing', async () => {
  // The empty project would ask for a job, and the filled one below would make Floor current; with
  // isSeen false the load returns before either.
  await open('Tower', false)
  await createJob('Tower', 'Floor')
  await open('Tower', false)
  expect([CurrentProfile.Project.Name, ask.mock.calls]).toEqual(['Local Default', []])
})

test('jobs for testers that the app does not serve are not listed, but count', async () => {
  await createJob('Tower', 'Trunk', { ProfileType: ProfileType.MPOF })
  const { list } = await open('Tower')
  // The question for a first job goes by the count before filtering: one stored job, none shown,
  // so nothing is asked.
  expect([list.shown(), ask.mock.calls]).toEqual([[], []])
})
