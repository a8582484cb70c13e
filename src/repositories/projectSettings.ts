import { isCloudMember } from '../core/cloudUser'
import { ActionFileType, QueueActionType, type UserAction } from '../core/constants'
import { CurrentUser } from '../core/current'
import { oneAtATime } from '../platform/oneAtATime'
import { checksumOf } from '../storage/envelopes'
import { inOneStep, StorageManager, type StoredProjectSettings } from '../storage/storageManager'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'

/** Tells apart the organisations, by their folders, for which projects are made. */
export const markOf = (folder: string | undefined): string => checksumOf(folder).slice(0, 12)

/** Of the signed-in user's. Undefined for a user who works alone. */
export const organisationMark = (): string | undefined =>
  isCloudMember() ? markOf(CurrentUser.sharedfodlerurl) : undefined

/** The lock for whatever changes a project's settings or moves them. */
export const changeSettingsInTurn = oneAtATime()

/**
 * The step in which results are saved. Other changes of projects wait: the results may bring theirs back.
 */
export const saveInOneStep = <T>(save: (storage: StorageManager) => Promise<T>): Promise<T> =>
  changeSettingsInTurn(() => inOneStep(save))

export const readProjectSettings = (ProjectName: string): Promise<StoredProjectSettings> =>
  new StorageManager().readFile(ActionFileType.PROJECTSETTING, { ProjectName })

/** For a change of the settings. It rejects when the project is gone: a file would bring it back. */
export async function readSettingsToChange(ProjectName: string): Promise<StoredProjectSettings> {
  if (!(await new StorageManager().folderExists(ActionFileType.PROJECTSETTING, { ProjectName }))) {
    throw new Error(`There is no project "${ProjectName}"`)
  }
  return readProjectSettings(ProjectName)
}

/** With a user action the cloud follows. */
const write = (
  ProjectName: string,
  settings: StoredProjectSettings,
  userAction?: UserAction,
  action?: QueueActionType,
): Promise<void> =>
  inOneStep(async storage => {
    await storage.writeFile(settings, ActionFileType.PROJECTSETTING, { ProjectName })
    if (userAction) await queueChange(fileChange(userAction, { ProjectName }, action), storage)
  })

export const writeProjectSettings = (
  ProjectName: string,
  settings: StoredProjectSettings,
  userAction?: UserAction,
): Promise<void> => changeSettingsInTurn(() => write(ProjectName, settings, userAction))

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
    const changed = change(await readSettingsToChange(ProjectName))
    if (changed) await write(ProjectName, changed, userAction, QueueActionType.MODIFIED)
  })
