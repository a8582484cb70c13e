import { beforeEach, describe, expect, test } from 'vitest'
import { ProfileType } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { ProjectProfileModel } from '../core/records'
import { store } from '../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { watchFiles } from '../platform/standIns/watchedFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { persistCurrentLabel } from '../testRun/labelAdvance'
import {
  changeCurrentlyActiveProjectAndProfile,
  followRename,
  getLastUsedJob,
  isSameTesterKind,
  LAST_USED_JOB_KEY,
  saveCurrentJob,
} from './currentJob'
import { copyTemplateJob } from './templateJobs'

let platform: MemoryPlatform

beforeEach(() => {
  platform = useMemoryPlatform()
})

const jobOf = (ProfileType: ProfileType, ProfileName = `${ProfileType} job`) =>
  Object.assign(new ProjectProfileModel(), {
    ProfileName,
    ProfileType,
    Project: { Name: 'Tower 7' },
  })

const makeCurrent = (type: ProfileType, project = 'Tower 7') =>
  changeCurrentlyActiveProjectAndProfile(store.dispatch, project, jobOf(type))

const remembered = () => JSON.parse(platform.keyValue.values.get(LAST_USED_JOB_KEY)!)

test('the first current job is known to the store, the record and the last used jobs', async () => {
  await makeCurrent(ProfileType.MMF)
  expect(store.getState().profileInfo).toMatchObject({
    projectProfileId: 'Tower 7',
    currentProfileId: 'MMF job',
  })
  expect(CurrentProfile.ProfileName).toBe('MMF job')
  const { MMProject, MMJob, ...others } = remembered()
  expect([MMProject, MMJob]).toEqual(['Tower 7', 'MMF job'])
  expect(Object.values(others)).toEqual(Array(10).fill(''))
})

test('the next start opens the job that was chosen or renamed last, however soon it comes', async () => {
  const nextJob = () => {
    const { state } = JSON.parse(platform.keyValue.values.get('root:profileInfo')!)
    return `${state.projectProfileId}: ${state.currentProfileId}`
  }
  await makeCurrent(ProfileType.MMF)
  expect(nextJob()).toBe('Tower 7: MMF job')
  await makeCurrent(ProfileType.SMF, 'Tower 8')
  expect(nextJob()).toBe('Tower 8: SMF job')
  await followRename({ from: { ProjectName: 'Tower 8' }, to: { ProjectName: 'Harbour' } })
  expect(nextJob()).toBe('Harbour: SMF job')
})

test.each([
  [ProfileType.LCU, 'CU'],
  [ProfileType.LPCU, 'CU'],
  [ProfileType.CUPOE, 'CUPOE'],
  [ProfileType.MPOF, 'MPO'],
  [ProfileType.ATF, 'AT'],
])('a job of type %s is remembered for %s testers, and the others stay', async (type, kind) => {
  const before = { SMProject: 'Old', SMJob: 'Old job', extra: 1 }
  platform.keyValue.values.set(LAST_USED_JOB_KEY, JSON.stringify(before))
  await makeCurrent(type)
  expect(remembered()).toMatchObject({
    ...before,
    [`${kind}Project`]: 'Tower 7',
    [`${kind}Job`]: `${type} job`,
  })
  expect(await getLastUsedJob(type)).toEqual({ projectName: 'Tower 7', jobName: `${type} job` })
})

test('what is remembered can be unreadable, and two changes at once both count', async () => {
  platform.keyValue.values.set(LAST_USED_JOB_KEY, '{"MMProject":')
  expect(await getLastUsedJob(ProfileType.MMF)).toEqual({ projectName: '', jobName: '' })
  await Promise.all([makeCurrent(ProfileType.MMF), makeCurrent(ProfileType.SMF, 'Tower 8')])
  expect(remembered()).toMatchObject({ MMProject: 'Tower 7', SMProject: 'Tower 8' })
})

test('a job becomes current although it cannot be remembered', async () => {
  platform.keyValue.get = () => Promise.reject(new Error('locked'))
  await makeCurrent(ProfileType.SMF)
  expect(CurrentProfile.ProfileName).toBe('SMF job')
})

