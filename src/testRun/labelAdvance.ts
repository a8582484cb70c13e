// The label of the next test, and those of the results that one test gives.
import { ActionFileType, LabelSchemeType, LogCategory, TestOptionDetails } from '../core/constants'
import { logError, toJson } from '../core/log'
import { Name } from '../core/names'
import type { ProjectProfileModel } from '../core/records'
import { changeJob, changeJobInTurn, pathOfJob } from '../repositories/jobFiles'
import { readLabels as readStoredLabels } from '../repositories/labelFiles'
import {
  getNextAdHocLabel,
  getNextNumberedLabel,
  labelsOfScheme,
} from '../repositories/labelRanges'
import { findPair, labelSuffixes, takesTwoLabels, withSuffixes } from '../repositories/pairLabels'
import { saveInOneStep } from '../repositories/projectSettings'
import { findLabel } from '../repositories/resultCounts'
import { type LabelTests, readLabelTests } from '../repositories/testedLabels'
import { StorageManager, type StoredLabel } from '../storage/storageManager'

type LabelledJob = Pick<
  ProjectProfileModel,
  'Id' | 'Project' | 'ProfileName' | 'LabelScheme' | 'TestOption' | 'TestOptionDetails'
>

/** Its labels are typed at each test. */
export const isAdHoc = (job: Pick<LabelledJob, 'LabelScheme'>): boolean =>
  job.LabelScheme?.LabelSchmeType === LabelSchemeType.ADHOCLABEL

/** A lost list must not hold up a result that is stored already: the job's scheme gives it again. */
export async function readLabels(job: LabelledJob): Promise<string[]> {
  try {
    return await readStoredLabels(pathOfJob(job))
  } catch (error) {
    logError(`Label list is not readable | ${toJson(error)}`, LogCategory.DATABASE)
    return labelsOfScheme(job.LabelScheme)
  }
}

const readStoredLabel = (job: LabelledJob): Promise<StoredLabel> =>
  new StorageManager().readFile(ActionFileType.CURRENTLABEL, pathOfJob(job))

export async function getCurrentLabelFromStorage(job: LabelledJob): Promise<string> {
  // A result that is being saved moves the label on first.
  await changeJobInTurn(async () => {})
  const label: string | undefined = (await readStoredLabel(job))?.CurrentLabel
  if (isAdHoc(job)) return label || Name.DefaultAdhocLabelName
  return label ?? job.LabelScheme?.CurrentLabel ?? ''
}

/** The place in the list to which the tests have come; none where the user has chosen the label. */
const readPosition = (job: LabelledJob): Promise<number | undefined> =>
  readStoredLabel(job).then(
    ({ Position }) => Position,
    () => undefined,
  )

// Labels of one test's results

/** Where a label stands in its job's list; -1 when it does not. */
async function findPosition(
  label: string,
  labels: readonly string[],
  job: LabelledJob,
): Promise<number> {
  // Of equal labels the one counts to which the tests have come.
  const position = (await readPosition(job)) ?? -1
  return labels[position] === label ? position : labels.indexOf(label)
}

/** So many from a place on; the list begins again after its end. */
const takeFromList = <T>(list: readonly T[], start: number, count: number): T[] =>
  Array.from({ length: count }, (_, index) => list[(start + index) % list.length]!)

const countLabelsOfTest = (job: LabelledJob): number => (takesTwoLabels(job) ? 2 : 1)

/** The cable ids of the results that one test gives under a label. */
export async function getAssignedCableIds(
  label: string,
  count: number,
  job: LabelledJob,
): Promise<string[]> {
  const details = job.TestOptionDetails
  if (!label || count <= 0) return []
  if (count === 1) return [label]
  if (details && labelSuffixes[details]) return withSuffixes(label, count, details)
  if (details === TestOptionDetails.SEQUENTIAL_LId && !isAdHoc(job)) {
    const labels = await readLabels(job)
    const start = await findPosition(label, labels, job)
    if (start >= 0) return takeFromList(labels, start, count)
    if (labels.length > 0) return withSuffixes(label, count, TestOptionDetails.APPEND_1_2)
  }
  const next = isAdHoc(job) ? getNextAdHocLabel : getNextNumberedLabel
  const ids = [label]
  while (ids.length < count) ids.push(next(ids.at(-1)!))
  return ids
}

