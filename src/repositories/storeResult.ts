import { isCloudMember } from '../core/cloudUser'
import { ActionFileType, LogCategory, UserAction } from '../core/constants'
import { CurrentUser } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { deepCopy } from '../core/json'
import { logError, toJson } from '../core/log'
import type { AnyTestResult, ProjectProfileModel } from '../core/records'
import { StorageManager } from '../storage/storageManager'
import { FiberInspectionRecords } from './inspectionRecords'
import { changeJobInTurn, isCurrentJob, pathOfJob } from './jobFiles'
import { queueFile } from './queuedFiles'
import { assignResultNames, withInspectionPrefix } from './resultNames'

/** A label read by the camera or typed, for the next result to be saved; edited in place. */
export const Scan = { IsScanned: false, ScannedText: '' }

/**
 * Stores a finished, named result with its job, wherever that lies by now. An inspection that was made
 * before its label was tested moves into the result's file.
 */
export const createTestResultV3 = (result: AnyTestResult): Promise<true> =>
  changeJobInTurn(async (): Promise<true> => {
    const job = pathOfJob(result.ProjectProfileDetail)
    const inspection = await FiberInspectionRecords.readStandaloneInspection(
      job.ProjectName,
      job.ProfileName,
      result.Id ?? '',
    )
    if (inspection) result.ID = withInspectionPrefix(result.ID)
    const path = { ...job, TestResultName: result.ID }
    const storage = new StorageManager()
    await storage.writeFile(result, ActionFileType.TESTRESULT, path, false, inspection?.records)
    if (inspection) await FiberInspectionRecords.discardStandaloneInspection(inspection)
    void queueFile(UserAction.UPLOAD_TEST_RESULT, path)
    return true
  })

/** Who tested: the signed-in member of the organisation, or nobody by name. */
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

/** A label that was read from the cable goes to the next save, once. */
export function takeScannedLabel(): string | undefined {
  const label = Scan.IsScanned && Scan.ScannedText ? Scan.ScannedText : undefined
  Scan.IsScanned = false
  Scan.ScannedText = ''
  return label
}

/**
 * Names and stores results under the labels in their `ID`; answers the job's current label. After a
 * reference cord the job tests cables again.
 */
export async function storeLabelled(
  results: readonly AnyTestResult[],
  isCord: boolean,
): Promise<string> {
  for (const result of results) {
    const job = deepCopy(result.ProjectProfileDetail)
    result.Id = result.ID
    result.ProjectProfileDetail = job
    if (job.Cable) job.Cable.CableId = result.ID
    await stampOperator(job)
    result.TimeStamp ||= Date.now()
  }
  assignResultNames(results)
  for (const result of results) await createTestResultV3(result)
  const context = pathOfJob(results[0]!.ProjectProfileDetail)
  const stored = await new StorageManager().readFile(ActionFileType.CURRENTLABEL, context)
  if (isCord && isCurrentJob(context)) setCurrentProfile({ ...CurrentProfile, ISTRCON: false })
  return stored.CurrentLabel
}
