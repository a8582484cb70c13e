/*
 * Tests of project names, of the right to rename, of the list's menu, of renaming and of choosing
 * a project. Before each test a memory platform is set up anew and filled with the project "Tower"
 * and its two jobs, so files can be written, read and swapped without a device. What the code did
 * is then judged by the files, the store, the current job and the queue for the cloud. Several
 * tests rename in the middle of another operation, as a name that was read before may be out of
 * date afterwards.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { ProfileType, Role } from '../core/constants'
import { setCurrentUser } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import type { ProjectListEntry, UserInfo } from '../core/records'
import { store } from '../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { changeJob } from '../repositories/jobFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { navigationRef } from '../ui/navigation'
import { chooseProject } from './chooseProject'
import {
  changeCurrentlyActiveProjectAndProfile,
  getLastUsedJob,
  saveCurrentJob,
} from './currentJob'
import { lostJob } from './lostJob'
import { findNameFault, renameProject } from './projectActions'
import { canRename, createProjectList } from './projectList'
import { copyTemplateJob } from './templateJobs'

let platform: MemoryPlatform

/**
 * The project comes first, then its jobs, each a new copy of the template. The template's own
 * project name is replaced, so that the job belongs to `name`.
 */
async function createProject(name: string, ...jobs: string[]): Promise<void> {
  await ProjectRepo.createProject({ Name: name })
  for (const ProfileName of jobs) {
    const job = copyTemplateJob(ProfileType.LPCU)!
    await ProfileRepo.createProfile({
      ...job,
      ProfileName,
      Project: { ...job.Project, Name: name },
    })
  }
}

beforeEach(async () => {
  platform = useMemoryPlatform()
  setCurrentUser({ isLocal: true })
  await createProject('Tower', 'Floor 1', 'Floor 2')
})

/**
 * The two addresses differ in upper and lower case on purpose: Ann counts as the maker only if the
 * comparison ignores case.
 */
const ann = { isLocal: false, Email: 'Ann@example.com' }
const hers = { createdBy: 'ann@EXAMPLE.com' }

// Each row holds a title, the user, what is added to the project, and the answer. An operator gets
// through only as the maker, and a lock stops even the maker unless a manager asks.
test.each<[string, object, Partial<ProjectListEntry>, boolean]>([
  ['nobody signed in', { isLocal: true }, { createdBy: '-' }, true],
  ['nobody signed in, locked', { isLocal: true }, { IsLock: true }, false],
  ['a leader', ann, { roleInProject: Role.LEADER }, true],
  ['an operator', ann, { roleInProject: Role.OPERATOR, createdBy: 'bob@example.com' }, false],
  ['an operator who made it', ann, { ...hers, roleInProject: Role.OPERATOR }, true],
  ['its maker, locked', ann, { ...hers, IsLock: true }, false],
  ['a stranger, no maker known', { isLocal: false }, { roleInProject: '' }, false],
  ['a member without a key who has just made it', ann, { createdBy: '-', doNotSync: true }, true],
  ['a manager, locked', { ...ann, role: Role.MANAGER }, { ...hers, IsLock: true }, true],
])('may a project be renamed by %s?', (_, user, project, expected) => {
  // Has to come first: `canRename` gets only the project and takes the user from the current
  // state.
  setCurrentUser(user)
  expect(canRename({ Name: 'Tower', ...project })).toBe(expected)
})

// "tower" is free although "Tower" exists, as names are compared with their case. The reserved
// marks, however, are found anywhere in a name and in any case.
test.each([
  ['Harbour (2). north', undefined],
  ['tower', undefined],
  ['Tower', 'taken'],
  ['', 'invalid'],
  ['.hidden', 'invalid'],
  ['a/b', 'invalid'],
  ['..\\b', 'invalid'],
  ['x $&deleted_y', 'invalid'],
  ['local*p*deleted_y', 'invalid'],
])('a project called %j is %s', async (name, fault) => {
  expect(await findNameFault(name)).toBe(fault)
})

