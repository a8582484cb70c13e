import { isCloudMember } from '../core/cloudUser'
import { ActionFileType, LogCategory, UserAction } from '../core/constants'
import { CurrentUser } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { deepCopy } from '../core/json'
import { logError, toJson } from '../core/log'
import type { AnyTestResult, ProjectProfileModel, TestResultModel, TRCModel } from '../core/records'
import { StorageManager } from '../storage/storageManager'
import { FiberInspectionRecords } from './inspectionRecords'
import { changeJobInTurn, isCurrentJob, pathOfJob } from './jobFiles'
import { saveInOneStep } from './projectSettings'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'
import { bringTestedJob } from './recycleBin'
import { assignResultNames, withInspectionPrefix } from './resultNames'
import { splitForPreProduction, splitResult } from './splitResult'

/** A label read by the camera or typed, for the next result to be saved; edited in place. */
export const Scan = { IsScanned: false, ScannedText: '' }

/**
 * Adds finished, named results to a step, each with its job, wherever that lies by now. An inspection
 * that was made before its label was tested moves into the result's file. `tested` is their job, which
 * comes back if it was thrown away meanwhile, and then is the answer: no list would show the results
 * without it. Tests of cords leave it out, as their records have not the settings of a job; nor do they
 * take the inspection of a cable whose label they get.
 */
export async function storeResults(
  results: readonly AnyTestResult[],
  storage: StorageManager,
  tested?: ProjectProfileModel,
): Promise<ProjectProfileModel | undefined> {
  const returned = tested && (await bringTestedJob(storage, tested))
  const inspections = tested && (await FiberInspectionRecords.readForResults(results))
  for (const [index, result] of results.entries()) {
    const records = inspections?.records[index]
    const ID = records ? withInspectionPrefix(result.ID) : result.ID
    const path = { ...pathOfJob(result.ProjectProfileDetail), TestResultName: ID }
    await storage.writeFile({ ...result, ID }, ActionFileType.TESTRESULT, path, false, records)
    await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, path), storage)
  }
  if (inspections) await FiberInspectionRecords.discardStandaloneInspection(inspections, storage)
  return returned
}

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

/**
 * Names and stores results under the labels in their `ID`; answers the job's current label. After a
 * reference cord the job tests cables again.
 */
async function storeLabelled(results: readonly AnyTestResult[], isCord: boolean): Promise<string> {
  for (const result of results) {
    const job = deepCopy(result.ProjectProfileDetail)
    result.Id = result.ID
    result.ProjectProfileDetail = job
    if (job.Cable) job.Cable.CableId = result.ID
    await stampOperator(job)
    result.TimeStamp ||= Date.now()
  }
  assignResultNames(results)
  const tested = results[0]!.ProjectProfileDetail
  await saveInOneStep(storage => storeResults(results, storage, isCord ? undefined : tested))
  const { LabelScheme: scheme } = tested
  const context = pathOfJob(tested)
  if (isCord && isCurrentJob(context)) setCurrentProfile({ ...CurrentProfile, ISTRCON: false })
  const read = new StorageManager().readFile(ActionFileType.CURRENTLABEL, context)
  // The results are on disk: their save has not failed for want of a label.
  return (await read.catch(() => undefined))?.CurrentLabel ?? scheme?.CurrentLabel ?? ''
}

/**
 * Nothing calls this: `saveTestResult` stores results. Stores a finished test as the job's test option
 * asks, under the label in its `ID` or one that was just read from the cable, which then is used up.
 * Resolves with the job's current label once all is on disk. `cord` are the limits of a reference cord, if
 * one was tested.
 */
export const createTestResult = (test: AnyTestResult, cord?: TRCModel): Promise<string> =>
  // In turn, or two tests would get the one label.
  changeJobInTurn(async () => {
    const scannedLabel = Scan.IsScanned && Scan.ScannedText ? Scan.ScannedText : undefined
    const results = splitResult(test, { scannedLabel, cord })
    const current = await storeLabelled(results, cord !== undefined)
    if (Scan.ScannedText === scannedLabel)
      Object.assign(Scan, { IsScanned: false, ScannedText: '' })
    return current
  })

/** For the maker's bench, which keeps its results itself: nothing is stored. */
export async function createTestResultForPreProduction(
  test: TestResultModel,
): Promise<TestResultModel> {
  const result = splitForPreProduction(test)
  Object.assign(Scan, { IsScanned: false, ScannedText: '' })
  return result
}
