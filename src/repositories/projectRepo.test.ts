import { beforeEach, describe, expect, test } from 'vitest'
import { ActionFileType, LabelSchemeType, Role, UserAction } from '../core/constants'
import { setCurrentUser } from '../core/current'
import type { UserInfo } from '../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { failAtEachOperation, readAll, watchFiles } from '../platform/standIns/watchedFiles'
import { copyTemplateJob } from '../projects/templateJobs'
import { StorageManager } from '../storage/storageManager'
import { ProfileRepo } from './profileRepo'
import { ProjectRepo } from './projectRepo'
import { changeProjectSettings, organisationMark, readProjectSettings } from './projectSettings'

const storage = new StorageManager()
let platform: MemoryPlatform

const nobody: UserInfo = { isLocal: true }
const member: UserInfo = {
  isLocal: false,
  Email: 'ann@example.com',
  sharedfodlerurl: 'folder',
  role: Role.OPERATOR,
}

beforeEach(() => {
  platform = useMemoryPlatform()
  setCurrentUser(nobody)
})

async function createJob(project: string, name: string, scheme: object = {}) {
  const job = copyTemplateJob('LPCU')!
  job.ProfileName = name
  job.Project.Name = project
  Object.assign(job.LabelScheme, scheme)
  await ProfileRepo.createProfile(job)
}

describe('a new project', () => {
  test.each([
    ['somebody who never signed in', nobody, { createdBy: '-', IsLock: false, doNotSync: true }],
    [
      'an operator of an organisation',
      member,
      { createdBy: 'ann@example.com', IsLock: false, doNotSync: false },
    ],
    [
      'a manager without a shared folder',
      { isLocal: false, role: Role.MANAGER, Email: 'ann@example.com' },
      { createdBy: '-', IsLock: true, doNotSync: true },
    ],
  ])('of %s', async (_, user, expected) => {
    setCurrentUser(user)
    await ProjectRepo.createProject({ Name: 'Tower' })
    const file = JSON.parse(
      await platform.files.readText('Marvex/Projects/Tower/projectsettings.json'),
    )
    expect(file).toMatchObject({ Version: 2, Type: 'Projectsettings' })
    const fields = 'createdBy,IsLock,IsLocal,doNotSync,Users,projectId,projectModificationTime'
    expect(Object.keys(file.Data).join()).toBe(
      expected.doNotSync ? fields : `${fields},organisation`,
    )
    expect(file.Data).toMatchObject({ ...expected, IsLocal: true, Users: {} })
    expect(file.Data.projectId).toMatch(/^[\da-f-]{36}\d{13}$/)
  })

  test('from the cloud keeps what the cloud says', async () => {
    setCurrentUser(member)
    const cloud = {
      createdBy: 'bob@example.com',
      IsLocal: false,
      projectId: 'its id',
      projectModificationTime: 5,
    }
    const Users = { 'bob@example.com': Role.LEADER }
    await ProjectRepo.createProject({ Name: 'Tower' }, Users, { ...cloud, isPrivileged: true })
    expect(await readProjectSettings('Tower')).toEqual({
      ...cloud,
      IsLock: true,
      doNotSync: false,
      Users,
      organisation: organisationMark(),
    })
  })
})

describe('the lists of projects', () => {
  beforeEach(async () => {
    setCurrentUser(member)
    await ProjectRepo.createProject({ Name: 'A' }, { 'ann@example.com': Role.LEADER })
    await ProjectRepo.createProject({ Name: 'B' })
  })

  test('name the role of the signed-in user, and repair a missing settings file', async () => {
    await platform.files.makeFolder('Marvex/Projects/C')
    const projects = await ProjectRepo.getAll()
    expect(projects.map(({ Name, roleInProject }) => [Name, roleInProject])).toEqual([
      ['A', Role.LEADER],
      ['B', ''],
      ['C', ''],
    ])
    expect(await platform.files.exists('Marvex/Projects/C/projectsettings.json')).toBe(true)
  })

  test('show the members of synchronised projects', async () => {
    setCurrentUser(nobody)
    await ProjectRepo.createProject({ Name: 'Mine' })
    const rows = await ProjectRepo.getAllProjectListwithPermittedUsers()
    expect(rows).toEqual([
      {
        emailId: 'ann@example.com',
        role: Role.LEADER,
        Project: 'A',
        createdBy: 'ann@example.com',
      },
      { emailId: '', role: '', Project: 'B', createdBy: 'ann@example.com' },
    ])
  })
})

test.each(['', '.', '..', 'A/..'])('a project named %j is never deleted or made', async name => {
  await ProjectRepo.createProject({ Name: 'A' })
  await expect(ProjectRepo.deleteID([name])).rejects.toBeDefined()
  await expect(ProjectRepo.createProject({ Name: name })).rejects.toBeDefined()
  await expect(ProjectRepo.update_proName(name, 'A')).rejects.toBeDefined()
  expect(await ProjectRepo.getAllProjectNames()).toEqual(['A'])
})

test('deleting projects leaves the others', async () => {
  for (const Name of ['A', 'AB', 'B']) await ProjectRepo.createProject({ Name })
  await ProjectRepo.deleteID([])
  await ProjectRepo.deleteID(['A', 'B'])
  expect(await ProjectRepo.getAllProjectNames()).toEqual(['AB'])
})

