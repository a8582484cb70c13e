// What is done with the jobs of a project. What fails is in the log, and rejects.
import { isCloudUser } from '../../core/cloudUser'
import { LogCategory, type ProfileType } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { logError, logInfo } from '../../core/log'
import type { ProjectProfileModel } from '../../core/records'
import { renameAndFollow } from '../../projects/projectActions'
import { restoreJob } from '../../projects/restoreJob'
import { createFromTemplate, templateOfType } from '../../projects/templateJobs'
import type { CopyWatch } from '../../repositories/copying'
import { changeJobInTurn, type JobPath, listJobs } from '../../repositories/jobFiles'
import { ProfileRepo } from '../../repositories/profileRepo'
import { recycleJobs } from '../../repositories/recycling'
import { findFaultOfName, type NameFault } from '../../storage/fileNames'

/** Why a job cannot be called so. */
export async function findNameFault(path: JobPath): Promise<NameFault | undefined> {
  // Reads the jobs of this project alone, so a name used in another project is free. The record is
  // not looked at: a job that has lost it still holds its name.
  const jobs = await listJobs(path.ProjectName)
  return findFaultOfName(
    path.ProfileName,
    jobs.map(({ ProfileName }) => ProfileName),
  )
}

function signIn(job: ProjectProfileModel): void {
  if (!isCloudUser()) return
  const { Email = '' } = CurrentUser
  job.Operator = `${Email} (${Email})`
  job.OperatorDetails = { userName: Email, email: Email }
}

/** Makes a job as the template of its type says, unless it cannot be called so. */
export const addJob = (path: JobPath, type: ProfileType): Promise<NameFault | undefined> =>
  changeJobInTurn(async () => {
    // Looked up inside the turn and not before it, so that the check and the creation form one
    // step.
    const fault = await findNameFault(path)
    // A bad name is an expected answer and is returned; a type without a template is an error and
    // rejects. Callers have to handle both.
    if (fault) return fault
    const template = templateOfType[type]
    if (!template) throw new Error(`There is no template for ${type}`)
    const { ProjectName: Name, ProfileName } = path
    const job = await createFromTemplate(template)
    // Keeps the other project fields of the template and replaces just the name: Tower and Floor
    // give ProfileName 'Floor' and Project.Name 'Tower'.
    Object.assign(job, { ProfileName, Project: { ...job.Project, Name } })
    // Has to come before createProfile, or the stored record would lack its operator.
    signIn(job)
    await ProfileRepo.createProfile(job, false, { isQueued: true })
    logInfo(`Profile ${type} create successfully${ProfileName}`, LogCategory.DATABASE)
    return undefined
  })

export async function copyJob(
  { ProjectName, ProfileName }: JobPath,
  newName: string,
  hasResults: boolean,
  watch: CopyWatch,
): Promise<void> {
  // The restore stands inside the try as well, so its failure is logged like that of the copy. The
  // error is thrown on, and the success message below is not reached.
  try {
    // One that has lost its record comes back.
    await restoreJob({ ProjectName, ProfileName })
    await ProfileRepo.profileCopy(newName, ProfileName, ProjectName, hasResults, watch)
  } catch (error) {
    logError('ERROR IN PROFILE IS NOT COPY', LogCategory.ACTION, error)
    throw error
  }
  logInfo(`Copy Profile name successfully${newName}, profile name Id${ProfileName}`)
}

export async function renameJob(from: JobPath, newName: string): Promise<void> {
  const { ProjectName, ProfileName } = from
  const rename = { from, to: { ProjectName, ProfileName: newName } }
  // The write is handed over as a function, so that renameAndFollow can tie the job in use to its
  // outcome: it follows a rename that works and stays when the write rejects.
  await renameAndFollow(rename, () =>
    ProfileRepo.update_ProfileName(newName, ProfileName, ProjectName),
  )
  logInfo(`Rename profile name is successfully.${newName}`, LogCategory.DATABASE)
}

/** Moves a job to the recycle bin, unless it is in use. */
export async function throwAway({ ProjectName, ProfileName }: JobPath): Promise<void> {
  // Rejects for a job in use, so the message below is logged for jobs that have really moved.
  await recycleJobs(ProjectName, [ProfileName])
  logInfo(`${ProjectName} Profile is Moved To RecycleBin`, LogCategory.DATABASE, ProfileName)
}
