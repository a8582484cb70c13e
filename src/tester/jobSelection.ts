import type { ProfileType } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import type { ProjectProfileModel } from '../core/records'
import { store } from '../core/store'
import {
  changeCurrentlyActiveProjectAndProfile,
  getLastUsedJob,
  isSameTesterKind,
} from '../projects/currentJob'
import { changeJobInTurn, pathOfJob, readJob } from '../repositories/jobFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'

/** Both may have been deleted since, and another job may have taken the name. */
async function findLastUsedJob(
  jobType: ProfileType,
  projects: readonly string[],
): Promise<ProjectProfileModel | undefined> {
  const { projectName, jobName } = await getLastUsedJob(jobType)
  if (!projects.includes(projectName)) return undefined
  const jobs = await ProfileRepo.getDataWithProjectID_ex(projectName)
  return jobs.find(job => job.ProfileName === jobName && isSameTesterKind(job.ProfileType, jobType))
}

async function findFirstJob(
  jobType: ProfileType,
  projects: readonly string[],
): Promise<ProjectProfileModel | undefined> {
  for (const project of projects) {
    const jobs = await ProfileRepo.getDataWithProjectID_ex(project)
    const fitting = jobs.find(job => job.ProfileType === jobType)
    if (fitting) return fitting
  }
  return undefined
}

/**
 * Makes a job current that fits the tester: the one last used with its kind, else the first of the
 * type. Answers whether another job is current now; without a fitting one it stays.
 */
export async function selectJobForTester(jobType: ProfileType): Promise<boolean> {
  const before = CurrentProfile
  try {
    const projects = await ProjectRepo.getAllProjectNames()
    const found =
      (await findLastUsedJob(jobType, projects)) ?? (await findFirstJob(jobType, projects))
    if (found) {
      // It may have been saved since, with another label, or be called otherwise.
      const job = await changeJobInTurn(() => readJob(pathOfJob(found)))
      await changeCurrentlyActiveProjectAndProfile(store.dispatch, job.Project.Name, job, {
        isRemembered: false,
      })
    }
  } catch (error) {
    // The tester works with any job; the user can choose one.
    console.error('ERROR IN FETCHING PROJECT PROFILE :::', error)
  }
  return (
    before.Project?.Name !== CurrentProfile.Project?.Name ||
    before.ProfileName !== CurrentProfile.ProfileName
  )
}
