// Nothing leads here: the app's buttons take the live test.
import { useEffect } from 'react'
import { Status } from '../../core/constants'
import { isSimpleFiberJob } from '../../core/kinds'
import { setupOfJob } from '../../measurement/setReference'
import { recordTesterError } from '../../testRun/testRun'
import { endTesterDisplay, showOnTester } from '../../testRun/verdict'
import type { LiveTest } from '../liveTest/liveTest'
import type { RunState } from '../liveTest/testRunFlow'

/** The first direction of a link is measured. */
const HALF_DONE = { from: 0, until: 100 }

/** Has a fiber tester show where its test stands, and keeps what it says of its silence. */
export function useTesterDisplay(test: LiveTest, run: RunState): void {
  useEffect(() => {
    const { job } = test.tested
    if (run === 'awaitingSwap') return showOnTester(Status.PASS, job, HALF_DONE)
    if (run !== 'timedOut' || !isSimpleFiberJob(job)) return
    void recordTesterError(setupOfJob(job))
    return endTesterDisplay
  }, [test, run])
}
