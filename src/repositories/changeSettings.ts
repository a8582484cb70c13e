import { LogCategory } from '../core/constants'
import { CurrentSettingsInfo, setCurrentSettingsInfo } from '../core/current'
import { logError, logInfo } from '../core/log'
import type { SettingInfoModel } from '../core/records'
import { store } from '../core/store'
import { SettingRepo } from './settingRepo'

/** Takes effect at once, and is kept for the next start. */
export function changeSettings(changes: SettingInfoModel): void {
  setCurrentSettingsInfo({ ...CurrentSettingsInfo, ...changes })
  store.dispatch({ type: 'CURRENTSETTINGINFO', payload: CurrentSettingsInfo })
  const names = Object.keys(changes).join(', ')
  SettingRepo.WriteSettingFile(CurrentSettingsInfo).then(
    result => logInfo(`SETTINGS FILE CREATED AND STORED (${names})`, LogCategory.DATABASE, result),
    error => logError(`ERROR IN SETTINGS FILE CREATION (${names})`, LogCategory.DATABASE, error),
  )
}