describe('what the menu can do', () => {
  const foreign = { createdBy: 'bob@example.com', IsLocal: false }
  // The default project must stay at the head, because `own` is made by cutting off the first
  // name.
  const projects: ProjectListEntry[] = [
    { Name: 'Local Default', ...hers },
    { Name: 'hers', ...hers, IsLocal: false },
    { Name: 'hers, locked', ...hers, IsLock: true },
    { Name: 'foreign', ...foreign },
    { Name: 'foreign, locked', ...foreign, IsLock: true },
    { Name: 'kept from the cloud', ...hers, doNotSync: true },
  ]
  const all = projects.map(({ Name }) => Name)
  const own = all.slice(1)
  // What somebody without special rights may rename: the one she made that is not locked, and the
  // one that stays on the phone.
  const [hersOpen, keptFromCloud] = ['hers', 'kept from the cloud']

  afterEach(() => vi.restoreAllMocks())

  /** The projects that each action of the menu gets when the user tries them one by one. */
  function tryAll(user: UserInfo): Record<string, string[]> {
    setCurrentUser(user)
    // The role of the user serves as the role in every project, too, so one value drives both
    // kinds of checks.
    const rows = projects.map(project => ({ ...project, roleInProject: user.role }))
    // Before the list is created, which takes its first rows from the store.
    store.dispatch({ type: 'SET_ALL_PROJECT_PROFILE_DATA', payload: rows })
    const ask = vi.fn()
    const list = createProjectList(ask)
    // The same mock stands for the question and for navigation. An action thus counts as carried
    // out whether it asks something or opens a screen.
    vi.spyOn(navigationRef, 'dispatch').mockImplementation(ask)
    vi.spyOn(navigationRef, 'isReady').mockReturnValue(true)
    // Only the screen for members exists here. So "Assign user" can be offered to managers, while
    // the report, whose route is absent, is not.
    const routeNames = ['ProjectManagementScreen'] as never
    vi.spyOn(navigationRef, 'getRootState').mockReturnValue({ routeNames } as never)
    const tries = list.offered().map(action => {
      // Each project is tried alone, and the calls of the one before are forgotten first. An
      // action that takes nothing runs for every row, which is why "Add Project" is expected with
      // all names.
      const taken = rows.filter(row => {
        ask.mockClear()
        list.start(action)
        if (action.takes) list.toggle(row)
        list.run()
        return ask.mock.calls.length > 0
      })
      return [action.label(), taken.map(({ Name }) => Name)]
    })
    // Keyed by label, so an action that is offered but not expected makes the comparison fail as
    // well.
    return Object.fromEntries(tries)
  }

  // Without any project, "Archive" leads to those that were archived.
  const everybody = { 'Add Project': all, Archive: all, Copy: own, Delete: own, Export: all }
  const limited = { ...everybody, Rename: [hersOpen, keptFromCloud] }
  // A manager may rename what is locked or foreign, but may lock only what she created; the owner
  // below may lock all. Users cannot be assigned to a project that is kept from the cloud.
  const manager = {
    ...everybody,
    Rename: own,
    'Lock / Unlock': all.filter(name => !name.includes('foreign')),
    'Assign user': own.filter(name => name !== keptFromCloud),
  }

  test.each<[string, UserInfo, Record<string, string[]>]>([
    [
      'somebody who never signed in',
      { isLocal: true },
      { ...everybody, Rename: own.filter(name => !name.includes('locked')) },
    ],
    ['an operator', { ...ann, role: Role.OPERATOR }, limited],
    ['a viewer', { ...ann, role: Role.VIEWER }, limited],
    ['a manager', { ...ann, role: Role.MANAGER }, manager],
    ['an owner', { ...ann, role: Role.SUPER_USER }, { ...manager, 'Lock / Unlock': all }],
  ])('for %s', (_, user, expected) => {
    expect(tryAll(user)).toEqual(expected)
  })
})

