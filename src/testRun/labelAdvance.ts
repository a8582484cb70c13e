// The label of the next test, and those of the results that one test gives.
import { ActionFileType, LabelSchemeType, LogCategory, TestOptionDetails } from '../core/constants'
import { logError, toJson } from '../core/log'
import { Name } from '../core/names'
import type { ProjectProfileModel } from '../core/records'
import { getNextAdHocLabel, getNextNumberedLabel } from '../i18n/texts'
import {
  changeJob,
  changeJobInTurn,
  pathOfJob,
  readLabels as readStoredLabels,
} from '../repositories/jobFiles'
import { getLabelRange } from '../repositories/labelRanges'
import { StorageManager } from '../storage/storageManager'

type LabelledJob = Pick<
  ProjectProfileModel,
  'Id' | 'Project' | 'ProfileName' | 'LabelScheme' | 'TestOptionDetails'
>

const isAdHoc = (job: LabelledJob): boolean =>
  job.LabelScheme?.LabelSchmeType === LabelSchemeType.ADHOCLABEL

/** A lost list must not hold up a result that is stored already: the job's scheme gives it again. */
async function readLabels(job: LabelledJob): Promise<string[]> {
  try {
    return await readStoredLabels(pathOfJob(job))
  } catch (error) {
    logError(`Label list is not readable | ${toJson(error)}`, LogCategory.DATABASE)
    const { Start = '', End = '', DataArray } = job.LabelScheme ?? {}
    return DataArray ?? getLabelRange(Start, End)
  }
}

export async function getCurrentLabelFromStorage(job: LabelledJob): Promise<string> {
  const stored = await new StorageManager().readFile(ActionFileType.CURRENTLABEL, pathOfJob(job))
  const label: string | undefined = stored?.CurrentLabel
  if (isAdHoc(job)) return label || Name.DefaultAdhocLabelName
  return label ?? job.LabelScheme?.CurrentLabel ?? ''
}

// Labels of one test's results

const suffixes: Partial<Record<TestOptionDetails, (index: number) => string>> = {
  [TestOptionDetails.APPEND_1_2]: index => `-${index + 1}`,
  [TestOptionDetails.APPEND_A_B]: index => `-${String.fromCharCode(65 + index)}`,
}

const withSuffixes = (label: string, count: number, details: TestOptionDetails): string[] =>
  Array.from({ length: count }, (_, index) => label + suffixes[details]!(index))

/** The labels that follow in the job's list, which begins again after its end. */
function takeFromList(labels: readonly string[], label: string, count: number): string[] {
  const start = labels.indexOf(label)
  if (start < 0) return withSuffixes(label, count, TestOptionDetails.APPEND_1_2)
  return Array.from({ length: count }, (_, index) => labels[(start + index) % labels.length]!)
}

/** The cable ids of the results that one test gives under a label. */
export async function getAssignedCableIds(
  label: string,
  count: number,
  job: LabelledJob,
): Promise<string[]> {
  const details = job.TestOptionDetails
  if (!label || count <= 0) return []
  if (count === 1) return [label]
  if (details && suffixes[details]) return withSuffixes(label, count, details)
  if (details === TestOptionDetails.SEQUENTIAL_LId && !isAdHoc(job)) {
    const labels = await readLabels(job)
    if (labels.length > 0) return takeFromList(labels, label, count)
  }
  const next = isAdHoc(job) ? getNextAdHocLabel : getNextNumberedLabel
  const ids = [label]
  while (ids.length < count) ids.push(next(ids.at(-1)!))
  return ids
}

// The next test's label

/** Takes off what was appended to tell the two fibers of a pair apart. */
export function getBaseLabelForNextCurrentLabel(
  label: string,
  details: TestOptionDetails | undefined,
  schemeType: LabelSchemeType | undefined,
): string {
  if (schemeType === LabelSchemeType.ADHOCLABEL) {
    // Numbers count ad hoc labels too, so only a second one is an addition.
    if (details === TestOptionDetails.APPEND_1_2) return label.replace(/(-\d+)-[12]$/, '$1')
    if (details === TestOptionDetails.APPEND_A_B) return label.replace(/(-\d+)-[AB]$/, '$1')
    return label
  }
  if (details === TestOptionDetails.APPEND_1_2) return label.replace(/-[12]$/, '')
  if (details === TestOptionDetails.APPEND_A_B) return label.replace(/-[AB]$/i, '')
  return label
}

/** The label after the saved one. One that the job's list does not know stays. */
async function getNextLabel(saved: string, job: LabelledJob): Promise<string> {
  const scheme = job.LabelScheme
  // The test before may have moved it on after this one had begun.
  const current = await getCurrentLabelFromStorage(job).catch(() => scheme?.CurrentLabel)
  // "Rack-1" may be the label of the test itself, not the first fiber of "Rack".
  const base =
    saved === current
      ? saved
      : getBaseLabelForNextCurrentLabel(saved, job.TestOptionDetails, scheme?.LabelSchmeType)
  if (isAdHoc(job)) return getNextAdHocLabel(base)
  const labels = await readLabels(job)
  const known = labels.includes(saved) ? saved : base
  const index = labels.indexOf(known)
  return index < 0 ? known : labels[(index + 1) % labels.length]!
}

/** A job whose next result has the given label. */
export const withLabel = <J extends ProjectProfileModel>(job: J, label: string): J => ({
  ...job,
  ...(job.LabelScheme && { LabelScheme: { ...job.LabelScheme, CurrentLabel: label } }),
  ...(job.Cable && { Cable: { ...job.Cable, CableId: label } }),
})

/** Stores a job's current label, in its own file and with the job. */
export async function persistCurrentLabel(label: string, job: ProjectProfileModel): Promise<void> {
  if (!label) return
  const writing = changeJobInTurn(() => {
    const stored = { CurrentLabel: label }
    return new StorageManager().writeFile(stored, ActionFileType.CURRENTLABEL, pathOfJob(job))
  })
  // Not only when the file is written: the next test may begin at once.
  const changing = changeJob(job, found => withLabel(found, label)).catch(error => {
    const text = `Failed to sync current label to job settings | label:${label} | ${toJson(error)}`
    logError(text, LogCategory.DATABASE)
  })
  await writing
  await changing
}

/** Moves a job on to the label after the one just saved, and tells it. */
export async function advanceCurrentLabelAfterSave(
  saved: string,
  job: ProjectProfileModel,
): Promise<string> {
  if (!saved) return saved
  const next = await getNextLabel(saved, job)
  await persistCurrentLabel(next, job)
  return next
}
