// What a new installation begins with, and an app that was reset.
import { ActionFileType, LogCategory, UserAction } from '../core/constants'
import { DefaultSettingsInfo, LabelInfo, setCurrentSettingsInfo } from '../core/current'
import { setCurrentProfile } from '../core/currentProfile'
import { deepCopy } from '../core/json'
import { logError } from '../core/log'
import { Name } from '../core/names'
import type { ProjectProfileModel } from '../core/records'
import { LabelsRepo } from '../repositories/labelsRepo'
import { ProfileRepo } from '../repositories/profileRepo'
import { ProjectRepo } from '../repositories/projectRepo'
import { queueFile } from '../repositories/queuedFiles'
import { SettingRepo } from '../repositories/settingRepo'
import { StorageManager } from '../storage/storageManager'
import { DefaultProfiles, defaultJobs } from './templateJobs'

type Step = readonly [failureText: string, work: () => Promise<unknown>]

/** Takes every step, one after the other, and rejects in the end when one has failed. */
export async function takeAll(steps: readonly Step[]): Promise<void> {
  const failures: unknown[] = []
  for (const [text, work] of steps) {
    try {
      await work()
    } catch (error) {
      logError(text, LogCategory.DATABASE, error)
      failures.push(error)
    }
  }
  if (failures.length > 0) throw failures[0]
}

interface DefaultDataOptions {
  /** Writes an existing project "Local Default" anew. */
  isProjectReplaced?: boolean
  jobs?: readonly ProjectProfileModel[]
  /** Whether the jobs go to the cloud; the project always does. */
  areJobsQueued?: boolean
}

export async function createDefaultProfile(
  template: ProjectProfileModel,
  isQueued = true,
): Promise<void> {
  const job = deepCopy(template)
  await ProfileRepo.createProfile(job)
  if (!isQueued) return
  const { Project, ProfileName } = job
  await queueFile(UserAction.CREATE_CLOUD_JOB, { ProjectName: Project.Name, ProfileName })
}

/** Makes the project "Local Default" with its jobs. */
export async function createDefaultProject({
  jobs = defaultJobs,
  areJobsQueued = true,
}: DefaultDataOptions = {}): Promise<void> {
  await ProjectRepo.createProject(DefaultProfiles.FiberMMProfile.Project)
  await queueFile(UserAction.CREATE_CLOUD_PROJECT, { ProjectName: Name.DefaultProjectName })
  await takeAll(
    jobs.map(job => [
      `The default job "${job.ProfileName}" is not created : `,
      () => createDefaultProfile(job, areJobsQueued),
    ]),
  )
}

/** The folder counts, not the list of projects: that one leaves out what it cannot read. */
export const hasDefaultProject = (): Promise<boolean> =>
  new StorageManager().folderExists(ActionFileType.PROJECTSETTING, {
    ProjectName: Name.DefaultProjectName,
  })

/** The stored job, not its template: the identity that it was given must not be lost. */
export async function openDefaultJob(): Promise<void> {
  const { Project, ProfileName } = DefaultProfiles.FiberMMProfile
  setCurrentProfile(await ProfileRepo.getProjectProfile(Project.Name, ProfileName))
}

async function createUsersFile(storage: StorageManager): Promise<void> {
  const files = await storage.getFileList(ActionFileType.USERS, {})
  if (files.some(({ name }) => name === Name.UsersFileName)) return
  await storage.writeFile([], ActionFileType.USERS, {})
}

/**
 * Creates what is missing of folders, users file, default project and label scheme, and sets settings
 * and current job back to the first ones. It rejects in the end when something could not be made.
 */
export async function createDefaultData(options: DefaultDataOptions = {}): Promise<void> {
  const storage = new StorageManager()
  setCurrentProfile(DefaultProfiles.FiberMMProfile)
  setCurrentSettingsInfo(DefaultSettingsInfo)
  await takeAll([
    [
      'ERROR IN APP FOLDER CREATION : ',
      () => storage.makeFolder(ActionFileType.RECYCLEDPROJECTS, {}),
    ],
    ['ERROR GETTING USER FILE LIST:: ', () => createUsersFile(storage)],
    [
      'Error from splash MM Project creation Error : ',
      async () => {
        if (options.isProjectReplaced || !(await hasDefaultProject())) {
          await createDefaultProject(options)
        }
      },
    ],
    ['ERROR IN SETTINGS FILE CREATION : ', () => SettingRepo.WriteSettingFile(DefaultSettingsInfo)],
    ['Error In Get Project Profile : ', openDefaultJob],
    ['ERROR IN LABEL SCHEME CREATION : ', () => LabelsRepo.createLabels(LabelInfo)],
  ])
}
