/*
 * Saves, renames, lists and deletes jobs through ProfileRepo on a platform in memory, then checks
 * what was stored. Before each test there is a new platform with a local user and the project
 * Tower; tests that need a signed-in user set one before they save, because user and project
 * decide on lock and creator. The label list and the label that is next are stored beside the
 * job's settings, so many tests move the next label by hand and save again to see whether it
 * survives. Some swap platform.files for a watched copy that records changes or fails on purpose.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { ActionFileType, LabelSchemeType, Role } from '../core/constants'
import { setCurrentUser } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { LoggerManager } from '../core/logger'
import type { LabelModel, ProjectProfileModel } from '../core/records'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { failAtEachOperation, readAll, watchFiles } from '../platform/standIns/watchedFiles'
import { copyTemplateJob } from '../projects/templateJobs'
import { StorageManager } from '../storage/storageManager'
import { ProfileRepo } from './profileRepo'
import { ProjectRepo } from './projectRepo'

/**
 * Made once, before there is a platform, and used with a new one in each test. That works as long
 * as StorageManager looks the platform up when it is called.
 */
const storage = new StorageManager()
let platform: MemoryPlatform

const path = { ProjectName: 'Tower', ProfileName: 'Floor 1' }
const folder = 'Marvex/Projects/Tower/Floor 1'

/**
 * Signing in as this user does not change the project that beforeEach made for a local one. A test
 * that needs a synchronised project creates Tower again afterwards.
 */
const manager = {
  isLocal: false,
  role: Role.MANAGER,
  Email: 'ann@example.com',
  sharedfodlerurl: 'folder',
}

/**
 * Replaces just the given fields of the label scheme. Without them the template's range holds 5000
 * labels, A-0001 to A-5000, on which the counts below rest.
 */
function newJob(scheme: Partial<LabelModel> = {}): ProjectProfileModel {
  const job = copyTemplateJob('LPCU')!
  job.ProfileName = path.ProfileName
  job.Project.Name = path.ProjectName
  Object.assign(job.LabelScheme, scheme)
  return job
}

/**
 * Gives the whole list first, then the label that is next. They are stored apart, so one can
 * change while the other stays.
 */
const readLabels = async () => [
  await storage.readFile(ActionFileType.LABELS, path),
  (await storage.readFile(ActionFileType.CURRENTLABEL, path)).CurrentLabel,
]
const readStored = () => ProfileRepo.getProjectProfile('Tower', 'Floor 1')

beforeEach(async () => {
  // The platform comes first, since creating the project writes to it, and the user comes before
  // the project, which takes from the user whether it stays on the phone.
  platform = useMemoryPlatform()
  setCurrentUser({ isLocal: true })
  await ProjectRepo.createProject({ Name: 'Tower' })
})

