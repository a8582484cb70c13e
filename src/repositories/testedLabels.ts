// How the labels of a job were tested, as the names of its results tell.
import type { Status } from '../core/constants'
import { getFinalStatus } from '../measurement/grading'
import type { JobPath } from './jobFiles'
import { readResultNames } from './resultCounts'
import { isCableTest } from './resultNames'

/** Of one label: when each was made, and how it ended. */
export type LabelTests = Map<string, Status>

/**
 * The tests of each label that has any. `labelOf` tells to which one a result of a name belongs; that of
 * a reference cord, or an inspection alone, belongs to none.
 */
export async function readLabelTests(
  job: JobPath,
  labelOf: (name: string) => string | undefined,
): Promise<Map<string, LabelTests>> {
  const found = new Map<string, LabelTests>()
  for (const result of await readResultNames(job)) {
    const label = isCableTest(result) ? labelOf(result.LabelName) : undefined
    if (label === undefined) continue
    const tests = found.get(label) ?? new Map<string, Status>()
    // Both fibers of a pair have the time of their test, and the worse one counts.
    const { TimeStamp, TestStatus } = result
    tests.set(TimeStamp, getFinalStatus([TestStatus, tests.get(TimeStamp)]))
    found.set(label, tests)
  }
  return found
}
