import { useCallback, useState } from 'react'
import { CurrentProfile, getCurrentJobKey } from '../core/currentProfile'
import { useCurrent } from '../core/readers'
import type { ProjectProfileModel } from '../core/records'
import { useFocusEffect } from '../ui/navigation'

/**
 * What a screen works on, taken from the current job whenever the screen is seen again. Another job that
 * becomes current must not get what was typed for the last.
 */
export function useJobCopy<Copy>(take: (job: ProjectProfileModel) => Copy): Copy {
  const [copy, setCopy] = useState(() => take(CurrentProfile))
  const job = useCurrent(getCurrentJobKey)
  // biome-ignore lint/correctness/useExhaustiveDependencies: another job is another copy
  useFocusEffect(useCallback(() => setCopy(() => take(CurrentProfile)), [job, take]))
  return copy
}
