/*
 * Runs the real root reducer and persistor on an in-memory platform and checks what outlives a
 * restart. Each test gets a new phone; every call of start then builds a new store on that same
 * phone, so a second call within a test plays the restart. The tests cover what is saved and
 * where, migration and unreadable copies, failed saves, and the order of pausing, purging and
 * outdating that keeps deleted data from coming back.
 */
import { legacy_createStore } from 'redux'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type MemoryPlatform, useMemoryPlatform } from '../../platform/standIns/memory'
import { createPersistor } from './persistence'
import { type AppAction, type RootState, rootReducer } from './rootReducer'

let phone: MemoryPlatform
beforeEach(() => {
  phone = useMemoryPlatform()
})
// Several tests replace console.error or the phone's set method; without this the replacements
// would leak into the next test.
afterEach(() => vi.restoreAllMocks())

/** A start of the app on what the phone has kept. */
async function start() {
  const store = legacy_createStore<RootState, AppAction>(rootReducer)
  const persistor = createPersistor(store)
  // Until this resolves the store holds only initial values, and a restore that came later would
  // overwrite what a test has dispatched.
  await persistor.restored
  return { store, persistor }
}

/**
 * Covers the plain key-value store only, not the protected one, so a credential that shows up here
 * was written to the wrong place.
 */
const textOnPhone = (): string => JSON.stringify([...phone.keyValue.values])

test('a restart brings back the settings, but not the state of the moment', async () => {
  const first = await start()
  const initial = first.store.getState()
  first.store.dispatch({ type: 'SET_LOCALIZATION', payload: 'GERMAN' })
  // Battery and toast belong to slices that are not persisted, so the expected state below differs
  // from the initial one in the language alone.
  first.store.dispatch({ type: 'SET_BATTERY_DATA', payload: { batteryPowerStatus: 'Charging' } })
  first.store.dispatch({ type: 'SHOW_TOAST', payload: { msg: 'Hello', type: 'error' } })
  // Saves at once instead of waiting for the delay of 500 ms.
  await first.persistor.flush()

  const state = (await start()).store.getState()
  expect(state).toEqual({
    ...initial,
    settingInfo: { ...initial.settingInfo, localization: 'GERMAN' },
  })
  // 17 persisted slices and 7 that start anew. The number has to change along with the reducers.
  expect(Object.keys(initial)).toHaveLength(24)
})

test('the signed-in user comes back with all credentials, of which none is readable', async () => {
  const user = {
    isLocal: false,
    Email: 'tech@site.example',
    token: 'secret-1',
    refreshToken: 'secret-2',
    oneDriveRefreshToken: 'secret-3',
    sharedURLToken: 'secret-4',
    serviceAccountPrivateKey: 'secret-5',
  }
  const first = await start()
  first.store.dispatch({ type: 'SET_USER_CLOUD_INFO', payload: user })
  await first.persistor.flush()

  expect(textOnPhone()).toContain('tech@site.example')
  expect(textOnPhone()).not.toContain('secret')
  // Equality with the whole user shows that the two halves, saved apart, are merged again on
  // reading.
  expect((await start()).store.getState().userInfo.user_cloud_info).toEqual(user)
})

// A copy without a version counts as version 0 and is migrated, but only for the one renamed
// value: 'Dual Ended' passes unchanged. A copy of version 1 is left alone even if it holds the old
// name.
test.each([
  ['an old "Loop Back"', { state: { selectedsetRef: 'Loop Back' } }, 'Loopback'],
  ['an old "Dual Ended"', { version: 0, state: { selectedsetRef: 'Dual Ended' } }, 'Dual Ended'],
  ['a current copy', { version: 1, state: { selectedsetRef: 'Loop Back' } }, 'Loop Back'],
])('%s reads %s as %s', async (_, saved, expected) => {
  phone.keyValue.values.set('root:autoConnectInfo', JSON.stringify(saved))
  // Whole slices are restored: what the copy lacks stays absent.
  expect((await start()).store.getState().autoConnectInfo).toEqual({ selectedsetRef: expected })
})

