import { isCloudMember } from '../core/cloudUser'
import { ActionFileType, LogCategory } from '../core/constants'
import { CurrentUser } from '../core/current'
import { logError, toJson } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { StorageManager } from '../storage/storageManager'

/** Writes into a result's job who tested: the signed-in member of the organisation, or nobody by name. */
export async function stampOperator(job: ProjectProfileModel): Promise<void> {
  if (!isCloudMember()) {
    job.OperatorDetails = { ...job.OperatorDetails, userName: '-', email: '-' }
    job.createdBy = '-'
    return
  }
  const email = (CurrentUser.Email ?? '').toLowerCase()
  if (job.OperatorDetails?.email?.toLowerCase() === email) return
  const users = await new StorageManager().readFile(ActionFileType.USERS, {}).catch(error => {
    // A name is missing, but the result is not lost.
    logError(`The operator has no name | ${toJson(error)}`, LogCategory.DATABASE)
    return []
  })
  const user = users.find(entry => entry.email?.toLowerCase() === email)
  job.Operator = email
  job.OperatorDetails = { userName: user?.name ?? '-', email }
  job.createdBy = email
}