describe('renaming a project', () => {
  // Gives the waiting entries as lines, in the order in which the folder lists them. Without a
  // folder there are none. An entry without a new folder name ends in a blank, as `join` turns
  // undefined into an empty text.
  const queue = async () => {
    const entries = await platform.files.list('Marvex/QueueLogs').catch(() => [])
    const files = entries.filter(({ isFolder }) => !isFolder)
    const texts = files.map(({ path }) => platform.files.readText(path))
    return (await Promise.all(texts)).map(text => {
      const { Type, Action, Path, NewFolderName } = JSON.parse(text).Data
      return [Type, Action, Path, NewFolderName].join(' ')
    })
  }

  test('takes the current job along, and tells the cloud of the folder first', async () => {
    await chooseProject('Tower')
    await renameProject('Harbour', 'Tower')
    expect(CurrentProfile).toMatchObject({ ProfileName: 'Floor 1', Project: { Name: 'Harbour' } })
    expect(await queue()).toEqual([
      'Folder Modified Projects/Tower Harbour',
      'File Modified Projects/Harbour/projectsettings.json ',
      'File Modified Projects/Harbour/Floor 1/jobsettings.json ',
      'File Modified Projects/Harbour/Floor 2/jobsettings.json ',
    ])
  })

  // The current job has to follow both renames: if it still named "Harbour", the change would not
  // be found in the job read from "Tower".
  test('back to its old name leaves its jobs where they can be saved', async () => {
    await chooseProject('Tower')
    await renameProject('Harbour', 'Tower')
    await renameProject('Tower', 'Harbour')
    await saveCurrentJob({ IsSimplex: true })
    const job = await ProfileRepo.getProjectProfile('Tower', 'Floor 1')
    expect(job.IsSimplex).toBe(true)
  })

  test('while one of its jobs is read brings nothing back under the old name', async () => {
    await chooseProject('Tower')
    // Keeps the old project name, since `update_proName` below is called directly and not through
    // `renameProject`, which would replace the current job.
    const known = CurrentProfile
    const { files } = platform
    const readText = async (path: string) => {
      const text = await files.readText(path)
      // Put back before the rename, so that reads from then on are plain ones and do not rename
      // again.
      platform.files = files
      await ProjectRepo.update_proName('Harbour', 'Tower')
      return text
    }
    platform.files = { ...files, readText }
    await ProfileRepo.getProjectProfile('Tower', 'Floor 1')
    // The job handed over still names "Tower". Its change must end up in "Harbour" and must not
    // create the old folder again.
    await changeJob(known, job => ({ ...job, IsSimplex: true }))
    expect(await ProjectRepo.getAllProjectNames()).toEqual(['Harbour'])
    const file = 'Marvex/Projects/Harbour/Floor 1/jobsettings.json'
    expect(JSON.parse(await files.readText(file)).Data.Project.Name).toBe('Harbour')
  })

  test('while it is chosen makes none of its jobs pass for lost', async () => {
    const { files } = platform
    let renaming: Promise<void> | undefined
    const readText = async (path: string) => {
      // The first read starts the rename, later ones go straight on. It waits 50 ms at most:
      // should the rename itself wait for this read to end, the two would otherwise block each
      // other for good.
      if (!renaming) {
        renaming = renameProject('Harbour', 'Tower')
        await Promise.race([renaming, new Promise(resolve => setTimeout(resolve, 50))])
      }
      return files.readText(path)
    }
    platform.files = { ...files, readText }
    await chooseProject('Tower')
    // The rename may outlast the choice, and only after both is the result settled.
    await renaming
    expect([CurrentProfile.Project.Name, lostJob.read()]).toEqual(['Harbour', undefined])
  })

  test('is followed by a job that was read before and becomes current after it', async () => {
    const job = await ProfileRepo.getProjectProfile('Tower', 'Floor 1')
    await renameProject('Harbour', 'Tower')
    // Both arguments are out of date here: the name and the job come from before the rename. The
    // current job and the store must nevertheless get the new name.
    await changeCurrentlyActiveProjectAndProfile(store.dispatch, 'Tower', job)
    expect(CurrentProfile.Project.Name).toBe('Harbour')
    expect(store.getState().profileInfo.projectProfileId).toBe('Harbour')
  })

  test('leaves it the project whose job comes back with its tester', async () => {
    await chooseProject('Tower')
    await createProject('Other', 'Job')
    // Set directly, so "Floor 1" remains the last used job of its type while a job of another
    // project is current. `renameProject` then leaves the current job alone, and only the
    // remembered one is renamed.
    setCurrentProfile(await ProfileRepo.getProjectProfile('Other', 'Job'))
    await renameProject('Harbour', 'Tower')
    expect(await getLastUsedJob(ProfileType.LPCU)).toEqual({
      projectName: 'Harbour',
      jobName: 'Floor 1',
    })
    expect(CurrentProfile.Project.Name).toBe('Other')
  })

  test('that is gone fails: the cloud hears nothing, and the current job stays', async () => {
    await chooseProject('Tower')
    await ProjectRepo.deleteID(['Tower'])
    await expect(renameProject('Harbour', 'Tower')).rejects.toThrow('There is no Tower')
    expect([CurrentProfile.Project.Name, await queue()]).toEqual(['Tower', []])
  })
})

test('a project is chosen by its first job that can be read, and one before it is told of', async () => {
  await createProject('Empty')
  await createProject('Broken', 'Job 1', 'Job 2')
  // A single brace is no complete JSON, so this job cannot be read and the choice has to go on to
  // "Job 2".
  await platform.files.write('Marvex/Projects/Broken/Job 1/jobsettings.json', '{')
  // A mark that shows whether a choice has replaced the current job: it outlives "Missing" and
  // "Empty", and "Tower" is the first to replace it.
  setCurrentProfile({ ...CurrentProfile, ProfileName: 'Before' })
  const outcomes = []
  // "Broken" comes last because it is the one that reports a lost job; the three before it must
  // leave that undefined.
  for (const name of ['Missing', 'Empty', 'Tower', 'Broken']) {
    outcomes.push([await chooseProject(name), CurrentProfile.ProfileName, lostJob.read()])
  }
  expect(outcomes).toEqual([
    [false, 'Before', undefined],
    [true, 'Before', undefined],
    [true, 'Floor 1', undefined],
    [true, 'Job 2', { ProjectName: 'Broken', ProfileName: 'Job 1', canReturn: true }],
  ])
})
