import { beforeEach, expect, test } from 'vitest'
import { LabelSchemeType } from '../../core/constants'
import { CurrentUser, setCurrentUser } from '../../core/current'
import { setCurrentProfile } from '../../core/currentProfile'
import type { Files } from '../../platform/files'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import { copyTemplateJob } from '../../projects/templateJobs'
import { setCloudResults } from '../combinedCounts'
import { ProfileRepo } from '../profileRepo'
import {
  getLocalCloudCombinedTestresultCountByProject,
  getLocalCloudCombinedTestresultCountByProjectProfile,
} from './combinedTestCounts'

const name = (label: string, status = 'Pass') => `F1$&${label}$&${status}$&3$&1$&1000.json`
let files: Files

/** The shared folder by path; an item's path is its id. */
const shared: Record<string, string[]> = {
  org: ['Projects'],
  'org/Projects': ['Tower'],
  'org/Projects/Tower': ['Riser', 'Loose'],
  'org/Projects/Tower/Riser': ['TestResults'],
  'org/Projects/Tower/Riser/TestResults': [name('A-0001'), name('A-0003', 'Fail*')],
  'org/Projects/Tower/Loose': [],
}
const itemsOf = (id: string) =>
  (shared[id] ?? []).map(item => ({ id: `${id}/${item}`, name: item }))
const cloud = {
  validateUserLogin: async () => true,
  getFolderList: async (id: string, wanted?: string) => ({
    files: itemsOf(id).filter(item => !wanted || item.name === wanted),
  }),
  getFileList: async (id: string) => itemsOf(id),
  getTestResultsByProjectAndProfile: async (project: string, job: string) =>
    shared[`org/Projects/${project}/${job}/TestResults`] ?? [],
}

async function createJob(jobName: string, type: LabelSchemeType, results: string[]) {
  const job = copyTemplateJob('MMF')!
  job.ProfileName = jobName
  job.Project.Name = 'Tower'
  job.LabelScheme.LabelSchmeType = type
  await ProfileRepo.createProfile(job)
  for (const result of results) {
    await files.write(`Marvex/Projects/Tower/${jobName}/TestResults/${result}`, '')
  }
  return job
}

beforeEach(async () => {
  files = useMemoryPlatform().files
  setCurrentUser({ ...CurrentUser, isLocal: false, sharedfodlerurl: 'org' })
  setCloudResults(async () => cloud)
  const results = [name('A-0001'), name('A-0002', 'Fail')]
  setCurrentProfile(await createJob('Riser', LabelSchemeType.SIMPLELABEL, results))
  await createJob('Loose', LabelSchemeType.ADHOCLABEL, [name('B')])
})

const countJob = () => getLocalCloudCombinedTestresultCountByProjectProfile('Tower', 'Riser')
const countProject = () => getLocalCloudCombinedTestresultCountByProject('Tower')

test('a result on the phone and in the cloud counts once', async () => {
  expect(await countJob()).toEqual({ Pass: 1, Fail: 1, PassBoder: 0, FailBorder: 1 })
  // The job that makes up its labels does not count beside one that knows them.
  expect(await countProject()).toEqual({ Pass: 1, Fail: 1, PassBoder: 0, FailBorder: 1 })
})

test('without the cloud a job counts what the phone has; a project says that it cannot count', async () => {
  const offline = async () => Promise.reject(new Error('No Internet Connectivity'))
  setCloudResults(async () => ({
    ...cloud,
    validateUserLogin: offline,
    getTestResultsByProjectAndProfile: offline,
  }))
  expect(await countJob()).toMatchObject({ Pass: 1, Fail: 1, FailBorder: 0 })
  await expect(countProject()).rejects.toThrow('No Internet Connectivity')
})

test('a project that the cloud does not know counts all its jobs on the phone', async () => {
  setCurrentUser({ ...CurrentUser, sharedfodlerurl: 'other' })
  expect(await countProject()).toMatchObject({ Pass: 2, Fail: 1, FailBorder: 0 })
})
