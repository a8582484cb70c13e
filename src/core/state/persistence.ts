import type { Store } from 'redux'
import type { FileChange, Files } from '../../platform/files'
import type { KeyValueStore } from '../../platform/keyValueStore'
import { platform } from '../../platform/platform'
import { SelectedSetup } from '../constants'
import type { UserInfo } from '../records'
import { listUserFields } from '../userFields'
import {
  type AppAction,
  type PersistedKey,
  type PersistedState,
  persistedKeys,
  type RootState,
} from './rootReducer'

/** Of the saved slices; older copies are migrated. */
const VERSION = 1

const SAVE_DELAY_MS = 500

const credentialFields: readonly string[] = listUserFields(({ isProtected }) => isProtected)

/** While this file is there, the saved copy belongs to data that are gone, and counts as none. */
const OUTDATED = '.savedStateIsOutdated'

const entryOf = (key: PersistedKey): string => `root:${key}`

type SavedSlice = { version?: number; state?: Record<string, unknown> }

function splitCredentials(user: UserInfo): { credentials: UserInfo; rest: UserInfo } {
  const isCredential = ([key]: [string, unknown]): boolean => credentialFields.includes(key)
  const fields = Object.entries(user)
  return {
    credentials: Object.fromEntries(fields.filter(isCredential)),
    rest: Object.fromEntries(fields.filter(field => !isCredential(field))),
  }
}

async function saveSlice(state: RootState, key: PersistedKey): Promise<void> {
  const write = (storage: KeyValueStore, slice: object): Promise<void> =>
    storage.set(entryOf(key), JSON.stringify({ version: VERSION, state: slice }))

  if (key !== 'userInfo') return write(platform.keyValue, state[key])
  const { credentials, rest } = splitCredentials(state.userInfo.user_cloud_info)
  await write(platform.credentials, credentials)
  await write(platform.keyValue, { ...state.userInfo, user_cloud_info: rest })
}

/** A missing or unreadable copy counts as none: the slice then keeps its initial value. */
async function readSlice(
  storage: KeyValueStore,
  key: PersistedKey,
): Promise<Record<string, unknown> | undefined> {
  try {
    const saved: SavedSlice | null = JSON.parse((await storage.get(entryOf(key))) ?? 'null')
    const state = saved?.state
    if (!state || typeof state !== 'object') return undefined
    const isOld = (saved.version ?? 0) < VERSION
    return isOld && state.selectedsetRef === 'Loop Back'
      ? { ...state, selectedsetRef: SelectedSetup.LL }
      : state
  } catch (error) {
    console.error(`The saved state of "${key}" cannot be read`, error)
    return undefined
  }
}

async function readSlices(): Promise<Partial<PersistedState>> {
  const slices = await Promise.all(
    persistedKeys.map(async key => [key, await readSlice(platform.keyValue, key)] as const),
  )
  const saved: Partial<PersistedState> = Object.fromEntries(slices.filter(([, slice]) => slice))
  if (saved.userInfo) {
    const credentials = await readSlice(platform.credentials, 'userInfo')
    const user_cloud_info = { ...saved.userInfo.user_cloud_info, ...credentials }
    saved.userInfo = { ...saved.userInfo, user_cloud_info }
  }
  return saved
}

interface Persistor {
  /** Resolves once the saved copy is in the store. */
  restored: Promise<void>
  /** Stops saving. */
  pause(): void
  /** Saves again. */
  persist(): void
  /** Saves the current state now. */
  flush(): Promise<void>
  /** Deletes the saved copy. */
  purge(): Promise<void>
  /**
   * Changes files that the saved copy must not outlive: all are changed and it no longer counts, or none
   * of this, also when the app ends at any moment. It counts again once the whole state has been saved.
   */
  outdateWith(changes: readonly FileChange[], files?: Files): Promise<void>
}

/** Restores the store once and saves each persisted slice after it has changed. */
export function createPersistor(store: Store<RootState, AppAction>): Persistor {
  /** What is on disk; a slice that is another record now has yet to be saved. */
  let saved: Partial<RootState> = {}
  let isOutdated = false
  let isPaused = true
  let timer: ReturnType<typeof setTimeout> | undefined
  let working: Promise<void> = Promise.resolve()

  /** Runs after all that was asked before, so that a late save cannot undo a purge. */
  const enqueue = (work: () => Promise<void>): Promise<void> => {
    const done = working.then(work)
    working = done.catch(() => {})
    return done
  }

  const stopTimer = (): void => {
    clearTimeout(timer)
    timer = undefined
  }

  /** All at once: a page that is being closed only finishes what it has begun. */
  const save = async (): Promise<void> => {
    const state = store.getState()
    const changed = persistedKeys.filter(key => state[key] !== saved[key])
    await Promise.all(
      changed.map(async key => {
        try {
          await saveSlice(state, key)
          saved = { ...saved, [key]: state[key] }
        } catch (error) {
          // The slice stays unsaved, so the next change tries again.
          console.error(`The state of "${key}" cannot be saved`, error)
        }
      }),
    )
    // While saving is stopped, the state still speaks of the data that are gone.
    const isWhole = !isPaused && persistedKeys.every(key => state[key] === saved[key])
    if (isOutdated && isWhole) await endOutdated()
  }

  const endOutdated = async (): Promise<void> => {
    try {
      await platform.files.remove(OUTDATED)
      isOutdated = false
    } catch (error) {
      // The next save tries again.
      console.error('The saved state does not count yet', error)
    }
  }

  const flush = (): Promise<void> => {
    stopTimer()
    return enqueue(save)
  }

  const scheduleSave = (): void => {
    if (!isPaused) timer ??= setTimeout(flush, SAVE_DELAY_MS)
  }

  const persist = (): void => {
    isPaused = false
    scheduleSave()
  }

  const restore = async (): Promise<void> => {
    // Files that cannot be read must not keep the app from starting.
    const looking = platform.files.exists(OUTDATED).catch(() => false)
    const payload = await readSlices()
    isOutdated = await looking
    if (!isOutdated) {
      store.dispatch({ type: 'RESTORE_SAVED_STATE', payload })
      saved = { ...store.getState() }
    }
    persist()
  }

  store.subscribe(scheduleSave)
  platform.lifecycle.onBackground(() => {
    // Not in the queue: what a closing page still waits for never comes.
    if (!isPaused) void save()
  })

  return {
    restored: enqueue(restore),
    pause() {
      isPaused = true
      stopTimer()
    },
    persist,
    flush,
    purge: () =>
      enqueue(async () => {
        saved = {}
        for (const key of persistedKeys) await platform.keyValue.remove(entryOf(key))
        await platform.credentials.remove(entryOf('userInfo'))
      }),
    outdateWith: (changes, files = platform.files) =>
      enqueue(async () => {
        await files.apply([...changes, { write: OUTDATED, content: '' }])
        saved = {}
        isOutdated = true
      }),
  }
}
