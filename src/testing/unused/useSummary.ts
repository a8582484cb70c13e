// Nothing leads here: the app's buttons take the live test.
import { useCallback, useEffect } from 'react'
import { AutomatedAutoTestInfo } from '../../core/current'
import { useLiveValue } from '../../core/liveValue'
import { readNumber } from '../../core/numbers'
import { keepTestedJob } from '../../repositories/jobsInUse'
import { showOnTester } from '../../testRun/verdict'
import { useContinuousTest } from '../../ui/AutomatedAutotestInProgressIndication'
import { useFocusEffect, useNavigation } from '../../ui/navigation'
import { followConnection } from '../cabling'
import type { TestOutcome } from '../liveTest/testOutcome'
import { toHub } from '../routes'

/** How long the tester shows the verdict, too. */
const DISPLAY = { from: 500, until: 3000 }

/** Milliseconds until the next test of a series is due; none was missed that is overdue. */
function untilNextTest(): number {
  const { StartTime = 0, TestInterval } = AutomatedAutoTestInfo
  const elapsed = Math.ceil((Date.now() - StartTime) / 1000)
  return Math.max(0, (readNumber(TestInterval) ?? 0) - elapsed) * 1000
}

/** What happens around a result while its summary is open. */
export function useSummary(outcome: TestOutcome): void {
  const navigation = useNavigation()
  const isSeries = useContinuousTest() !== null
  const isSaved = useLiveValue(outcome.state, shown => shown?.save === 'done')
  const openHub = useCallback(() => {
    // Something else may have opened meanwhile.
    if (navigation.isFocused()) navigation.dispatch(toHub())
  }, [navigation])

  useEffect(() => {
    const { records = [], shown = 0, tested } = outcome.state.read() ?? {}
    const verdict = records[shown]?.TestStatus
    return verdict && tested && showOnTester(verdict, tested.job, DISPLAY)
  }, [outcome])

  useEffect(() => {
    // The test that kept it so far has ended with its screen.
    const isSavingMore = () => isSeries || outcome.isBeingSaved()
    return keepTestedJob(() => (isSavingMore() ? outcome.state.read()?.tested.job : undefined))
  }, [outcome, isSeries])

  useEffect(
    () =>
      followConnection(async (change, before) => {
        // The test of the far end gets a screen of its own, from which nobody may come back.
        if (change === 'farStart') void outcome.keep()
        if (change === 'rewired' && !isSeries && (await outcome.isSpent(before))) openHub()
      }),
    [outcome, isSeries, openHub],
  )

  useFocusEffect(
    useCallback(() => {
      if (!isSeries || !isSaved) return
      const timer = setTimeout(openHub, untilNextTest())
      return () => clearTimeout(timer)
    }, [isSeries, isSaved, openHub]),
  )
}
