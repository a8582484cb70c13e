// Who may change a job, and who can be its operator.
import { hasCreated, isCloudMember, isCloudUser, isManager } from '../../core/cloudUser'
import { Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import type { CloudUserEntry, OperatorDetailsModel, ProjectProfileModel } from '../../core/records'
import { getListedRole } from '../../core/roles'
import type { StoredProjectSettings } from '../../storage/storageManager'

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

/** A typed name has no e-mail. */
export type Operator = Readonly<OperatorDetailsModel>

/** The members who test in a project, the user, and the job's present operator. */
export function listOperators(
  job: Pick<ProjectProfileModel, 'OperatorDetails'>,
  project: Pick<StoredProjectSettings, 'Users'> | undefined,
  users: readonly CloudUserEntry[],
): Operator[] {
  const members = isCloudMember() ? Object.entries(project?.Users ?? {}) : []
  const operators: Operator[] = members
    .filter(([, role]) => role !== Role.VIEWER)
    .map(([email]) => ({
      userName: users.find(user => user.email === email)?.name || email,
      email,
    }))
  const add = ({ userName, email }: Operator) => {
    if (email && !operators.some(operator => operator.email === email)) {
      operators.push({ userName, email })
    }
  }
  const { Email = '' } = CurrentUser
  add({ userName: Email, email: Email })
  if (job.OperatorDetails) add(job.OperatorDetails)
  return operators
}
