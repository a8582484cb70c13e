import { beforeEach, describe, expect, test } from 'vitest'
import { ActionFileType, AppVersion } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { store } from '../core/store'
import { createMemoryFiles } from '../platform/standIns/filesMemory'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { readAll, watchFiles } from '../platform/standIns/watchedFiles'
import { mergeMissingKeys } from '../projects/defaultUpgrade'
import { lostJob, reopenJob } from '../projects/lostJob'
import { initializeDefaultFiberLimits } from '../projects/templateJobs'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { readProjectSettings } from '../repositories/projectSettings'
import { StorageManager } from '../storage/storageManager'
import { checkAppVersionAndSyncDefaultProfiles, firstTimeLoding } from './firstRun'

let platform: MemoryPlatform

const folder = 'Marvex/Projects/Local Default'
const copper = `${folder}/Copper Test/jobsettings.json`
const path = { ProjectName: 'Local Default', ProfileName: 'MM Fiber Certification' }
const jobNames = [
  'AT Fiber Certification',
  'Copper Test',
  'MM Fiber Certification',
  'SM Fiber Certification',
]

beforeEach(async () => {
  platform = useMemoryPlatform()
  store.dispatch({ type: 'RESET_APP_STATE' })
  await initializeDefaultFiberLimits()
})

const start = async () => {
  await firstTimeLoding()
  await checkAppVersionAndSyncDefaultProfiles()
  const { projectProfileId, currentProfileId } = store.getState().profileInfo
  await reopenJob({ ProjectName: projectProfileId, ProfileName: currentProfileId })
}
const update = async () => {
  store.dispatch({ type: 'SET_CURRENT_APP_VERSION', payload: '1.0' })
  await checkAppVersionAndSyncDefaultProfiles()
  return store.getState().appVersionInfo.currentAppVersion
}
const countQueued = async () => (await platform.files.list('Marvex/QueueLogs')).length
const listJobs = () => ProfileRepo.getDataWithProjectID_ex('Local Default')

describe('the first start', () => {
  test('makes all that the app expects to find', async () => {
    await start()
    const names = (await platform.files.list('Marvex')).map(({ name }) => name)
    expect(names.sort()).toEqual(
      [
        '.dataVersion',
        '.settings.json',
        'Labels',
        'Projects',
        'QueueLogs',
        'RecycleBin',
        'Users.json',
      ].sort(),
    )
    expect((await listJobs()).map(job => job.ProfileName)).toEqual(jobNames)
    expect(await countQueued()).toBe(5)
    const { appVersionInfo, profileInfo } = store.getState()
    expect(appVersionInfo.currentAppVersion).toBe(AppVersion.VERSION)
    expect(profileInfo.currentProfileId).toBe('MM Fiber Certification')
    const stored = await ProfileRepo.getProjectProfile('Local Default', 'MM Fiber Certification')
    expect(CurrentProfile).toEqual(stored)
    expect(stored.Limit.ShortLoss).toBe(3)
  })

  test('leaves what an earlier one made', async () => {
    await start()
    const jobs = await listJobs()
    await start()
    expect(await listJobs()).toEqual(jobs)
    expect(await countQueued()).toBe(5)
  })
})

describe('a first start that is cut short is completed at the next one', () => {
  const withoutTime = (path: string) => path.replace(/\d{13}/, 'time')
  const describeData = async () => {
    const files = Object.keys(await readAll(platform.files))
    const jobs = await listJobs()
    return {
      // Every later start writes the settings.
      files: files.filter(path => !path.endsWith('.settings.json')).map(withoutTime),
      limits: jobs.map(({ Limit }) => Limit),
      labels: await ProjectRepo.getTotalTestResultCountForProject('Local Default'),
      current: [CurrentProfile.ProfileName, CurrentProfile.Limit],
      lost: lostJob.read(),
    }
  }

  test.each([
    ['by an end of the app', true],
    ['by one failure, after which the user goes on', false],
  ])('%s, at whatever file operation', async (_, isEnd) => {
    await start()
    const expected = await describeData()
    expect(expected).toMatchObject({ labels: 20_000, lost: undefined })
    for (let failing = 0, count = Infinity; failing < count; failing++) {
      store.dispatch({ type: 'RESET_APP_STATE' })
      const { files } = Object.assign(platform, { files: createMemoryFiles() })
      count = 0
      platform.files = watchFiles(files, () => {
        const number = count++
        if (number === failing || (isEnd && number > failing)) throw new Error('EIO')
      })
      await start()
      platform.files = files
      lostJob.set(undefined)
      // The end came before anything of the state was kept.
      if (isEnd) store.dispatch({ type: 'RESET_APP_STATE' })
      await (isEnd ? start() : checkAppVersionAndSyncDefaultProfiles())
      if (!isEnd) await reopenJob(path)
      expect(await describeData(), `failed at ${failing}`).toEqual(expected)
    }
  })
})

