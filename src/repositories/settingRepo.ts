import { ActionFileType } from '../core/constants'
import type { SettingInfoModel } from '../core/records'
import { ParentModal } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'

/** Keeps a copy of the settings among the app's files. The app itself restores them from the store. */
export const SettingRepo = {
  WriteSettingFile: (settings: SettingInfoModel): Promise<true> =>
    new StorageManager().writeFile(settings, ActionFileType.SETTINGS, new ParentModal()),
}
