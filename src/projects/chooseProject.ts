import { LogCategory } from '../core/constants'
import { logError, logInfo } from '../core/log'
import { store } from '../core/store'
import { changeJobInTurn, readListedJobs } from '../repositories/jobFiles'
import { changeCurrentlyActiveProjectAndProfile } from './currentJob'
import { tellOfLostJob } from './lostJob'

/**
 * Makes the first job of a project that can be read the current one, and tells of one before it that
 * cannot. False when the phone does not know the jobs; a project without any changes nothing.
 */
export async function chooseProject(projectName: string): Promise<boolean> {
  try {
    // In turn, or a job that is just being renamed would pass for lost.
    const jobs = await changeJobInTurn(() => readListedJobs(projectName))
    const job = jobs.find(({ record }) => record?.ProfileType)?.record
    if (job) {
      await changeCurrentlyActiveProjectAndProfile(store.dispatch, projectName, job)
      logInfo('Select current job.', LogCategory.DATABASE)
    }
    const [first] = jobs
    if (first && first.record !== job) await tellOfLostJob(first)
    logInfo('Navigate job details screen.')
    return true
  } catch (error) {
    const text = 'Select current job failed in ProjectListScreen. Error:: '
    logError(text, LogCategory.DATABASE, error)
    return false
  }
}
