// Whether a label has a result already, asked before a test. These two tests have rules of their own; all
// others go by `findRepeatedLabel`.
import { Status } from '../core/constants'
import { logError, toJson } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { pathOfJob } from '../repositories/jobFiles'
import { findPair } from '../repositories/pairLabels'
import { TestResultRepo } from '../repositories/testResultRepo'

/** It never fails: a test must not wait for results that cannot be listed. */
async function listResults(job: ProjectProfileModel) {
  const { ProjectName, ProfileName } = pathOfJob(job)
  try {
    return await TestResultRepo.getTestResultDataByProjectAndProfile(ProjectName, ProfileName)
  } catch (error) {
    logError(`The labels in use cannot be read | ${toJson(error)}`)
    return []
  }
}

/** For a reference cord: by a result of whatever kind, or those of a pair. */
export async function isLabelUsed(label: string, job: ProjectProfileModel): Promise<boolean> {
  const results = await listResults(job)
  return results.some(
    ({ LabelName }) => LabelName === label || findPair(LabelName, job)?.label === label,
  )
}

const verdicts: readonly unknown[] = Object.values(Status)

/** For a simplex test: by the newest result, and a mere inspection is none. */
export async function isLabelTested(label: string, job: ProjectProfileModel): Promise<boolean> {
  const [newest] = (await listResults(job))
    .filter(({ LabelName, InspectionOnly }) => LabelName === label && !InspectionOnly)
    .sort((left, right) => Number(right.TimeStamp) - Number(left.TimeStamp))
  return verdicts.includes(newest?.TestStatus)
}