describe('an update of the app', () => {
  beforeEach(start)

  test('makes missing jobs and completes the project settings', async () => {
    await platform.files.remove(`${folder}/Copper Test`)
    const storage = new StorageManager()
    const project = { ProjectName: 'Local Default' }
    await storage.writeFile({ createdBy: 'ann', Users: {} }, ActionFileType.PROJECTSETTING, project)
    expect(await update()).toBe(AppVersion.VERSION)
    expect((await listJobs()).map(job => job.ProfileName)).toEqual(jobNames)
    expect(await countQueued()).toBe(6)
    expect(await readProjectSettings('Local Default')).toMatchObject({
      createdBy: 'ann',
      doNotSync: false,
      projectId: '',
    })
  })

  test.each(['{"Version":1,', '{"Version":1}'])(
    'replaces a job file that holds no job, and keeps its text: %s',
    async text => {
      await platform.files.write(copper, text)
      expect(await update()).toBe(AppVersion.VERSION)
      expect((await listJobs()).map(job => job.ProfileName)).toEqual(jobNames)
      expect(await platform.files.readText(`${copper}.broken`)).toBe(text)
    },
  )

  test('leaves a job alone that it cannot read just now, and tries again next time', async () => {
    const text = await platform.files.readText(copper)
    const read = platform.files.readText.bind(platform.files)
    platform.files.readText = path =>
      path.endsWith('Copper Test/jobsettings.json') ? Promise.reject(new Error('busy')) : read(path)
    expect(await update()).toBe('1.0')
    expect(await read(copper)).toBe(text)
    platform.files.readText = read
    await checkAppVersionAndSyncDefaultProfiles()
    expect(store.getState().appVersionInfo.currentAppVersion).toBe(AppVersion.VERSION)
  })
})

test('an old limit is brought up to date once, and stays when the user sets it again', async () => {
  await start()
  const setLength = async (Length: string) => {
    const job = await ProfileRepo.getProjectProfile('Local Default', 'Copper Test')
    await ProfileRepo.createProfile({ ...job, Limit: { ...job.Limit, Length } })
  }
  const nextLength = async () => {
    await checkAppVersionAndSyncDefaultProfiles()
    return (await ProfileRepo.getProjectProfile('Local Default', 'Copper Test')).Limit.Length
  }
  // As in a backup of an earlier version, which this one brings back.
  await platform.files.remove('Marvex/.dataVersion')
  await setLength('400')
  expect(await nextLength()).toBe('120')
  await setLength('400')
  expect(await nextLength()).toBe('400')
})

test.each([
  ['a new field', { a: 1, b: { c: 2, d: 3 } }, { b: { c: 0 } }, { b: { c: 0, d: 3 }, a: 1 }],
  ['no list', { a: [1, 2] }, { a: [3] }, { a: [3] }],
  ['nothing where a value is empty', { a: { b: 1 } }, { a: null }, { a: null }],
  [
    'the length constants of today',
    { LengthConstants: { pair_1_2: 50 } },
    { LengthConstants: { pair_1_2: 48, other: 1 } },
    { LengthConstants: { pair_1_2: 50, other: 1 } },
  ],
])('a stored job takes over %s', (_, template, stored, expected) => {
  expect(mergeMissingKeys<object>(template, stored)).toEqual(expected)
})
