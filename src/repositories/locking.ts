// Locks keep others from changing jobs and projects.
import { isManager } from '../core/cloudUser'
import { ActionFileType, LogCategory, QueueActionType, UserAction } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { logError } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { inOneStep, type StorageManager } from '../storage/storageManager'
import { changeJobInTurn, isCurrentJob, type JobPath, listJobs, readSoundRecords } from './jobFiles'
import { changeSettingsInTurn, readProjectSettings, readSettingsToChange } from './projectSettings'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'

const { JOBSETTING, PROJECTSETTING } = ActionFileType
const { EDIT_CLOUD_JOB, EDIT_CLOUD_PROJECT } = UserAction
const { MODIFIED } = QueueActionType

async function isKeptFromCloud(projectName: string): Promise<boolean> {
  try {
    return (await readProjectSettings(projectName)).doNotSync === true
  } catch (error) {
    logError('ERROR IN Reading Project Settings doNotSync Flag:::', LogCategory.ACTION, error)
    return false
  }
}

/** When a job is saved: only a manager locks jobs, and only in projects that others see. */
export async function settleLock(job: ProjectProfileModel): Promise<void> {
  if (job.IsLocal && !isManager()) job.IsLock = false
  if (job.IsLock && (await isKeptFromCloud(job.Project.Name))) job.IsLock = false
}

/** How a job is to be. */
export interface JobLock extends JobPath {
  IsLock: boolean
}

/**
 * In the step that `storage` takes. A job whose record is lost stays as it is. The answer has the app's
 * own record follow.
 */
async function writeLocks(storage: StorageManager, locks: readonly JobLock[]): Promise<() => void> {
  const records = await readSoundRecords(locks)
  let current: ProjectProfileModel | undefined
  for (const [index, { IsLock, ...path }] of locks.entries()) {
    const record = records[index]
    if (!record) continue
    const locked = { ...record, IsLock }
    await storage.writeFile(locked, JOBSETTING, path)
    await queueChange(fileChange(EDIT_CLOUD_JOB, path, MODIFIED), storage)
    if (isCurrentJob(path)) current = locked
  }
  return () => {
    if (!current) return
    const { IsLock, ModifiedOn, jobModificationTime } = current
    setCurrentProfile({ ...CurrentProfile, IsLock, ModifiedOn, jobModificationTime })
  }
}

/** Locks and unlocks jobs: all of them, or none when it rejects. */
export const lockJobs = (locks: readonly JobLock[]): Promise<void> =>
  changeJobInTurn(async () => {
    const follow = await inOneStep(storage => writeLocks(storage, locks))
    follow()
  })

/** Locks or unlocks a project with all its jobs, in one step. */
export const lockProject = (ProjectName: string, IsLock: boolean): Promise<void> =>
  changeJobInTurn(() =>
    changeSettingsInTurn(async () => {
      const project = { ProjectName }
      const settings = await readSettingsToChange(ProjectName)
      const paths = await listJobs(ProjectName)
      const follow = await inOneStep(async storage => {
        await storage.writeFile({ ...settings, IsLock }, PROJECTSETTING, project)
        await queueChange(fileChange(EDIT_CLOUD_PROJECT, project, MODIFIED), storage)
        return writeLocks(
          storage,
          paths.map(path => ({ ...path, IsLock })),
        )
      })
      follow()
    }),
  )