describe('saving a job', () => {
  test('gives it an identity once, and tells the caller what was written', async () => {
    const job = newJob()
    await ProfileRepo.createProfile(job)
    const { Id } = job
    expect(Id).toMatch(/^[\da-f-]{36}\d{13}$/)
    // Read from the caller's object, not from storage: createProfile fills these fields in on the
    // job it is given. The second save below then finds the Id and keeps it.
    expect(job).toMatchObject({ IsLock: false, createdBy: '-', ModifiedOn: expect.any(Number) })
    await ProfileRepo.createProfile(job)
    expect((await readStored()).Id).toBe(Id)
  })

  test.each([
    ['stays locked for a manager in a synchronised project', true, 'ann@example.com', manager],
    [
      "is an operator's own and unlocked",
      false,
      'bob@example.com',
      { ...manager, role: Role.OPERATOR, Email: 'bob@example.com' },
    ],
  ])('a locked job %s', async (_, IsLock, createdBy, user) => {
    setCurrentUser(user)
    // Needed for the first row: in the Tower of beforeEach even a manager's job ends up unlocked,
    // as a test below shows.
    await ProjectRepo.createProject({ Name: 'Tower' })
    const job = { ...newJob(), createdBy: 'somebody' }
    await ProfileRepo.createProfile(job)
    expect(await readStored()).toMatchObject({ IsLock, createdBy })
  })

  // IsLocal decides: a job that only the phone has gets the user's address as its creator, while
  // one that others have too keeps what it says, even a mere "-".
  test.each([
    ['which only this phone has', true, 'ann', 'ann@example.com'],
    ['of a colleague', false, 'joe@example.com', 'joe@example.com'],
    ['of nobody by name that all have', false, '-', '-'],
  ])('who changes a job %s', async (_, IsLocal, createdBy, creator) => {
    setCurrentUser(manager)
    await ProfileRepo.createProfile({ ...newJob(), IsLocal, createdBy })
    expect((await readStored()).createdBy).toBe(creator)
  })

  test('a manager cannot lock a job of a project that stays on the phone', async () => {
    setCurrentUser(manager)
    const job = newJob()
    await ProfileRepo.createProfile(job)
    expect(job.IsLock).toBe(false)
  })

  test('writes thousands of labels only when the range changed', async () => {
    const job = newJob()
    await ProfileRepo.createProfile(job)
    const [labels, current] = await readLabels()
    expect([labels!.length, labels!.at(-1), current]).toEqual([5000, 'A-5000', 'A-0001'])

    // Puts the job at its seventh label, as if six were done. A save that wrote the labels anew
    // would set it back to A-0001.
    await storage.writeFile({ CurrentLabel: 'A-0007' }, ActionFileType.CURRENTLABEL, path)
    const written: string[][] = []
    platform.files = watchFiles(platform.files, ({ isChange, paths }) => {
      if (isChange) written.push(paths)
    })
    await ProfileRepo.createProfile(job)
    expect(written).toEqual([[`${folder}/jobsettings.json`]])
    expect((await readLabels())[1]).toBe('A-0007')

    // The rows build on each other, as job and storage go on from one to the next. A-0007 lies
    // within the ranges up to A-6000 and A-0009 and stays; the range up to A-0005 no longer has
    // it, so the job begins again at A-0001.
    for (const [End, label] of [
      ['A-6000', 'A-0007'],
      ['A-0009', 'A-0007'],
      ['A-0005', 'A-0001'],
    ] as const) {
      job.LabelScheme.End = End
      await ProfileRepo.createProfile(job)
      const [changed, next] = await readLabels()
      expect([changed!.at(-1), next]).toEqual([End, label])
    }
  })

  const imported = (DataArray: string[]) => ({
    LabelSchmeType: LabelSchemeType.IMPORTLABEL,
    Start: DataArray[0],
    End: DataArray.at(-1),
    DataArray,
  })

  // Each row starts from X, Y, Z with Y next. If the new list still has Y, it stays next, even
  // when it moves from second to third place. If Y is gone but its neighbours X and Z remain, what
  // stands between them, Y2, takes its place. With nothing in common the job starts at the first
  // label, A, and not at B in the same place.
  test.each([
    ['goes on at its label when the list is corrected', ['X', 'Y2', 'Y', 'Z'], 'Y'],
    ['goes on at its label when that one is corrected', ['X', 'Y2', 'Z'], 'Y2'],
    ['stays at its label in a list that got longer', ['W', 'X', 'Y', 'Z', 'Q'], 'Y'],
    ['begins anew with another list', ['A', 'B', 'C'], 'A'],
  ])('a job with imported labels %s', async (_, labels, current) => {
    await ProfileRepo.createProfile(newJob(imported(['X', 'Y', 'Z'])))
    await storage.writeFile({ CurrentLabel: 'Y' }, ActionFileType.CURRENTLABEL, path)
    await ProfileRepo.createProfile(newJob(imported(labels)))
    expect(await readLabels()).toEqual([labels, current])
  })

  test('keeps the imported labels when the record has lost them', async () => {
    await ProfileRepo.createProfile(newJob(imported(['X', 'Y', 'Z'])))
    // Start and End still say X and Z while the list is empty. That counts as a loss and not as a
    // correction, so the stored labels stay.
    await ProfileRepo.createProfile(newJob({ ...imported(['X', 'Y', 'Z']), DataArray: [] }))
    expect(await readLabels()).toEqual([['X', 'Y', 'Z'], 'X'])
  })

  test.each([
    ['the label list', 'Label.json'],
    ['the new range', 'apply'],
  ])('changes nothing when the phone fails at %s', async (_, fault) => {
    const job = newJob()
    await ProfileRepo.createProfile(job)
    await storage.writeFile({ CurrentLabel: 'A-0007' }, ActionFileType.CURRENTLABEL, path)
    const before = [await readStored(), await readLabels()]
    const { files } = platform
    platform.files = watchFiles(files, ({ name, paths }) => {
      // A fault is either the name of an operation, such as apply, or the end of a path that is
      // read. The first row thus fails while the old labels are read, the second when the changes
      // are applied.
      if (name === fault || (name === 'readText' && paths[0]!.endsWith(fault)))
        throw new Error('EIO')
    })
    job.LabelScheme.End = 'A-0009'
    await expect(ProfileRepo.createProfile(job)).rejects.toThrow('EIO')
    // Put back before the comparison, which reads the label list itself and would otherwise meet
    // the same fault.
    platform.files = files
    expect([await readStored(), await readLabels()]).toEqual(before)
  })

  test('leaves an ad hoc job at its label', async () => {
    const job = newJob({ LabelSchmeType: LabelSchemeType.ADHOCLABEL })
    await ProfileRepo.createProfile(job)
    expect(await readLabels()).toEqual([[], ''])
    // A typed label stands in no list, since that of an ad hoc job is empty. The rule that sends a
    // job back to its first label when the list lacks the current one must not apply here.
    await storage.writeFile({ CurrentLabel: 'Rack 7' }, ActionFileType.CURRENTLABEL, path)
    await ProfileRepo.createProfile({ ...job, Operator: 'Ann' })
    expect(await readLabels()).toEqual([[], 'Rack 7'])
  })

  test('keeps the job when its range gives no labels', async () => {
    // The range runs backwards and gives no labels. The settings are saved all the same, without a
    // label file.
    await ProfileRepo.createProfile(newJob({ Start: 'A-2', End: 'A-1' }))
    expect(await readStored()).toBeDefined()
    expect(await platform.files.exists(`${folder}/Label.json`)).toBe(false)
  })

  test.each([
    ['an imported list', { LabelSchmeType: LabelSchemeType.IMPORTLABEL }, ['X', 'Z'], 'X'],
    ['no labels for ad hoc jobs', { LabelSchmeType: LabelSchemeType.ADHOCLABEL }, [], ''],
  ])('stores %s', async (_, scheme, labels, current) => {
    // Both rows get the same list. The imported one is stored as it stands, with no Y filled in
    // between X and Z; the ad hoc job ignores it.
    const ends = { Start: 'X', End: 'Z', DataArray: ['X', 'Z'] }
    await ProfileRepo.createProfile(newJob({ ...scheme, ...ends }))
    expect(await readLabels()).toEqual([labels, current])
  })

  test('does not take a job without a name', async () => {
    await expect(ProfileRepo.createProfile({ ...newJob(), ProfileName: '' })).rejects.toBeDefined()
    expect(await ProfileRepo.getDataWithProjectID_ex('Tower')).toEqual([])
  })
})

