import { legacy_createStore } from 'redux'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CurrentProfile } from '../core/currentProfile'
import { createPersistor } from '../core/state/persistence'
import { persistor, rootReducer, store } from '../core/store'
import { setPlatform } from '../platform/platform'
import { createMemoryPlatform, type MemoryPlatform } from '../platform/standIns/memory'
import { watchFiles } from '../platform/standIns/watchedFiles'
import { changeCurrentlyActiveProjectAndProfile } from '../projects/currentJob'
import { lostJob } from '../projects/lostJob'
import { copyTemplateJob } from '../projects/templateJobs'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { resetApplication } from '../settings/resetApp'
import { runStartup } from './startup'

let phone: MemoryPlatform

async function start(): Promise<void> {
  const ready = vi.fn()
  void runStartup().then(ready)
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(1500)
    expect(ready).toHaveBeenCalled()
  })
}

/** The app ends and begins anew with what the phone has kept. */
async function restart(): Promise<void> {
  const next = legacy_createStore(rootReducer)
  const saved = createPersistor(next)
  await saved.restored
  saved.pause()
  lostJob.set(undefined)
  store.dispatch({ type: 'RESET_APP_STATE' })
  store.dispatch({ type: 'RESTORE_SAVED_STATE', payload: next.getState() })
  await start()
}

/** A phone on which a technician works in a project of his own. */
async function work(): Promise<void> {
  phone = createMemoryPlatform()
  setPlatform(phone)
  store.dispatch({ type: 'RESET_APP_STATE' })
  lostJob.set(undefined)
  await start()
  store.dispatch({ type: 'SET_FIRST_TIME', payload: false })
  await ProjectRepo.createProject({ Name: 'Tower' })
  const job = copyTemplateJob('SMF')!
  Object.assign(job, { ProfileName: 'Roof', Project: { ...job.Project, Name: 'Tower' } })
  await ProfileRepo.createProfile(job)
  await changeCurrentlyActiveProjectAndProfile(store.dispatch, 'Tower', job)
  // The store of this file has known other phones.
  await persistor.outdateWith([])
  await persistor.flush()
}

/** Has operations on files and settings fail by their number; answers how many there were. */
function failAt(isFailing: (index: number) => boolean): { end(): number } {
  const { files, keyValue, credentials } = phone
  let count = 0
  const watch = () => {
    if (isFailing(count++)) throw new Error('EIO')
  }
  const watched = (values: typeof keyValue) =>
    new Proxy(values, {
      get: (_, name: 'set') => async (key: string, value: string) => {
        watch()
        return values[name](key, value)
      },
    })
  phone.files = watchFiles(files, watch)
  phone.keyValue = watched(keyValue)
  phone.credentials = watched(credentials)
  return {
    end() {
      Object.assign(phone, { files, keyValue, credentials })
      return count
    },
  }
}

const describe = async () => ({
  projects: await ProjectRepo.getAllProjectNames(),
  jobs: (await ProfileRepo.getDataWithProjectID_ex('Local Default')).length,
  current: [CurrentProfile.Project.Name, CurrentProfile.ProfileName, CurrentProfile.Id !== ''],
  lost: lostJob.read(),
})

const old = {
  projects: ['Local Default', 'Tower'],
  jobs: 4,
  current: ['Tower', 'Roof', true],
  lost: undefined,
}
const asNew = {
  projects: ['Local Default'],
  jobs: 4,
  current: ['Local Default', 'MM Fiber Certification', true],
  lost: undefined,
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(() => {
  vi.useRealTimers()
})

test('an app that was reset starts as a new one', async () => {
  await work()
  expect(await describe()).toEqual(old)
  expect(await resetApplication()).toBe(true)
  await vi.advanceTimersByTimeAsync(1500)
  expect(phone.lifecycle.restarts).toBe(1)
  await restart()
  expect(await describe()).toEqual(asNew)
})

/** Of the operations, most of which make the new data. */
const next = (index: number): number => index + (index < 6 ? 1 : 5)

test('an app that ends at any moment of the reset has all its data or starts as a new one', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const found = []
  for (let end = 0, isCut = true; isCut; end = next(end)) {
    await work()
    const failing = failAt(index => index >= end)
    await resetApplication()
    isCut = failing.end() > end
    await restart()
    found.push(await describe())
  }
  const kept = found.filter(({ projects }) => projects.includes('Tower')).length
  expect(kept).toBeGreaterThan(0)
  expect(found).toEqual(found.map((_, index) => (index < kept ? old : asNew)))
})

test('after any single failure the user can go on, with all data or none, and reset the app again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  for (let failed = 0, hasFailed = true; hasFailed; failed = next(failed)) {
    await work()
    const failing = failAt(index => index === failed)
    const isReset = await resetApplication()
    hasFailed = failing.end() > failed
    await persistor.flush()
    await restart()
    const found = await describe()
    const isOld = !isReset && found.projects.includes('Tower')
    expect(found, `failed at ${failed}`).toEqual(isOld ? old : asNew)
    expect(await resetApplication()).toBe(true)
    await restart()
    expect(await describe()).toEqual(asNew)
  }
})
