// What the list of a project's jobs holds.
import { isMPOFeatureEnabled, LogCategory, ProfileType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { LiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { store } from '../../core/store'
import { changeCurrentlyActiveProjectAndProfile } from '../../projects/currentJob'
import type { ListedJob } from '../../repositories/jobFiles'
import { ProfileRepo } from '../../repositories/profileRepo'
import { RowList } from '../../ui/frames/rowList'
import { type JobsProject, readProject } from './jobRights'

const isListed = ({ record }: ListedJob): boolean =>
  isMPOFeatureEnabled || record?.ProfileType !== ProfileType.MPOF

/**
 * Whoever opens the jobs of another project goes on with the first of them, unless it is called like
 * the one in use.
 */
async function enterProject(projectName: string, jobs: readonly ListedJob[]): Promise<void> {
  const job = jobs.find(({ record }) => record)?.record
  const isEntered = CurrentProfile.Project.Name === projectName
  if (!job || isEntered || job.ProfileName === CurrentProfile.ProfileName) return
  await changeCurrentlyActiveProjectAndProfile(store.dispatch, projectName, job)
}

export interface JobList {
  list: RowList<ListedJob>
  /** Nothing until the jobs are there. */
  project: LiveValue<JobsProject | undefined>
}

const nameOf = ({ ProfileName }: ListedJob): string => ProfileName

export function createJobList(projectName: string): JobList {
  const project = new LiveValue<JobsProject | undefined>(undefined)
  const list = new RowList<ListedJob>({
    keyOf: nameOf,
    nameOf,
    load: async isWanted => {
      const all = await ProfileRepo.listAll(projectName)
      const found = await readProject(projectName, all)
      logInfo('Get all job.', LogCategory.DATABASE)
      const jobs = all.filter(isListed)
      if (!isWanted()) return jobs
      project.set(found)
      await enterProject(projectName, jobs)
      return jobs
    },
    actions: [],
    log: {
      search: 'Filter project name.',
      sort: 'Sorting job name.',
      select: 'handleItemPress selection updated: ',
      notLoaded: 'ERROR IN READING GET DATA WITH PROJECT ID EX.',
    },
  })
  return { list, project }
}