test('a connect makes a job current without remembering it', async () => {
  const job = jobOf(ProfileType.MMF)
  await changeCurrentlyActiveProjectAndProfile(store.dispatch, 'Tower 7', job, {
    isRemembered: false,
  })
  expect(CurrentProfile.ProfileName).toBe('MMF job')
  expect(platform.keyValue.values.has(LAST_USED_JOB_KEY)).toBe(false)
})

describe('saving the current job', () => {
  const path = { ProjectName: 'Tower 7', ProfileName: 'Floor' }
  const readStored = () => ProfileRepo.getProjectProfile(path.ProjectName, path.ProfileName)

  beforeEach(async () => {
    const job = copyTemplateJob(ProfileType.LPCU)!
    job.ProfileName = path.ProfileName
    job.Project.Name = path.ProjectName
    setCurrentProfile(job)
    await saveCurrentJob({}, { isQueued: false })
  })

  test('changes it in memory and on disk, and tells the cloud unless asked not to', async () => {
    await saveCurrentJob({ Operator: 'Ann' }, { isQueued: false })
    expect(await platform.files.exists('Marvex/QueueLogs')).toBe(false)
    await saveCurrentJob({ Operator: 'Bob' })
    expect(await platform.files.list('Marvex/QueueLogs')).toHaveLength(1)
    expect(CurrentProfile.Operator).toBe('Bob')
    const { Id, Operator, jobModificationTime } = await readStored()
    expect(CurrentProfile).toMatchObject({ Id, Operator, jobModificationTime })
  })

  test('lets the later of two quick changes count', async () => {
    const first = saveCurrentJob({ Operator: 'Ann', IsSimplex: true })
    await Promise.all([first, saveCurrentJob({ Operator: 'Bob' })])
    const changed = { Operator: 'Bob', IsSimplex: true }
    expect([CurrentProfile, await readStored()]).toMatchObject([changed, changed])
  })

  test('never goes back to the earlier of two quick changes', async () => {
    const operators = new Set<unknown>()
    platform.files = watchFiles(platform.files, ({ isChange }) => {
      if (isChange) operators.add(CurrentProfile.Operator)
    })
    await Promise.all([saveCurrentJob({ Operator: 'Ann' }), saveCurrentJob({ Operator: 'Bob' })])
    expect([...operators]).toEqual(['Bob'])
  })

  test('keeps what another save is still writing', async () => {
    const isWrittenFirst = true
    const slow = saveCurrentJob({ Operator: 'Ann' }, { isWrittenFirst })
    const isQuick = saveCurrentJob({ IsSimplex: true }, { isWrittenFirst })
    await Promise.all([slow, isQuick, persistCurrentLabel('A-0007', CurrentProfile)])
    const changed = { Operator: 'Ann', IsSimplex: true, LabelScheme: { CurrentLabel: 'A-0007' } }
    expect([CurrentProfile, await readStored()]).toMatchObject([changed, changed])
  })

  test('leaves a job alone that became current in the meantime', async () => {
    const saving = saveCurrentJob({ Operator: 'Ann' })
    setCurrentProfile(jobOf(ProfileType.MMF))
    await saving
    expect(CurrentProfile.ProfileName).toBe('MMF job')
    expect((await readStored()).Operator).toBe('Ann')
  })

  test.each([
    [true, 'Default'],
    [false, 'Ann'],
  ])('fails when it cannot be written; written first: %s', async (isWrittenFirst, operator) => {
    platform.files = watchFiles(platform.files, ({ isChange }) => {
      if (isChange) throw new Error('full')
    })
    await expect(saveCurrentJob({ Operator: 'Ann' }, { isWrittenFirst })).rejects.toBeDefined()
    expect(CurrentProfile.Operator).toBe(operator)
  })
})

test('both copper types are for the same testers', () => {
  expect(isSameTesterKind(ProfileType.LCU, ProfileType.LPCU)).toBe(true)
  expect(isSameTesterKind(ProfileType.LCU, ProfileType.CUPOE)).toBe(false)
})
