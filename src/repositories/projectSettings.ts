import { ActionFileType, QueueActionType, type UserAction } from '../core/constants'
import { oneAtATime } from '../platform/oneAtATime'
import { StorageManager, type StoredProjectSettings } from '../storage/storageManager'
import { queueFile } from './queuedFiles'

/** The lock for whatever changes a project's settings or moves them. */
export const changeSettingsInTurn = oneAtATime()

export const readProjectSettings = (ProjectName: string): Promise<StoredProjectSettings> =>
  new StorageManager().readFile(ActionFileType.PROJECTSETTING, { ProjectName })

export const writeProjectSettings = (
  ProjectName: string,
  settings: StoredProjectSettings,
): Promise<true> =>
  changeSettingsInTurn(() =>
    new StorageManager().writeFile(settings, ActionFileType.PROJECTSETTING, { ProjectName }),
  )

/**
 * Changes a project's settings without losing a change made at the same time. With a user action the
 * change goes to the cloud. Nothing is written when there is nothing to change.
 */
export const changeProjectSettings = (
  ProjectName: string,
  change: (settings: StoredProjectSettings) => StoredProjectSettings | undefined,
  userAction?: UserAction,
): Promise<void> =>
  changeSettingsInTurn(async () => {
    const storage = new StorageManager()
    // A file would bring a deleted project back.
    if (!(await storage.folderExists(ActionFileType.PROJECTSETTING, { ProjectName }))) {
      throw new Error(`There is no project "${ProjectName}"`)
    }
    const changed = change(await readProjectSettings(ProjectName))
    if (!changed) return
    await storage.writeFile(changed, ActionFileType.PROJECTSETTING, { ProjectName })
    if (userAction) await queueFile(userAction, { ProjectName }, QueueActionType.MODIFIED)
  })
