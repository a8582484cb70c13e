// A test of a fiber pair can give a result for each fiber. Their labels are that of the pair, with something added.
import { LabelSchemeType, TestOptionDetails, TestOptionType } from '../core/constants'
import type { ProjectProfileModel } from '../core/records'
import { fibers } from '../storage/inspectionSets'
import { labelsOfScheme } from './labelRanges'

/** What is added to the label of each result, counted from 0. */
export const labelSuffixes: Partial<Record<TestOptionDetails, (index: number) => string>> = {
  [TestOptionDetails.APPEND_1_2]: index => `-${index + 1}`,
  [TestOptionDetails.APPEND_A_B]: index => `-${String.fromCharCode(65 + index)}`,
}

export const withSuffixes = (label: string, count: number, details: TestOptionDetails): string[] =>
  Array.from({ length: count }, (_, index) => label + labelSuffixes[details]!(index))

/** Those that any job adds. */
export const pairSuffixes: readonly string[] = [
  ...withSuffixes('', 2, TestOptionDetails.APPEND_1_2),
  ...withSuffixes('', 2, TestOptionDetails.APPEND_A_B),
]

type PairJob = Partial<
  Pick<ProjectProfileModel, 'TestOption' | 'TestOptionDetails' | 'LabelScheme'>
>

/** What a job adds for the two results of a pair; nothing where each has a label of its own. */
const getPairSuffixes = ({ TestOption, TestOptionDetails: details }: PairJob): string[] =>
  TestOption === TestOptionType.DUPLEXFIBER_SEPARATEID && details && labelSuffixes[details]
    ? withSuffixes('', 2, details)
    : []

const isTyped = ({ LabelScheme }: PairJob): boolean =>
  LabelScheme?.LabelSchmeType === LabelSchemeType.ADHOCLABEL

/** Each fiber of a pair has a label of the job's list for itself. */
export const takesTwoLabels = (job: PairJob): boolean =>
  job.TestOption === TestOptionType.DUPLEXFIBER_SEPARATEID &&
  job.TestOptionDetails === TestOptionDetails.SEQUENTIAL_LId &&
  !isTyped(job)

/** Such a job adds a number to a label that does not stand in its list. */
const isBesideList = (label: string, job: PairJob): boolean =>
  takesTwoLabels(job) && !labelsOfScheme(job.LabelScheme).includes(label)

/** The pair, and which of its fibers, 1 or 2, a result of that label holds; undefined for one that holds all. */
export function findPair(
  label: string,
  job: PairJob,
): { label: string; fiber: number } | undefined {
  const suffixes = isBesideList(label, job)
    ? withSuffixes('', 2, TestOptionDetails.APPEND_1_2)
    : getPairSuffixes(job)
  const suffix = suffixes.find(ending => label.endsWith(ending))
  if (!suffix) return undefined
  return { label: label.slice(0, -suffix.length), fiber: suffixes.indexOf(suffix) + 1 }
}

/** The labels under which the end faces of a result are looked at, each with the fibers that it has there. */
export function inspectedLabelsOf(
  label: string,
  job: PairJob,
): { label: string; held: readonly number[] }[] {
  const pair = findPair(label, job)
  const own = { label, held: fibers }
  if (!pair) return [own]
  const ofPair = { label: pair.label, held: [pair.fiber] }
  // Typed labels go on with "A-1" after "A": there it is the next pair too, and not only a fiber of "A".
  return isTyped(job) ? [ofPair] : [own, ofPair]
}
