import { beforeEach, describe, expect, test } from 'vitest'
import { ActionFileType, LabelSchemeType, ProfileType } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { deepCopy } from '../core/json'
import { store } from '../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { readAll, watchFiles } from '../platform/standIns/watchedFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { StorageManager } from '../storage/storageManager'
import { saveCurrentJob } from './currentJob'
import { createDefaultData } from './defaultData'
import { bringBackLostJob, leaveLostJob, lostJob, reopenJob } from './lostJob'
import { copyProjectAs } from './projectActions'
import { copyTemplateJob } from './templateJobs'

const path = { ProjectName: 'Tower', ProfileName: 'Floor' }
const folder = 'Marvex/Projects/Tower/Floor'
const file = `${folder}/jobsettings.json`
const storage = new StorageManager()
let platform: MemoryPlatform

beforeEach(async () => {
  platform = useMemoryPlatform()
  lostJob.set(undefined)
  await createDefaultData()
  await ProjectRepo.createProject({ Name: 'Tower' })
  const job = copyTemplateJob(ProfileType.SMF)!
  Object.assign(job, { ProfileName: 'Floor', Project: { ...job.Project, Name: 'Tower' } })
  job.Limit.ShortLoss = 1.5
  await ProfileRepo.createProfile(job)
  for (const [label, ShortLoss, time, mark = ''] of [
    ['A-0001', 1.5, 1000],
    ['A-0002', 2.5, 2000],
    // Of a reference cord, which has a limit of its own.
    ['Cord', 0.2, 3000, '$&TRC Test'],
  ] as const) {
    const tested = { ...deepCopy(job), Limit: { ...job.Limit, ShortLoss } }
    const ID = `F1$&${label}$&Pass$&3$&${time}$&1000${mark}`
    await storage.writeFile(
      { ID, Id: label, ProjectProfileDetail: tested },
      ActionFileType.TESTRESULT,
      path,
    )
  }
  await storage.writeFile({ CurrentLabel: 'A-0003' }, ActionFileType.CURRENTLABEL, path)
})

const lose = {
  lost: () => platform.files.remove(file),
  broken: () => platform.files.write(file, '{"Version":1,'),
}

describe.each(['lost', 'broken'] as const)('a job whose file is %s', kind => {
  beforeEach(() => lose[kind]())

  test('keeps nobody from copying its project', async () => {
    await copyProjectAs('Copy', 'Tower', true, {})
    const copy = await ProfileRepo.getProjectProfile('Copy', 'Floor')
    expect(copy).toMatchObject({ ProfileType: ProfileType.SMF, Limit: { ShortLoss: 2.5 } })
    expect(await ProjectRepo.getAllTestedCount('Copy')).toBe(2)
  })

  test('stays listed and counted', async () => {
    const jobs = await ProfileRepo.listAll('Tower')
    expect(jobs).toEqual([{ ...path, record: undefined }])
    expect(await ProjectRepo.getTotalTestResultCountForProject('Tower')).toBe(5000)
    expect(await ProjectRepo.getAllTestedCount('Tower')).toBe(2)
  })

  test('gives way to another one at the start, and changes by nothing but the user', async () => {
    const before = await readAll(platform.files)
    await reopenJob(path)
    expect(CurrentProfile.ProfileName).toBe('MM Fiber Certification')
    expect(lostJob.read()).toEqual({ ...path, canReturn: true })
    expect(await readAll(platform.files)).toEqual(before)
    // The next start must not go back to it unasked.
    await leaveLostJob()
    expect(store.getState().profileInfo.currentProfileId).toBe('MM Fiber Certification')
  })

  test('comes back as it was last tested, and goes on at its label', async () => {
    const text = await platform.files.readText(file).catch(() => undefined)
    await bringBackLostJob(path)
    expect(CurrentProfile).toMatchObject({ ProfileName: 'Floor', Project: { Name: 'Tower' } })
    const stored = await ProfileRepo.getProjectProfile('Tower', 'Floor')
    expect(stored).toMatchObject({ ProfileType: ProfileType.SMF, Limit: { ShortLoss: 2.5 } })
    const { CurrentLabel } = await storage.readFile(ActionFileType.CURRENTLABEL, path)
    expect([CurrentLabel, stored.LabelScheme.CurrentLabel]).toEqual(['A-0003', 'A-0003'])
    expect(await platform.files.readText(`${file}.broken`).catch(() => undefined)).toBe(text)
  })
})

