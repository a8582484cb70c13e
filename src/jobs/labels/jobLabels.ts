import type { Status } from '../../core/constants'
import { logError, toJson } from '../../core/log'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { pathOfJob, readLabels } from '../../repositories/jobFiles'
import { findLabelFault } from '../../repositories/resultNames'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { isValidProjectOrJobName } from '../../storage/fileNames'
import { FileType } from '../../storage/paths'
import { isAdHoc } from '../../testRun/labelAdvance'

export interface JobLabel {
  LabelName: string
  /** Of its latest result. */
  TestStatus?: Status
}

/** Whether the user may type the label. */
export const isValidLabelName = (name: string): boolean =>
  isValidProjectOrJobName(name) && !name.includes('.') && !name.includes(FileType.FileNameSeparator)

/** What keeps a typed label from being taken. */
export function findTypingFault(label: string): string | undefined {
  if (label === '' || isValidLabelName(label)) return undefined
  return findLabelFault(label) ?? strings.ProjectList_screen.VALIDATION
}

/** Scanned texts must be labels of the job, where it has a list of them. */
export const isLabelInRange = (
  name: string,
  labels: readonly JobLabel[],
  job: ProjectProfileModel,
): boolean => isAdHoc(job) || labels.some(({ LabelName }) => LabelName === name)

async function readLatestStatuses(job: ProjectProfileModel): Promise<Map<string, Status>> {
  const { ProjectName, ProfileName } = pathOfJob(job)
  const results = await TestResultRepo.getTestResultDataByProjectAndProfile(
    ProjectName,
    ProfileName,
    // Without them the labels are listed all the same.
  ).catch(() => [])
  const latest = new Map<string, { time: string; status: Status }>()
  for (const { LabelName, TestStatus, TimeStamp } of results) {
    const time = String(TimeStamp)
    const known = latest.get(LabelName)
    if (!known || time > known.time) latest.set(LabelName, { time, status: TestStatus as Status })
  }
  return new Map([...latest].map(([label, { status }]) => [label, status]))
}

/** A job's labels in their order, or others, each once and with how the job has tested it last. */
export async function loadJobLabels(
  job: ProjectProfileModel,
  others?: readonly string[],
): Promise<JobLabel[]> {
  try {
    const [names, statuses] = await Promise.all([
      others ?? readLabels(pathOfJob(job)),
      readLatestStatuses(job),
    ])
    return [...new Set(names)].map(LabelName => ({
      LabelName,
      TestStatus: statuses.get(LabelName),
    }))
  } catch (error) {
    logError(`Error loading labels: ${toJson(error)}`)
    return []
  }
}