// The next test's label

/** The label to which something was added for each result; undefined when each has one of its own. */
function getBaseLabelForNextCurrentLabel(
  ids: readonly string[],
  details: LabelledJob['TestOptionDetails'],
): string | undefined {
  // A single result has the label itself, although that may end as if something were added.
  const added = ids.length > 1 && details && labelSuffixes[details]?.(0)
  return added ? ids[0]!.slice(0, -added.length) : undefined
}

/** Without an answer no label seems to have a test. */
const readTests = (job: LabelledJob, labelOf: (name: string) => string | undefined) =>
  readLabelTests(pathOfJob(job), labelOf).catch(error => {
    logError(`The tested labels cannot be read | ${toJson(error)}`, LogCategory.DATABASE)
    return new Map<string, LabelTests>()
  })

/** Of each place in a list, whether its cable still has to be tested. */
async function findUntested(labels: readonly string[], job: LabelledJob): Promise<boolean[]> {
  const known = new Set(labels)
  const tests = await readTests(job, name => findLabel(known, name))
  // Each of several equal labels is there for a test of its own.
  const before = new Map<string, number>()
  return labels.map(label => {
    const count = before.get(label) ?? 0
    before.set(label, count + 1)
    return (tests.get(label)?.size ?? 0) <= count
  })
}

/**
 * The label whose test would be repeated by one that begins at `label`, because the list has begun again.
 * A label that the user has chosen may have a test, and so may the one right behind it. It never fails.
 */
export async function findRepeatedLabel(
  label: string,
  job: LabelledJob,
): Promise<string | undefined> {
  if (isAdHoc(job)) return undefined
  const labels = await readLabels(job)
  const start = await findPosition(label, labels, job)
  if (start < 0) return undefined
  const isChosen = (await readPosition(job)) !== start
  const isUntested = await findUntested(labels, job)
  const repeated = takeFromList([...labels.keys()], start, countLabelsOfTest(job)).find(
    place => !isUntested[place] && !(isChosen && place >= start),
  )
  return repeated === undefined ? undefined : labels[repeated]
}

/**
 * Where the next test belongs, after one that has taken `count` places of a list from `start` on: to the
 * next place without a result, with another beside it if a test needs two. Where all have one, or nobody
 * can tell, the next in order has to do.
 */
async function findNextPlace(
  labels: readonly string[],
  { start, count, needed }: { start: number; count: number; needed: number },
  job: LabelledJob,
): Promise<number> {
  const isUntested = await findUntested(labels, job)
  const places = takeFromList([...labels.keys()], start, labels.length)
  // Their results are only on their way to the disk.
  for (const place of places.splice(0, count)) isUntested[place] = false
  const hasRoom = (place: number) => takeFromList(isUntested, place, needed).every(Boolean)
  const next = places.find(hasRoom) ?? places.find(place => isUntested[place])
  return next ?? (start + count) % labels.length
}

/** Counts on from a label that was typed or is the last of a list, past those that have a test already. */
async function countOn(
  label: string,
  job: LabelledJob,
  getNext = getNextAdHocLabel,
): Promise<string> {
  const tests = await readTests(job, name => findPair(name, job)?.label ?? name)
  let next = getNext(label)
  while (tests.has(next)) next = getNext(next)
  return next
}

/** For a cable that must not get the current label: the first free one of the list, or one behind its end. */
export async function findFreeLabel(job: LabelledJob): Promise<string> {
  const labels = await readLabels(job)
  const isUntested = await findUntested(labels, job)
  const isFree = (place: number) =>
    takeFromList(isUntested, place, countLabelsOfTest(job)).every(Boolean)
  const free = labels.find((_, place) => isFree(place))
  if (free) return free
  const last = labels.at(-1)!
  const hasOneNumber = getNextNumberedLabel(last) !== last
  return countOn(last, job, hasOneNumber ? getNextNumberedLabel : getNextAdHocLabel)
}

