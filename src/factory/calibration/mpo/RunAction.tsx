/*
 * Draws the button that starts a run over the rows of a bench, with label and progress bar below
 * it while the run goes on. It starts nothing itself: `onPress` does, and progress comes back
 * through the bench state.
 */
import type { ReactNode } from 'react'
import { useLiveValue } from '../../../core/liveValue'
import { ActionButton } from '../../../ui/ActionButton'
import { ProgressBar } from '../../../ui/ProgressBar'
import styles from './benchScreen.module.css'
import type { MpoBench } from './mpoBench'
import type { ReferenceReading } from './referenceReadings'

interface RunActionProps<Row extends ReferenceReading> {
  bench: MpoBench<Row>
  label: string
  /**
   * Counts between runs alone; during a run the button shows as loading instead of disabled.
   */
  isLocked: boolean
  onPress: () => void
  testID: string
  /** What became of the last run. */
  children?: ReactNode
}

/** Writes all rows, and says how far that is. */
export function RunAction<Row extends ReferenceReading>({
  bench,
  label,
  isLocked,
  onPress,
  testID,
  children,
}: RunActionProps<Row>) {
  // The share is a fraction, so 3 completed of 12 gives 0.25. It is computed during a run and not
  // before, when there may be no total to divide by.
  const run = useLiveValue(bench.state, state => state.run)
  return (
    <div className={styles.action}>
      <ActionButton
        label={label}
        onPress={onPress}
        disabled={isLocked && !run.isRunning}
        isLoading={run.isRunning}
        testID={testID}
      />
      {run.isRunning && (
        <>
          <p role="status" data-testid="RunLabel">
            {run.label}
          </p>
          <ProgressBar label={run.label} share={run.completed / run.total} />
        </>
      )}
      {children}
    </div>
  )
}
