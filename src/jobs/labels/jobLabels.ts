import type { Status } from '../../core/constants'
import { logError, toJson } from '../../core/log'
import type { ProjectProfileModel } from '../../core/records'
import { pathOfJob } from '../../repositories/jobFiles'
import { readLabels } from '../../repositories/labelFiles'
import { isAdHoc } from '../../testRun/labelAdvance'
import { readLastVerdicts } from '../../testRun/lastVerdicts'

export interface JobLabel {
  LabelName: string
  /** Of its last test. */
  TestStatus?: Status
}

/** Scanned texts must be labels of the job, where it has a list of them. */
export const isLabelInRange = (
  name: string,
  labels: readonly JobLabel[],
  job: ProjectProfileModel,
): boolean => isAdHoc(job) || labels.some(({ LabelName }) => LabelName === name)

/** A job's labels in their order, or others, each once and with how the job has tested it last. */
export async function loadJobLabels(
  job: ProjectProfileModel,
  others?: readonly string[],
): Promise<JobLabel[]> {
  try {
    const names = [...new Set(others ?? (await readLabels(pathOfJob(job))))]
    const verdicts = await readLastVerdicts(names, job).catch(error => {
      logError(`The verdicts of the labels cannot be read | ${toJson(error)}`)
      return new Map<string, Status>()
    })
    return names.map(LabelName => ({ LabelName, TestStatus: verdicts.get(LabelName) }))
  } catch (error) {
    logError(`Error loading labels: ${toJson(error)}`)
    return []
  }
}
