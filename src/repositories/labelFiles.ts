// A job's list of labels, and the one at which its tests go on.
import { ActionFileType, LabelSchemeType, LogCategory } from '../core/constants'
import { logError } from '../core/log'
import type { LabelModel, ProjectProfileModel } from '../core/records'
import { StorageManager, type StoredLabel } from '../storage/storageManager'
import { type JobPath, pathOfJob } from './jobFiles'
import { getLabelRange } from './labelRanges'

export async function readLabels(path: JobPath): Promise<string[]> {
  const labels: unknown = await new StorageManager().readFile(ActionFileType.LABELS, path)
  if (!Array.isArray(labels)) throw new Error(`The job "${path.ProfileName}" has no label list.`)
  return labels
}

/** Unless told otherwise its tests begin with the first one, which is then nobody's choice. */
export async function writeLabels(
  path: JobPath,
  labels: readonly string[],
  next: StoredLabel = { CurrentLabel: labels[0] ?? '', Position: 0 },
  storage = new StorageManager(),
): Promise<void> {
  await storage.writeFile(labels, ActionFileType.LABELS, path)
  await storage.writeFile(next, ActionFileType.CURRENTLABEL, path)
}

/** Every label from the first to the last. */
export function generateValuesBetween(start: string, end: string): string[] {
  const labels = getLabelRange(start, end)
  if (labels.length === 0) throw new Error('Invalid label range.')
  return labels
}

const hasEndsOf = ({ Start, End }: LabelModel, labels: readonly string[]): boolean =>
  labels.length > 0 && labels[0] === Start && labels.at(-1) === End

const isSameList = (left: readonly string[], right: readonly string[]): boolean =>
  left.length === right.length && left.every((label, i) => label === right[i])

/**
 * Where the tests of a job go on with other labels: at theirs while there is one, else at what has taken
 * its place between the same ends, or at the beginning. Typed labels go on as they are.
 */
export function followLabel(
  label: string,
  before: readonly string[],
  labels: readonly string[],
): string {
  const isTyped = before.length === 0 && labels.length === 0
  if (isTyped || labels.includes(label)) return label
  const hasSameEnds = before[0] === labels[0] && before.at(-1) === labels.at(-1)
  return (hasSameEnds && labels[before.indexOf(label)]) || (labels[0] ?? '')
}

function importedLabels({ DataArray }: LabelModel): string[] {
  if (!DataArray) throw new Error('The imported labels are missing.')
  return DataArray
}

/**
 * Brings the label files in line with the label scheme of a job that is saved. A job is saved at every
 * change of its settings, so a list of thousands of labels is written only when it changed.
 */
export async function updateLabelFiles(
  storage: StorageManager,
  job: ProjectProfileModel,
): Promise<void> {
  const path = pathOfJob(job)
  const scheme = job.LabelScheme
  const type = scheme?.LabelSchmeType
  const isAdHoc = type === LabelSchemeType.ADHOCLABEL
  const isSimple = type === LabelSchemeType.SIMPLELABEL
  if (!isAdHoc && !isSimple && type !== LabelSchemeType.IMPORTLABEL) return
  const found: unknown = await storage.readIfSound(ActionFileType.LABELS, path)
  if (isAdHoc) {
    const isStored = Array.isArray(found) && found.length === 0
    if (!isStored) await writeLabels(path, [], { CurrentLabel: '' }, storage)
    return
  }
  const stored: string[] = Array.isArray(found) ? found : []
  // A record that has lost its imported labels says nothing against them.
  if (!isSimple && !scheme.DataArray?.length && hasEndsOf(scheme, stored)) return
  let labels: string[]
  try {
    labels = isSimple ? generateValuesBetween(scheme.Start, scheme.End) : importedLabels(scheme)
  } catch (error) {
    const kind = isSimple ? 'SIMPLE' : 'IMPORT'
    const text = `ERROR IN CHECKING LABEL FILE EXISTENSE FOR ${kind} LABEL:::`
    logError(text, LogCategory.ACTION, error)
    return
  }
  if (isSameList(labels, stored)) return
  // A job that is new here has no such file.
  const current = await storage.readIfSound(ActionFileType.CURRENTLABEL, path)
  const next = current && { CurrentLabel: followLabel(current.CurrentLabel, stored, labels) }
  await writeLabels(path, labels, next, storage)
}