test('changes of the settings at the same time all count, and go to the cloud', async () => {
  await ProjectRepo.createProject({ Name: 'A' })
  const add = (email: string) =>
    changeProjectSettings(
      'A',
      settings => ({ ...settings, Users: { ...settings.Users, [email]: Role.OPERATOR } }),
      UserAction.CREATE_CLOUD_PROJECT,
    )
  await Promise.all([add('a@example.com'), add('b@example.com'), add('c@example.com')])
  await changeProjectSettings('A', () => undefined, UserAction.EDIT_CLOUD_PROJECT)
  expect(Object.keys((await readProjectSettings('A')).Users)).toHaveLength(3)
  const entries = await platform.files.list('Marvex/QueueLogs')
  expect(entries).toHaveLength(3)
  const entry = JSON.parse(await platform.files.readText(`Marvex/QueueLogs/${entries[0]!.name}`))
  expect(entry.Data).toMatchObject({
    Action: 'Modified',
    UserAction: 'CREATE_CLOUD_PROJECT',
    Path: 'Projects/A/projectsettings.json',
  })
})

describe('renaming a project', () => {
  beforeEach(async () => {
    await ProjectRepo.createProject({ Name: 'A' })
    await createJob('A', 'One')
    await createJob('A', 'Two')
  })

  test('takes its jobs along', async () => {
    expect(await ProjectRepo.update_proName('B', 'A')).toBe(true)
    expect(await ProjectRepo.getAllProjectNames()).toEqual(['B'])
    const stored = await storage.readFile(ActionFileType.JOBSETTING, {
      ProjectName: 'B',
      ProfileName: 'One',
    })
    expect(stored.Project.Name).toBe('B')
  })

  test('changes all of it or nothing', async () => {
    const rename = () => ProjectRepo.update_proName('B', 'A')
    expect(await failAtEachOperation(platform, rename)).toBeGreaterThan(1)
    const projects = await readAll(platform.files, 'Marvex/Projects')
    expect(Object.keys(projects).filter(path => !path.includes('Projects/B/'))).toEqual([])
  })

  test('stands beside a broken job, and its jobs know where they are', async () => {
    const broken = 'Marvex/Projects/A/Two/jobsettings.json'
    const text = await platform.files.readText(broken)
    await platform.files.write(broken, '{')
    expect(await ProjectRepo.update_proName('B', 'A')).toBe(true)
    await platform.files.write('Marvex/Projects/B/Two/jobsettings.json', text)
    const jobs = await ProfileRepo.getDataWithProjectID_ex('B')
    expect(jobs.map(({ ProfileName, Project }) => [ProfileName, Project.Name])).toEqual([
      ['One', 'B'],
      ['Two', 'B'],
    ])
  })

  test('writes once, however many jobs there are', async () => {
    for (let i = 0; i < 60; i++) await createJob('A', `Job ${i}`)
    const { files } = platform
    let writes = 0
    platform.files = watchFiles(files, ({ isChange }) => {
      if (isChange) writes++
    })
    await ProjectRepo.update_proName('B', 'A')
    expect(writes).toBe(1)
  })

  test('needs a project, and a name that is free', async () => {
    expect(await ProjectRepo.update_proName('B', 'Missing')).toBe(false)
    await ProjectRepo.createProject({ Name: 'B' })
    await expect(ProjectRepo.update_proName('B', 'A')).rejects.toBeDefined()
    expect(await ProjectRepo.getAllProjectNames()).toEqual(['A', 'B'])
  })
})

describe('the counts of a project', () => {
  const adhoc = { LabelSchmeType: LabelSchemeType.ADHOCLABEL }

  const addResults = (job: string, ...names: string[]) =>
    Promise.all(
      names.map((name, i) =>
        platform.files.write(`Marvex/Projects/A/${job}/TestResults/${name}$&${i}$&1000.json`, ''),
      ),
    )

  beforeEach(() => ProjectRepo.createProject({ Name: 'A' }))

  const count = async () => [
    await ProjectRepo.getTotalTestResultCountForProject('A'),
    await ProjectRepo.getAllTestedCount('A'),
  ]

  test('are none without jobs', async () => {
    expect(await count()).toEqual([0, 0])
    expect((await ProjectRepo.getProjectLabelSchemeInfo('A')).isAllAdhoc).toBe(false)
  })

  test('leave ad hoc jobs out beside others; a label tested twice counts once', async () => {
    await createJob('A', 'Simple')
    await createJob('A', 'Adhoc', adhoc)
    await addResults('Simple', 'C1$&A-0001$&Pass$&3', 'C1$&A-0001$&Fail$&3', 'C1$&B-1$&Pass$&3')
    await addResults('Adhoc', 'C1$&Any$&Pass$&3')
    expect(await count()).toEqual([5000, 1])
  })

  test('take no label for tested whose end faces were only looked at', async () => {
    await createJob('A', 'Simple')
    await addResults('Simple', 'I1$&A-0001$&Pass', 'F1$&A-0002$&Pass$&3')
    expect(await count()).toEqual([5000, 1])
  })

  test('have no total when every job is ad hoc', async () => {
    await createJob('A', 'Adhoc', adhoc)
    await addResults('Adhoc', 'C1$&Any$&Pass$&3', 'C1$&Other$&Pass$&3')
    expect(await count()).toEqual([null, 2])
  })

  // On a busy machine it can be slow by chance, but not each time.
  test('take a moment with 5,000 results', { retry: 3 }, async () => {
    await createJob('A', 'Simple')
    const names = Array.from(
      { length: 5000 },
      (_, i) => `C1$&A-${String(i + 1).padStart(4, '0')}$&Pass$&3`,
    )
    await addResults('Simple', ...names)
    const start = performance.now()
    expect(await count()).toEqual([5000, 5000])
    expect(performance.now() - start).toBeLessThan(1000)
  })
})
