import { isCloudMember } from '../core/cloudUser'
import { ActionFileType, LogCategory, UserAction } from '../core/constants'
import { CurrentUser } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { logError, toJson } from '../core/log'
import type { AnyTestResult, ProjectProfileModel } from '../core/records'
import { FiberInspectionRecords } from '../inspection/inspectionRecords'
import { StorageManager } from '../storage/storageManager'
import { queueFile } from './queuedFiles'
import { withInspectionPrefix } from './resultNames'

/**
 * Stores a finished, named result. An inspection that was made before its label was tested moves into
 * the result's file.
 */
export async function createTestResultV3(result: AnyTestResult): Promise<true> {
  const { ProfileName, Project } = result.ProjectProfileDetail
  const inspection = await FiberInspectionRecords.readStandaloneInspection(
    Project.Name,
    ProfileName,
    result.Id ?? '',
  )
  if (inspection) result.ID = withInspectionPrefix(result.ID)
  const path = { ProjectName: Project.Name, ProfileName, TestResultName: result.ID }
  const storage = new StorageManager()
  await storage.writeFile(result, ActionFileType.TESTRESULT, path, false, inspection?.records)
  if (inspection) await FiberInspectionRecords.discardStandaloneInspection(inspection)
  void queueFile(UserAction.UPLOAD_TEST_RESULT, path)
  return true
}

/** Who tested: the signed-in member of the organisation, or nobody by name. */
export async function stampOperator(job: ProjectProfileModel): Promise<void> {
  if (!isCloudMember()) {
    job.OperatorDetails = { ...job.OperatorDetails, userName: '-', email: '-' }
    job.createdBy = '-'
    return
  }
  const email = (CurrentUser.Email ?? '').toLowerCase()
  if (CurrentProfile.OperatorDetails?.email?.toLowerCase() === email) return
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