describe('a job from the cloud', () => {
  // The second argument of createProfile marks the job as coming from the cloud. What is returned
  // is read back from storage, so a test sees whether the cloud's copy was taken or the phone's
  // was kept.
  const fromCloud = async (changes: Partial<ProjectProfileModel>, scheme?: Partial<LabelModel>) => {
    const job = { ...newJob(scheme), Id: 'cloud', IsLocal: false, ...changes }
    await ProfileRepo.createProfile(job, true)
    return readStored()
  }

  test.each([
    ['as old as', 0],
    ['without a time beside', undefined],
  ])("%s the phone's copy changes nothing", async (_, difference) => {
    const job = newJob()
    await ProfileRepo.createProfile(job)
    const stored = await readStored()
    // A missing time is passed on as undefined, since adding to it would give NaN. The cloud's
    // copy has to be newer to win; an equal time is not enough.
    const time = difference === undefined ? difference : job.jobModificationTime! + difference
    expect(await fromCloud({ jobModificationTime: time })).toEqual(stored)
  })

  test.each([
    ['where the phone is', { CurrentLabel: 'A-0100' }, {}, 'A-0100'],
    ['where the cloud is when the phone has no label', { CurrentLabel: '' }, {}, 'A-0001'],
    [
      'without a label when labels are ad hoc',
      { CurrentLabel: 'A-0100' },
      { LabelSchmeType: LabelSchemeType.ADHOCLABEL },
      '',
    ],
  ])('goes on %s', async (_, onPhone, inCloud, label) => {
    await ProfileRepo.createProfile(newJob(onPhone))
    // A second ahead, so that the cloud's copy is surely newer than the one just saved.
    const jobModificationTime = Date.now() + 1000
    const stored = await fromCloud({ jobModificationTime }, inCloud)
    expect(stored).toMatchObject({ Id: 'cloud', jobModificationTime })
    expect(stored.LabelScheme.CurrentLabel).toBe(label)
  })

  test('with more labels leaves the tests at theirs', async () => {
    await ProfileRepo.createProfile(newJob())
    await storage.writeFile({ CurrentLabel: 'A-0100' }, ActionFileType.CURRENTLABEL, path)
    // Here the progress stands in its own file and not in the job's scheme, and it must outlast a
    // new list of 6000 labels.
    await fromCloud({ jobModificationTime: Date.now() + 1000 }, { End: 'A-6000' })
    const [labels, current] = await readLabels()
    expect([labels!.length, current]).toEqual([6000, 'A-0100'])
  })

  test('replaces the current job when it is that one', async () => {
    setCurrentProfile(newJob())
    // The phone has stored no such job, so even a time of 5 is accepted. The 6 below is newer than
    // that and is stored too, but the current job has another name by then and keeps the
    // template's operator.
    await fromCloud({ jobModificationTime: 5, Operator: 'Bob' })
    expect(CurrentProfile.Operator).toBe('Bob')
    setCurrentProfile({ ...newJob(), ProfileName: 'Another' })
    await fromCloud({ jobModificationTime: 6, Operator: 'Cid' })
    expect(CurrentProfile.Operator).toBe('Default')
  })
})

