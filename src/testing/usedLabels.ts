import { logError, toJson } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { pathOfJob } from '../repositories/jobFiles'
import { findPair } from '../repositories/pairLabels'
import { TestResultRepo } from '../repositories/testResultRepo'

/** Whether the job has a result under the label, of whatever kind, or those of a pair. It never fails. */
export async function isLabelUsed(label: string, job: ProjectProfileModel): Promise<boolean> {
  const { ProjectName, ProfileName } = pathOfJob(job)
  try {
    const results = await TestResultRepo.getTestResultDataByProjectAndProfile(
      ProjectName,
      ProfileName,
    )
    return results.some(
      ({ LabelName }) => LabelName === label || findPair(LabelName, job)?.label === label,
    )
  } catch (error) {
    logError(`The labels in use cannot be read | ${toJson(error)}`)
    return false
  }
}
