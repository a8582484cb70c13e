import { AppVersion, LogCategory } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { logError, logInfo } from '../core/log'
import { Name } from '../core/names'
import { store } from '../core/store'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { platform } from '../platform/platform'
import { createDefaultData, takeAll } from '../projects/defaultData'
import {
  migrateStoredDefaultCopperLimits,
  migrateStoredDefaultFiberLimits,
} from '../projects/defaultLimits'
import { syncDefaultProjectProfiles } from '../projects/defaultUpgrade'
import { StorageManager } from '../storage/storageManager'

const failure = (text: string) => (error: unknown) => logError(text, LogCategory.ACTION, error)

/** Sets up a new installation. It never fails, and leaves an existing default project as it is. */
export async function firstTimeLoding(): Promise<void> {
  logInfo('first Time Loding functionality in Splash screen')
  try {
    await createDefaultData()
  } catch (error) {
    failure('Your profile is not created Error : ')(error)
    const text = strings.Alert.SOMETHINGWENTWRONGPROFILEISNOTCREATED
    ToastService.show(text, 'error', ToastTime.LONG)
  }
  store.dispatch({ type: 'SET_PROJECT_PROFILE_ID', payload: Name.DefaultProjectName })
  store.dispatch({ type: 'SET_PROFILE_ID', payload: Name.DefaultMMProfileName })
  store.dispatch({ type: 'CURRENTSETTINGINFO', payload: CurrentSettingsInfo })
  store.dispatch({ type: 'SET_DEMOMODE', payload: false })
  store.dispatch({ type: 'MASTERDATABASE_VALUE', payload: strings.MasterDataScreen.CABLE })
}

/** Brings the default project up to a new version of the app. It never fails. */
export async function checkAppVersionAndSyncDefaultProfiles(): Promise<void> {
  const { currentAppVersion } = store.getState().appVersionInfo
  const { VERSION } = AppVersion
  const name = 'checkAppVersionAndSyncDefaultProfiles'
  if (currentAppVersion === VERSION) {
    logInfo(`${name}: app version unchanged (${VERSION})`)
  } else {
    logInfo(`${name}: app version changed from ${currentAppVersion} to ${VERSION}`)
    // The version is kept only afterwards, so that an upgrade that stopped part-way is repeated.
    await syncDefaultProjectProfiles().then(
      () => store.dispatch({ type: 'SET_CURRENT_APP_VERSION', payload: VERSION }),
      failure('syncDefaultProjectProfiles error: '),
    )
  }
  await migrateDefaultLimits()
}

const LIMITS_MIGRATED_KEY = 'defaultLimitsMigrated'

/**
 * Once: whoever sets a limit to what was the default in an earlier version keeps it. A limit that could
 * not be brought up to date is tried again at the next start.
 */
async function migrateDefaultLimits(): Promise<void> {
  const { keyValue } = platform
  if (await keyValue.get(LIMITS_MIGRATED_KEY).catch(() => null)) return
  const storage = new StorageManager()
  try {
    await takeAll([
      ['Copper default limits migration failed: ', () => migrateStoredDefaultCopperLimits(storage)],
      ['Fiber default limits migration failed: ', () => migrateStoredDefaultFiberLimits(storage)],
    ])
    await keyValue.set(LIMITS_MIGRATED_KEY, 'true')
  } catch {
    // Each failure is in the log.
  }
}
