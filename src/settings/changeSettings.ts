import { LogCategory } from '../core/constants'
import { CurrentSettingsInfo, setCurrentSettingsInfo } from '../core/current'
import { LoggerManager } from '../core/logger'
import type { SettingInfoModel } from '../core/records'
import { store } from '../core/store'
import { SettingRepo } from '../repositories/settingRepo'

/** Takes effect at once, and is kept for the next start. */
export function changeSettings(changes: SettingInfoModel): void {
  setCurrentSettingsInfo({ ...CurrentSettingsInfo, ...changes })
  store.dispatch({ type: 'CURRENTSETTINGINFO', payload: CurrentSettingsInfo })
  const logger = new LoggerManager()
  const names = Object.keys(changes).join(', ')
  SettingRepo.WriteSettingFile(CurrentSettingsInfo).then(
    result =>
      logger.Info(
        LogCategory.DATABASE,
        `${Date.now()} | SETTINGS FILE CREATED AND STORED (${names})`,
        result,
      ),
    error =>
      logger.Error(
        LogCategory.DATABASE,
        `${Date.now()} | ERROR IN SETTINGS FILE CREATION (${names})`,
        error,
      ),
  )
}
