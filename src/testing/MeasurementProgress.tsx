import { type LiveValue, useLiveValue } from '../core/liveValue'
import { AndroidProgressBar } from '../ui/AndroidProgressBar'
import { ProgressBar } from '../ui/ProgressBar'

interface MeasurementProgressProps {
  /** From 0 to 1; undefined where the tester does not tell. */
  progress: LiveValue<number | undefined>
  label: string
}

/** That a tester measures, and how far it is. */
export function MeasurementProgress({ progress, label }: MeasurementProgressProps) {
  const share = useLiveValue(progress)
  if (share === undefined) return <AndroidProgressBar barColor="var(--primary)" />
  return <ProgressBar label={label} share={share} />
}