/**
 * The label after those of one test's results, which were made up with the given details. The label
 * stays when the job's list does not know them.
 */
async function getNextCurrentLabel(
  ids: readonly string[],
  details: LabelledJob['TestOptionDetails'],
  job: LabelledJob,
): Promise<StoredLabel> {
  const base = getBaseLabelForNextCurrentLabel(ids, details)
  if (isAdHoc(job)) return { CurrentLabel: await countOn(base ?? ids.at(-1)!, job) }
  const labels = await readLabels(job)
  const used = base === undefined ? ids : [base]
  const start = await findPosition(used[0]!, labels, job)
  if (start < 0) {
    const stored = await readStoredLabel(job).catch(() => undefined)
    return stored ?? { CurrentLabel: job.LabelScheme?.CurrentLabel ?? '' }
  }
  const count = used.filter((id, index) => id === labels[(start + index) % labels.length]).length
  const Position = await findNextPlace(labels, { start, count, needed: used.length }, job)
  return { CurrentLabel: labels[Position]!, Position }
}

/** A job whose next result has the given label. */
export const withLabel = <J extends ProjectProfileModel>(job: J, label: string): J => ({
  ...job,
  ...(job.LabelScheme && { LabelScheme: { ...job.LabelScheme, CurrentLabel: label } }),
  ...(job.Cable && { Cable: { ...job.Cable, CableId: label } }),
})

/**
 * Changes a job's current label, in its own file and with the job, in one step with whatever else the
 * work does there. The app goes on with the old label until all is on the disk.
 */
async function changeLabel(
  job: ProjectProfileModel,
  work: (storage: StorageManager, found: ProjectProfileModel) => Promise<StoredLabel>,
): Promise<string> {
  let label: string | undefined
  await changeJob(job, found => (label ? withLabel(found, label) : { ...found }), {
    isWrittenFirst: true,
    write: found =>
      saveInOneStep(async storage => {
        const stored = await work(storage, found)
        if (!stored.CurrentLabel) return
        label = stored.CurrentLabel
        const path = pathOfJob(found)
        Object.assign(found, withLabel(found, label))
        await storage.writeFile(stored, ActionFileType.CURRENTLABEL, path)
        await storage.writeFile(found, ActionFileType.JOBSETTING, path)
      }),
  })
  return label ?? ''
}

/** Has the next test of a job begin at a label. */
export async function persistCurrentLabel(label: string, job: ProjectProfileModel): Promise<void> {
  if (label) await changeLabel(job, async () => ({ CurrentLabel: label }))
}

/**
 * Has a job that got other labels go on at one without a test. It stays at a used label only where its
 * user may have chosen that: `former` had others left then.
 */
export async function leaveUsedLabel(
  job: ProjectProfileModel,
  former: ProjectProfileModel['LabelScheme'],
): Promise<void> {
  const label = job.LabelScheme?.CurrentLabel ?? ''
  const isChosen =
    label === former?.CurrentLabel &&
    (await findUntested(labelsOfScheme(former), job)).includes(true)
  if (isChosen || isAdHoc(job)) return
  const labels = await readLabels(job)
  const start = labels.indexOf(label)
  const isUntested = await findUntested(labels, job)
  if (start < 0 || isUntested[start]) return
  const next = takeFromList([...labels.keys()], start, labels.length).find(at => isUntested[at])
  if (next !== undefined) await persistCurrentLabel(labels[next]!, job)
}

/**
 * Moves a job on to the label after those of a test's results, with the step that stores these. What
 * `store` answers is the job as it came back with them.
 */
export const advanceCurrentLabelAfterSave = (
  ids: readonly string[],
  job: ProjectProfileModel,
  store: (
    storage: StorageManager,
    job: ProjectProfileModel,
  ) => Promise<ProjectProfileModel | undefined>,
): Promise<string> =>
  changeLabel(job, async (storage, found) => {
    Object.assign(found, await store(storage, found))
    // The job may have got other labels since the test.
    return getNextCurrentLabel(ids, job.TestOptionDetails, found)
  })
