// Nothing leads here: the app's buttons take the live test.
import { TestOutcome } from '../liveTest/testOutcome'

let finished: TestOutcome | undefined

/** For the summary, which opens next. */
export function handOverTest(outcome: TestOutcome): void {
  finished = outcome
}

/** Each test has one summary. One that opens without a test has nothing to show. */
export function takeOverTest(): TestOutcome {
  const outcome = finished ?? new TestOutcome()
  finished = undefined
  return outcome
}
