import { logInfo } from '../../core/log'
import { store } from '../../core/store'
import type { JobPath } from '../../repositories/jobFiles'
import { rebuildResultName, type TestResultFileFormat } from '../../repositories/resultNames'
import { TestResultRepo } from '../../repositories/testResultRepo'

/** Puts a result where its details are shown from, and answers what they are told. */
export async function takeUpResult(
  result: TestResultFileFormat,
  { ProjectName, ProfileName }: JobPath,
) {
  const testResultFileName = rebuildResultName(result)
  const { LabelName, TestStatus, InspectionOnly } = result
  if (InspectionOnly) {
    return {
      testResultFileName,
      inspectionOnly: true,
      inspectionLabel: LabelName,
      inspectionStatus: TestStatus,
    }
  }
  const record = await TestResultRepo.getTestResultDataByFileName(
    testResultFileName,
    ProjectName,
    ProfileName,
  )
  store.dispatch({ type: 'SET_TEST_RESULTS_DATA', payload: { ...record, Id: LabelName } })
  logInfo('click the test result and got to Test Result Show screen', undefined, ProfileName)
  return { testResultFileName }
}
