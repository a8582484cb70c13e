// Not how the app stores tests: `testRun/saveResult.ts` does that. Of this file it takes only
// `createTestResultForPreProduction`, on the maker's bench.
import { ActionFileType } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { deepCopy } from '../core/json'
import type { AnyTestResult, TestResultModel, TRCModel } from '../core/records'
import { StorageManager } from '../storage/storageManager'
import { changeJobInTurn, isCurrentJob, pathOfJob } from './jobFiles'
import { saveInOneStep } from './projectSettings'
import { assignResultNames } from './resultNames'
import { stampOperator } from './resultOperator'
import { splitForPreProduction, splitResult } from './splitResult'
import { storeResults } from './storeResult'

/** A label read by the camera or typed, for the next result to be saved; edited in place. */
export const Scan = { IsScanned: false, ScannedText: '' }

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
 * Nothing calls this. Stores a finished test as the job's test option asks, under the label in its `ID`
 * or one that was just read from the cable, which then is used up. Resolves with the job's current label
 * once all is on disk. `cord` are the limits of a reference cord, if one was tested.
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
