import { useEffect } from 'react'
import type { TestOutcome } from './testOutcome'

const open = new Set<TestOutcome>()

/** Whether a test screen, covered or not, has a result that is not on disk. */
export const hasUnsavedResult = (): boolean => [...open].some(outcome => outcome.isUnsaved())

/** Counts the result among the unsaved ones for as long as its screen is open. */
export function useUnsavedResult(outcome: TestOutcome): void {
  useEffect(() => {
    open.add(outcome)
    return () => void open.delete(outcome)
  }, [outcome])
}