test.each([
  { LabelSchmeType: LabelSchemeType.SIMPLELABEL, Start: 'R-1', End: 'R-9' },
  { LabelSchmeType: LabelSchemeType.IMPORTLABEL, Start: 'N', End: 'Q', DataArray: ['N', 'P', 'Q'] },
  { LabelSchmeType: LabelSchemeType.ADHOCLABEL, Start: '', End: '', DataArray: [] },
])('a job that comes back keeps the labels that it got after its last test: %o', async scheme => {
  const job = await ProfileRepo.getProjectProfile('Tower', 'Floor')
  await ProfileRepo.createProfile({ ...job, LabelScheme: { ...job.LabelScheme, ...scheme } })
  await storage.writeFile({ CurrentLabel: 'P' }, ActionFileType.CURRENTLABEL, path)
  const labels = await storage.readFile(ActionFileType.LABELS, path)
  await platform.files.remove(file)
  await bringBackLostJob(path)
  expect(CurrentProfile.LabelScheme).toMatchObject({ ...scheme, CurrentLabel: 'P' })
  expect(await storage.readFile(ActionFileType.LABELS, path)).toEqual(labels)
})

test('an imported list of labels is stored with its job, not in each result, and comes back', async () => {
  const { IMPORTLABEL } = LabelSchemeType
  const DataArray = ['N', 'Patch panel', 'Q']
  const scheme = { LabelSchmeType: IMPORTLABEL, Start: 'N', End: 'Q', DataArray }
  const job = await ProfileRepo.getProjectProfile('Tower', 'Floor')
  const tested = { ...job, LabelScheme: { ...job.LabelScheme, ...scheme } }
  await ProfileRepo.createProfile(tested)
  const result = { ID: 'F1$&N$&Pass$&3$&3000$&1000', Id: 'N', ProjectProfileDetail: tested }
  await storage.writeFile(result, ActionFileType.TESTRESULT, path)
  const results = Object.values(await readAll(platform.files, `${folder}/TestResults`))
  expect(results).toHaveLength(4)
  expect(results.join()).not.toContain('Patch panel')
  await platform.files.remove(file)
  await bringBackLostJob(path)
  expect(CurrentProfile.LabelScheme).toMatchObject(scheme)
})

test('a job that is only hard to read is opened again, not replaced', async () => {
  const { files } = platform
  platform.files = watchFiles(files, ({ name, paths }) => {
    if (name === 'readText' && paths[0] === file) throw new Error('EIO')
  })
  await reopenJob(path)
  await expect(bringBackLostJob(path)).rejects.toThrow('EIO')
  expect(lostJob.read()).toMatchObject(path)
  platform.files = files
  await bringBackLostJob(path)
  expect(CurrentProfile).toMatchObject({ ProfileName: 'Floor', Limit: { ShortLoss: 1.5 } })
})

test('a job that is gone with its folder cannot return', async () => {
  await platform.files.remove('Marvex/Projects/Tower')
  await reopenJob(path)
  expect(lostJob.read()).toEqual({ ...path, canReturn: false })
})

test('the job that the app has built in does not replace the stored one of its name', async () => {
  const builtIn = { ...CurrentProfile, Id: undefined, Operator: 'Nobody' }
  const { Project, ProfileName } = copyTemplateJob(ProfileType.MMF)!
  const read = () => ProfileRepo.getProjectProfile(Project.Name, ProfileName)
  const { Id, Limit } = await read()
  setCurrentProfile({ ...builtIn, Project, ProfileName, Limit: { ...Limit, ShortLoss: 9 } })
  await saveCurrentJob({ IsSimplex: true })
  expect(await read()).toMatchObject({ Id, Limit, IsSimplex: true })
})
