// Projects get their names here: what they may be called, copies under a new name, and renaming.
import { FileFolderType, LogCategory, QueueActionType, UserAction } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { logError, logInfo } from '../core/log'
import { Name } from '../core/names'
import { store } from '../core/store'
import type { CopyWatch } from '../repositories/copying'
import { listJobs } from '../repositories/jobFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { queueFile } from '../repositories/queuedFiles'
import { QueueLogManager } from '../repositories/queueLog'
import { isValidProjectOrJobName } from '../storage/fileNames'
import { Path } from '../storage/paths'
import { changeCurrentlyActiveProjectAndProfile, renameInLastUsedJobs } from './currentJob'

/** They begin the names of what was deleted. */
const reserved = [Name.DeletePrefix, Name.LocalPDeleted].map(mark => mark.toLowerCase())

type NameFault = 'invalid' | 'taken'

/** Why a project cannot be called so. */
export async function findNameFault(name: string): Promise<NameFault | undefined> {
  const lower = name.toLowerCase()
  const isReserved = reserved.some(mark => lower.includes(mark))
  if (isReserved || !isValidProjectOrJobName(name)) return 'invalid'
  return (await ProjectRepo.getAllProjectNames()).includes(name) ? 'taken' : undefined
}

export async function copyProjectAs(
  newName: string,
  sourceName: string,
  hasResults: boolean,
  watch: CopyWatch,
): Promise<void> {
  try {
    await ProfileRepo.copyProject(newName, sourceName, hasResults, watch)
    logInfo(`Copy project successfully${sourceName}`, LogCategory.DATABASE)
    logInfo(`Copy job successfully${sourceName}`, LogCategory.DATABASE)
  } catch (error) {
    logError('ERROR IN PROJECT IS NOT COPY', LogCategory.DATABASE, error)
    throw error
  }
}

/** The folder first: entries that wait for the old name follow it. */
async function tellCloudOfRename(newName: string, oldName: string): Promise<void> {
  const { MODIFIED } = QueueActionType
  const folder = `${Path.ProjectBasePath}/${oldName}`
  await new QueueLogManager()
    .createLog(FileFolderType.FOLDER, MODIFIED, UserAction.CREATE_CLOUD_PROJECT, folder, newName)
    // The queue logs its own failures; the project is renamed all the same.
    .catch(() => {})
  await queueFile(UserAction.CREATE_CLOUD_PROJECT, { ProjectName: newName }, MODIFIED)
  for (const job of await listJobs(newName)) {
    await queueFile(UserAction.CREATE_CLOUD_JOB, job, MODIFIED)
  }
}

/** Rejects when the project is gone or could not be renamed; nothing has changed then. */
export async function renameProject(newName: string, oldName: string): Promise<void> {
  try {
    const isThere = await ProjectRepo.update_proName(newName, oldName)
    if (!isThere) throw new Error(`There is no project "${oldName}"`)
  } catch (error) {
    logError('The project is not renamed', LogCategory.DATABASE, error)
    throw error
  }
  logInfo(`Project rename successfully${oldName}`, LogCategory.DATABASE)
  // At once: what is saved from now on must come after it in the queue.
  const telling = tellCloudOfRename(newName, oldName).catch(error =>
    logError('The cloud does not hear of all renamed jobs', LogCategory.DATABASE, error),
  )
  const job = CurrentProfile
  if (job.Project.Name === oldName) {
    logInfo(`After project name rename get job.${job.ProfileName}`, LogCategory.DATABASE)
    const renamed = { ...job, Project: { ...job.Project, Name: newName } }
    const options = { isRemembered: false }
    await changeCurrentlyActiveProjectAndProfile(store.dispatch, newName, renamed, options)
  }
  await renameInLastUsedJobs(newName, oldName).catch(error =>
    logError('The last used jobs are not remembered', LogCategory.ACTION, error),
  )
  await telling
}
