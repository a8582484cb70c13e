// How the labels of a job were tested last.
import type { Status } from '../core/constants'
import type { ProjectProfileModel } from '../core/records'
import { pathOfJob } from '../repositories/jobFiles'
import { findPair } from '../repositories/pairLabels'
import { findLabel } from '../repositories/resultCounts'
import { type LabelTests, readLabelTests } from '../repositories/testedLabels'
import { isAdHoc, readLabels } from './labelAdvance'

const findLast = (tests: LabelTests): Status =>
  [...tests].reduce((last, test) => (Number(test[0]) > Number(last[0]) ? test : last))[1]

/** Labels without a test of their cable are missing. */
export async function readLastVerdicts(
  labels: readonly string[],
  job: ProjectProfileModel,
): Promise<Map<string, Status>> {
  const known = new Set(labels)
  // Typed labels stand in no list: a result has its own, unless it is one of a pair.
  const tests = await readLabelTests(pathOfJob(job), name =>
    isAdHoc(job) ? (findPair(name, job)?.label ?? name) : findLabel(known, name),
  )
  return new Map([...tests].map(([label, found]) => [label, findLast(found)]))
}

/** Undefined for a label without a test. That of a single result, such as "03-A", has its own verdict. */
export const readLastVerdict = async (
  label: string,
  job: ProjectProfileModel,
): Promise<Status | undefined> =>
  (await readLastVerdicts([...(await readLabels(job)), label], job)).get(label)
