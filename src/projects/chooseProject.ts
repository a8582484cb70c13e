import { LogCategory } from '../core/constants'
import { logError, logInfo } from '../core/log'
import { store } from '../core/store'
import { listJobs } from '../repositories/jobFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { changeCurrentlyActiveProjectAndProfile } from './currentJob'

/**
 * Makes the first job of a project the current one. False when that job cannot be read; a project
 * without jobs changes nothing.
 */
export async function chooseProject(projectName: string): Promise<boolean> {
  try {
    const [first] = await listJobs(projectName)
    if (!first) return true
    const job = await ProfileRepo.getProjectProfile(projectName, first.ProfileName)
    if (!job.ProfileType) {
      const place = `ProjectName:: ${projectName} ProfileName:: ${first.ProfileName}`
      throw new Error(`Select current job failed because project profile is empty. ${place}`)
    }
    await changeCurrentlyActiveProjectAndProfile(store.dispatch, projectName, job)
    logInfo('Select current job.', LogCategory.DATABASE)
    logInfo('Navigate job details screen.')
    return true
  } catch (error) {
    const text = 'Select current job failed in ProjectListScreen. Error:: '
    logError(text, LogCategory.DATABASE, error)
    return false
  }
}
