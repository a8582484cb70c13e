// Who can be the operator of a job.
import { isCloudMember } from '../../core/cloudUser'
import { Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import type { CloudUserEntry, OperatorDetailsModel, ProjectProfileModel } from '../../core/records'
import type { StoredProjectSettings } from '../../storage/storageManager'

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
