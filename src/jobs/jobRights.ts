// Who may add, copy, delete and rename jobs, and who may change them.
import { hasCreated, isCloudUser, isManager, mayLock } from '../core/cloudUser'
import { Role } from '../core/constants'
import { Name } from '../core/names'
import type { ProjectProfileModel } from '../core/records'
import { getListedRole } from '../core/roles'
import type { JobPath, ListedJob } from '../repositories/jobFiles'
import { readProjectSettings } from '../repositories/projectSettings'
import type { StoredProjectSettings } from '../storage/storageManager'

// In the list of jobs

/** What the rights to the jobs of a project depend on. */
export interface JobsProject {
  isLocked: boolean
  /** By the signed-in manager, and with it each of its jobs. */
  isLockable: boolean
  isLocal: boolean
  /** Of the signed-in user. */
  role: Role
  hasCloudJobs: boolean
  /** A colleague has made it: jobs may still be on their way. */
  isColleagues: boolean
}

export async function readProject(
  projectName: string,
  jobs: readonly ListedJob[],
): Promise<JobsProject> {
  const settings = await readProjectSettings(projectName)
  const { IsLock, IsLocal, Users, createdBy } = settings
  return {
    isLocked: IsLock,
    isLockable: mayLock(settings),
    isLocal: IsLocal,
    role: getListedRole(Users) ?? Role.VIEWER,
    hasCloudJobs: jobs.some(({ record }) => record?.IsLocal === false),
    isColleagues: Boolean(createdBy) && createdBy !== '-' && !hasCreated({ createdBy }),
  }
}

/** Copying and deleting take the same right. */
export const mayAddJobs = ({ isLocked, hasCloudJobs }: JobsProject): boolean =>
  !isLocked || !hasCloudJobs || isManager()

const shippedJobs: readonly string[] = [
  Name.DefaultMMProfileName,
  Name.DefaultSMProfileName,
  Name.DefaultATProfileName,
  Name.DefaultCopperProfileName,
  Name.DefaultMPOProfileName,
]

/** Every phone has them: they keep their names and are not deleted. */
export const isShipped = ({ ProjectName, ProfileName }: JobPath): boolean =>
  ProjectName === Name.DefaultProjectName && shippedJobs.includes(ProfileName)

export function mayRename({ record }: ListedJob, { isLocked, role }: JobsProject): boolean {
  if (isManager()) return true
  if (!record || role === Role.OPERATOR) return false
  const isOwn = record.IsLocal || hasCreated(record)
  return isOwn || (!record.IsLock && !isLocked && role !== Role.VIEWER)
}

export const mayLockJob = ({ record }: ListedJob, { isLockable }: JobsProject): boolean =>
  isLockable || (record !== undefined && mayLock(record))

// In a job's details

type JobOwnership = Pick<ProjectProfileModel, 'IsLocal' | 'IsLock' | 'createdBy'>
type ProjectRights = Pick<StoredProjectSettings, 'IsLock' | 'Users'>

export type Obstacle = 'locked' | 'loggedOut' | 'noRight'

/**
 * Why the user may not change a job; nothing when they may. Who does not know the project yet may only
 * change what nobody else has a say in.
 */
export function findObstacle(job: JobOwnership, project?: ProjectRights): Obstacle | undefined {
  if (job.IsLocal || isManager()) return undefined
  if (job.IsLock || project?.IsLock) return 'locked'
  if (!isCloudUser()) return 'loggedOut'
  const role = getListedRole(project?.Users)
  const mayChange = role === Role.OPERATOR || (role && hasCreated(job))
  return mayChange ? undefined : 'noRight'
}
