import { AppVersion, LogCategory } from '../core/constants'
import { CurrentSettingsInfo } from '../core/current'
import { logError, logInfo } from '../core/log'
import { Name } from '../core/names'
import { store } from '../core/store'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { createDefaultData } from '../projects/defaultData'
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
  const storage = new StorageManager()
  await migrateStoredDefaultCopperLimits(storage).catch(
    failure('Copper default limits migration failed: '),
  )
  await migrateStoredDefaultFiberLimits(storage).catch(
    failure('Fiber default limits migration failed: '),
  )
}
