import { ActionFileType, QueueActionType, UserAction } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { inOneStep } from '../storage/storageManager'
import { changeJobInTurn, isCurrentJob, listJobs, readSoundRecords } from './jobFiles'
import { changeSettingsInTurn, readSettingsToChange } from './projectSettings'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'

const { JOBSETTING, PROJECTSETTING } = ActionFileType
const { EDIT_CLOUD_JOB, EDIT_CLOUD_PROJECT } = UserAction
const { MODIFIED } = QueueActionType

/**
 * Locks or unlocks a project with all its jobs, in one step. A job whose record is lost stays as it is.
 */
export const lockProject = (ProjectName: string, IsLock: boolean): Promise<void> =>
  changeJobInTurn(() =>
    changeSettingsInTurn(async () => {
      const project = { ProjectName }
      const settings = await readSettingsToChange(ProjectName)
      const paths = await listJobs(ProjectName)
      const records = await readSoundRecords(paths)
      const jobs = paths.flatMap((path, i) => {
        const record = records[i]
        return record ? [{ path, record: { ...record, IsLock } }] : []
      })
      await inOneStep(async storage => {
        await storage.writeFile({ ...settings, IsLock }, PROJECTSETTING, project)
        await queueChange(fileChange(EDIT_CLOUD_PROJECT, project, MODIFIED), storage)
        for (const { path, record } of jobs) {
          await storage.writeFile(record, JOBSETTING, path)
          await queueChange(fileChange(EDIT_CLOUD_JOB, path, MODIFIED), storage)
        }
      })
      const current = jobs.find(({ path }) => isCurrentJob(path))
      if (!current) return
      const { ModifiedOn, jobModificationTime } = current.record
      setCurrentProfile({ ...CurrentProfile, IsLock, ModifiedOn, jobModificationTime })
    }),
  )
