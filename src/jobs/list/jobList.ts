// What the list of a project's jobs holds, and what can be done with them.
import { isManager } from '../../core/cloudUser'
import { isMPOFeatureEnabled, LogCategory, ProfileType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { LiveValue } from '../../core/liveValue'
import { logInfo } from '../../core/log'
import { store } from '../../core/store'
import { strings } from '../../i18n/strings'
import { changeCurrentlyActiveProjectAndProfile } from '../../projects/currentJob'
import type { JobPath, ListedJob } from '../../repositories/jobFiles'
import { ProfileRepo } from '../../repositories/profileRepo'
import { RowList } from '../../ui/frames/rowList'
import { IMAGE_CONSTANT } from '../../ui/images'
import {
  isShipped,
  type JobsProject,
  mayAddJobs,
  mayLockJob,
  mayRename,
  readProject,
} from '../jobRights'

/** What is asked before an action is carried out. */
export interface JobQuestion {
  action: 'add' | 'copy' | 'rename' | 'lock' | 'delete'
  /** Those that were selected. */
  jobs: readonly ListedJob[]
  /** The project has no job at all: without one there is nothing to see here. */
  isForced?: boolean
}

/** What a dialog hears of its question, and what the list hears of the answer. */
export interface JobDialogProps extends Pick<JobQuestion, 'jobs'> {
  projectName: string
  allJobs: readonly ListedJob[]
  /** Done or given up: nothing is selected any more. */
  onClose: () => void
  /** Given up, where that is another thing. */
  onCancel?: () => void
  /** Taken back: the user goes on selecting. */
  onResume: () => void
  /** Done all the same, after it was closed. */
  onDoneLate: () => void
  /** Opens a job that has just been made. */
  onOpen: (job: JobPath) => void
}

export interface JobList {
  list: RowList<ListedJob>
  /** Nothing until the jobs are there. */
  project: LiveValue<JobsProject | undefined>
}

const isListed = ({ record }: ListedJob): boolean =>
  isMPOFeatureEnabled || record?.ProfileType !== ProfileType.MPOF

/** Opening the jobs of another project makes the first of them current. */
async function enterProject(projectName: string, jobs: readonly ListedJob[]): Promise<void> {
  const job = jobs.find(({ record }) => record)?.record
  if (!job || CurrentProfile.Project.Name === projectName) return
  await changeCurrentlyActiveProjectAndProfile(store.dispatch, projectName, job)
}

const nameOf = ({ ProfileName }: ListedJob): string => ProfileName
const isSound = ({ record }: ListedJob): boolean => record !== undefined

export function createJobList(
  projectName: string,
  ask: (question: JobQuestion) => void,
  isSeen: () => boolean,
): JobList {
  const project = new LiveValue<JobsProject | undefined>(undefined)
  const may = (right: (known: JobsProject) => boolean) => {
    const known = project.read()
    return known !== undefined && right(known)
  }
  const canAdd = () => may(mayAddJobs)
  const askAbout = (action: JobQuestion['action']) => (jobs: readonly ListedJob[]) =>
    ask({ action, jobs })

  const list = new RowList<ListedJob>({
    keyOf: nameOf,
    nameOf,
    load: async isWanted => {
      const all = await ProfileRepo.listAll(projectName)
      const found = await readProject(projectName, all)
      logInfo('Get all job.', LogCategory.DATABASE)
      const jobs = all.filter(isListed)
      // A user who has left meanwhile may be at work with another job.
      if (!isWanted() || !isSeen()) return jobs
      const isFirst = !project.read()
      project.set(found)
      // Later the user or a tester may have brought a job of another project.
      if (!isFirst) return jobs
      await enterProject(projectName, jobs)
      if (all.length === 0 && canAdd() && !found.isColleagues)
        ask({ action: 'add', jobs, isForced: true })
      return jobs
    },
    actions: [
      {
        label: () => strings.ProfileListScreen.ADDPROFILE,
        icon: IMAGE_CONSTANT.Plus,
        testID: 'AddJobBtn',
        isEnabled: canAdd,
        run: askAbout('add'),
      },
      {
        label: () => strings.ProjectList_screen.COPY,
        icon: IMAGE_CONSTANT.Copy,
        testID: 'CopyBtn',
        takes: 'one',
        accepts: isSound,
        isAllowed: canAdd,
        run: askAbout('copy'),
      },
      {
        label: () => strings.ProjectList_screen.RENAME,
        icon: IMAGE_CONSTANT.RenameEnable,
        testID: 'RenameBtn',
        takes: 'one',
        accepts: job => isSound(job) && !isShipped(job),
        isAllowed: jobs => may(known => jobs.every(job => mayRename(job, known))),
        run: askAbout('rename'),
      },
      {
        label: () => strings.ProjectList_screen.LOCKUNLOCKBTN,
        icon: IMAGE_CONSTANT.Lock,
        testID: 'LockUnlockBtn',
        isOffered: isManager,
        isEnabled: () => may(({ isLocked }) => !isLocked),
        takes: 'several',
        accepts: job => isSound(job) && may(known => mayLockJob(job, known)),
        run: askAbout('lock'),
      },
      {
        label: () => strings.ProjectList_screen.DELETE,
        icon: IMAGE_CONSTANT.Delete,
        testID: 'DeleteBtn',
        takes: 'several',
        accepts: job => !isShipped(job),
        isAllowed: canAdd,
        run: askAbout('delete'),
      },
    ],
    log: {
      search: 'Filter project name.',
      sort: 'Sorting job name.',
      select: 'handleItemPress selection updated: ',
      notLoaded: 'ERROR IN READING GET DATA WITH PROJECT ID EX.',
    },
  })
  return { list, project }
}
