import { useEffect } from 'react'
import type { TestOutcome } from './testOutcome'

const open = new Set<TestOutcome>()

/** Whether a test screen, covered or not, has a result that is not on disk. */
export const hasUnsavedResult = (): boolean => [...open].some(outcome => outcome.isUnsaved())

/** Once none of them is being saved: each save may move its job on to another label. */
export async function resultsSettled(): Promise<void> {
  await Promise.all([...open].map(outcome => outcome.settled()))
}

/** Counts the result among the unsaved ones for as long as its screen is open. */
export function useUnsavedResult(outcome: TestOutcome): void {
  useEffect(() => {
    open.add(outcome)
    return () => void open.delete(outcome)
  }, [outcome])
}