test('an unreadable slice starts anew and leaves the others alone', async () => {
  const complaint = vi.spyOn(console, 'error').mockImplementation(() => {})
  // JSON that breaks off makes the parser throw. The error is logged for this slice alone, and the
  // slice is left out of what is restored, so the language stays at its initial value.
  phone.keyValue.values.set('root:settingInfo', '{"version":1,"sta')
  phone.keyValue.values.set('root:DemoModeInfo', '{"version":1,"state":{"demoMode":true}}')
  const state = (await start()).store.getState()
  expect(state.settingInfo.localization).toBe('ENGLISH')
  expect(state.DemoModeInfo.demoMode).toBe(true)
  expect(complaint).toHaveBeenCalledOnce()
})

test('changes are on disk when the app goes to the background', async () => {
  const { store } = await start()
  store.dispatch({ type: 'SET_PROFILE_ID', payload: 'Tower 7' })
  phone.lifecycle.enterBackground()
  // The save that the background event starts hands no promise to the test, so the test polls for
  // its result.
  await vi.waitFor(() => expect(textOnPhone()).toContain('Tower 7'))
})

test('a failed save is made up for by the next one', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const { store, persistor } = await start()
  // After a start nothing counts as changed, so the one call that fails is the save of
  // profileInfo.
  vi.spyOn(phone.keyValue, 'set').mockRejectedValueOnce(new Error('disk full'))
  store.dispatch({ type: 'SET_PROFILE_ID', payload: 'Tower 7' })
  await persistor.flush()
  expect(textOnPhone()).not.toContain('Tower 7')
  // Changes another slice. The profile goes along because it was never recorded as saved and still
  // differs from what is on disk.
  store.dispatch({ type: 'SET_DEMOMODE', payload: true })
  await persistor.flush()
  expect(textOnPhone()).toContain('Tower 7')
})

test('resetting the app leaves nothing behind, on disk or in protected storage', async () => {
  const { store, persistor } = await start()
  store.dispatch({ type: 'SET_USER_CLOUD_INFO', payload: { Email: 'a@b.c', token: 'secret' } })
  store.dispatch({ type: 'SET_USER_LOGIN', payload: true })
  // Left running on purpose: the purge is queued behind this save and so removes what it writes.
  void persistor.flush()

  // Has to come before the reset. Otherwise the reset would schedule a save, and going to the
  // background would write the initial state to the emptied disk.
  persistor.pause()
  const purged = persistor.purge()
  store.dispatch({ type: 'RESET_APP_STATE' })
  phone.lifecycle.enterBackground()
  await purged
  expect(phone.keyValue.values.size + phone.credentials.values.size).toBe(0)

  // One action, two slices: both firstTimeInfo and profileInfo react to it, which the last
  // expectation checks.
  store.dispatch({ type: 'SET_FIRST_TIME', payload: false })
  persistor.persist()
  await persistor.flush()
  const state = (await start()).store.getState()
  expect(state.userInfo).toEqual({ user_cloud_info: {}, isUserLogin: false })
  expect([state.firstTimeInfo.firstTime, state.profileInfo.firstTime]).toEqual([false, false])
})

test('what is saved counts until the data that it belongs to are gone, and again once it is saved anew', async () => {
  const readProject = async () => (await start()).store.getState().profileInfo.projectProfileId
  await phone.files.write('data', 'of Tower 7')
  const { store, persistor } = await start()
  store.dispatch({ type: 'SET_PROJECT_PROFILE_ID', payload: 'Tower 7' })
  await persistor.flush()
  persistor.pause()

  const isGone = { remove: 'data' }
  // The second removal fails, so the first must not happen either: the data are still there and
  // the saved project still counts.
  await expect(persistor.outdateWith([isGone, { remove: 'missing' }])).rejects.toThrow('ENOENT')
  expect([await readProject(), await phone.files.exists('data')]).toEqual(['Tower 7', true])
  await persistor.outdateWith([isGone])
  expect([await readProject(), await phone.files.exists('data')]).toEqual(['', false])
  // A job that still becomes current is saved.
  await persistor.flush()
  expect(await readProject()).toBe('')

  // From here on saving is allowed again, but the saved copy counts only after a save in which no
  // slice has failed. The first flush fails on the profile, so a restart still finds no project;
  // the second one completes the copy.
  store.dispatch({ type: 'SET_PROJECT_PROFILE_ID', payload: 'Local Default' })
  persistor.persist()
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(phone.keyValue, 'set').mockRejectedValueOnce(new Error('disk full'))
  await persistor.flush()
  expect(await readProject()).toBe('')
  await persistor.flush()
  expect(await readProject()).toBe('Local Default')
})
