import { flushSync } from 'react-dom'
import { AutomatedAutoTestInfo } from '../core/current'
import type { Files } from '../platform/files'
import { platform } from '../platform/platform'
import { renameInTurn } from '../repositories/copying'
import { changeSettingsInTurn } from '../repositories/projectSettings'
import { TriggerManager } from '../repositories/syncState'
import { getTesterContext } from '../tester/testerContext'
import { navigationRef } from '../ui/navigation'

/** A test, a series or an instrument belongs to its screen and ends with it. The settings stay open. */
function closeTestScreens(): void {
  const state = navigationRef.isReady() && navigationRef.getRootState()
  if (!state) return
  const home = state.routes.findIndex(({ name }) => name === 'NewHomeScreen')
  const settings = state.routes.findLastIndex(({ name }) => name === 'SettingScreen')
  const first = settings < 0 ? state.index : settings
  const routes = state.routes.filter((_, index) => index <= home || index >= first)
  // Now, so that all of them have ended when the work begins.
  flushSync(() => navigationRef.resetRoot({ ...state, routes, index: routes.length - 1 }))
}

/**
 * For work that takes away what the app works with. It ends tests, series and instruments and stops the
 * background sync. What is being copied, saved or queued is finished first, and what comes later waits:
 * no file changes until the work has ended. When the work fails, the sync goes on. The link to the tester
 * stays.
 *
 * The work changes files only through those that it is given, and calls nothing that stores by itself,
 * which would wait for ever.
 */
export async function atRest<T>(work: (files: Files) => Promise<T>): Promise<T> {
  const sync = new TriggerManager()
  const wasSyncing = TriggerManager.syncEnabled
  await sync.stopSession(false)
  try {
    if (AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress) getTesterContext().stopContinuousTest()
    closeTestScreens()
    return await renameInTurn(() => changeSettingsInTurn(() => platform.files.alone(work)))
  } catch (error) {
    if (wasSyncing) await sync.startSession(false)
    throw error
  }
}
