import { useState } from 'react'
import { getCurrentJobKey } from '../core/currentProfile'
import { useCurrent } from '../core/readers'

/** What was chosen for the job that was current when the screen opened. Another one must not get it. */
export function useJobsOwn<Choice>(choice: Choice): Choice | undefined {
  const job = useCurrent(getCurrentJobKey)
  const [owner] = useState(job)
  return job === owner ? choice : undefined
}
