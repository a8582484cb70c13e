import { ActionFileType, UserAction } from '../core/constants'
import type { AnyTestResult, ProjectProfileModel } from '../core/records'
import type { StorageManager } from '../storage/storageManager'
import { FiberInspectionRecords } from './inspectionRecords'
import { pathOfJob } from './jobFiles'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'
import { bringTestedJob } from './recycleBin'
import { withInspectionPrefix } from './resultNames'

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