describe('the jobs of a project', () => {
  beforeEach(async () => {
    for (const ProfileName of ['One', 'Two']) {
      await ProfileRepo.createProfile({ ...newJob(), ProfileName })
    }
  })

  const listNames = async () =>
    (await ProfileRepo.getDataWithProjectID_ex('Tower')).map(job => job.ProfileName)

  test('are listed beside folders without a job, and beside a broken one', async () => {
    await platform.files.makeFolder('Marvex/Projects/Tower/Empty')
    await platform.files.write('Marvex/Projects/Tower/Broken/jobsettings.json', '{')
    expect(await listNames()).toEqual(['One', 'Two'])
    // Two jobs with 5000 labels each: the total follows from the labels, as nothing has been
    // tested. The broken job adds nothing.
    expect(await ProjectRepo.getTotalTestResultCountForProject('Tower')).toBe(10_000)
    expect(JSON.stringify(await new LoggerManager().getAll())).toContain('Broken')
    await expect(ProfileRepo.getDataWithProjectID_ex('Missing')).rejects.toBeDefined()
  })

  test('can be renamed to what is free', async () => {
    // The new name comes first, then the old one. A job that does not exist gives false, while a
    // new name that is taken rejects; neither changes a job.
    expect(await ProfileRepo.update_ProfileName('Three', 'Missing', 'Tower')).toBe(false)
    await expect(ProfileRepo.update_ProfileName('Two', 'One', 'Tower')).rejects.toBeDefined()
    expect(await listNames()).toEqual(['One', 'Two'])
    expect(await ProfileRepo.update_ProfileName('Three', 'One', 'Tower')).toBe(true)
    const stored = await storage.readFile(ActionFileType.JOBSETTING, {
      ProjectName: 'Tower',
      ProfileName: 'Three',
    })
    expect(stored.ProfileName).toBe('Three')
  })

  test('are renamed with their files and the entries for the cloud, or not at all', async () => {
    const rename = () => ProfileRepo.update_ProfileName('Three', 'One', 'Tower')
    expect(await failAtEachOperation(platform, rename)).toBeGreaterThan(1)
    expect(await listNames()).toEqual(['Three', 'Two'])
    const entries = await readAll(platform.files, 'Marvex/QueueLogs')
    // Entries need not have Data, hence the optional access. The old folder and the settings file
    // at its new place must both be among the paths; further entries are allowed.
    expect(Object.values(entries).map(text => JSON.parse(text).Data?.Path)).toEqual(
      expect.arrayContaining(['Projects/Tower/One', 'Projects/Tower/Three/jobsettings.json']),
    )
  })

  test('are deleted by name only', async () => {
    // An empty list is no error and deletes nothing. An empty job or project name rejects, and
    // both jobs must still be there before the real deletion.
    await ProfileRepo.deleteWithID([], 'Tower')
    await expect(ProfileRepo.deleteWithID([''], 'Tower')).rejects.toBeDefined()
    await expect(ProfileRepo.deleteWithID(['One'], '')).rejects.toBeDefined()
    expect(await listNames()).toEqual(['One', 'Two'])
    await ProfileRepo.deleteWithID(['One'], 'Tower')
    expect(await listNames()).toEqual(['Two'])
  })
})
