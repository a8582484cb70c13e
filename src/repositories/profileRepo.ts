import { getCreator, isCloudMember } from '../core/cloudUser'
import { ActionFileType, LabelSchemeType, LogCategory, UserAction } from '../core/constants'
import { setCurrentProfile } from '../core/currentProfile'
import { newIdentity } from '../core/identity'
import { logError } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { inOneStep, StorageManager } from '../storage/storageManager'
import { copyProject, profileCopy } from './copying'
import { updateStartCable } from './correcting'
import {
  isCurrentJob,
  type JobPath,
  pathOfJob,
  readJob,
  readJobs,
  readListedJobs,
} from './jobFiles'
import { generateValuesBetween, updateLabelFiles } from './labelFiles'
import { settleLock } from './locking'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'
import { renameJob } from './renaming'

function settleCreator(job: ProjectProfileModel, isFromCloud: boolean): void {
  // Others may change a job that everybody has. As its creators they could delete it for all.
  const keepsCreator = isFromCloud || job.IsLocal === false
  if (!job.createdBy || (!keepsCreator && isCloudMember())) job.createdBy = getCreator()
}

/** A job without a time is older than any other. */
const changedAt = ({ jobModificationTime }: ProjectProfileModel): number =>
  Number(jobModificationTime) || 0

/**
 * Lets a job from the cloud go on at the label that the phone has come to. False when the phone's own
 * copy is not older.
 */
async function takeProgress(job: ProjectProfileModel, path: JobPath): Promise<boolean> {
  const stored = await new StorageManager().readIfSound(ActionFileType.JOBSETTING, path)
  if (!stored) return true
  if (changedAt(job) <= changedAt(stored)) return false
  const scheme = job.LabelScheme
  const label = stored.LabelScheme?.CurrentLabel ?? ''
  if (scheme?.LabelSchmeType === LabelSchemeType.ADHOCLABEL) scheme.CurrentLabel = ''
  else if (scheme && (label || scheme.LabelSchmeType !== LabelSchemeType.SIMPLELABEL)) {
    scheme.CurrentLabel = label
  }
  return true
}

/** Every operation on jobs, which the code calls profiles. */
export const ProfileRepo = {
  /**
   * Saves a job, new or not. The record is changed to what was written. A job from the cloud keeps its
   * own times and is dropped when the phone's copy is not older. One that is queued goes to the cloud.
   */
  async createProfile(
    job: ProjectProfileModel,
    isFromCloud = false,
    { isQueued = false } = {},
  ): Promise<true> {
    const path = pathOfJob(job)
    try {
      if (!job.Id && !isFromCloud) job.Id = newIdentity()
      await settleLock(job)
      settleCreator(job, isFromCloud)
      if (isFromCloud && !(await takeProgress(job, path))) return true
      await inOneStep(async storage => {
        await storage.writeFile(job, ActionFileType.JOBSETTING, path, isFromCloud)
        await updateLabelFiles(storage, job)
        if (isQueued) await queueChange(fileChange(UserAction.CREATE_CLOUD_JOB, path), storage)
      })
    } catch (error) {
      logError('ERROR IN CREATING PROFILE FOLDER:::', LogCategory.ACTION, error)
      throw error
    }
    if (isFromCloud && isCurrentJob(path)) setCurrentProfile(job)
    return true
  },

  getProjectProfile: (ProjectName: string, ProfileName: string): Promise<ProjectProfileModel> =>
    readJob({ ProjectName, ProfileName }),

  getDataWithProjectID_ex: readJobs,

  /** With the jobs whose records are lost. */
  listAll: readListedJobs,

  update_ProfileName: renameJob,

  /** Deletes jobs for good, with their results. */
  async deleteWithID(names: readonly string[], ProjectName: string): Promise<void> {
    const storage = new StorageManager()
    await Promise.all(
      names.map(ProfileName =>
        storage.deleteFileOrFolder(ActionFileType.JOBSETTING, { ProjectName, ProfileName }),
      ),
    )
  },

  updateStartCable,
  generateValuesBetween,
  copyProject,
  profileCopy,
}
