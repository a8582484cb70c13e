import { useState } from 'react'
import { getCurrentJobKey } from '../core/currentProfile'
import { useCurrent } from '../core/readers'

/** What was chosen for the job that was current when the screen opened. Another one must not get it. */
export function useJobsOwn<Choice>(choice: Choice): Choice | undefined {
  const job = useCurrent(getCurrentJobKey)
  const [owner] = useState(job)
  return job === owner ? choice : undefined
}

/** A choice that the user is asked about, and what puts it in question or ends that. */
export function useQuestionedChoice<Choice>() {
  const job = useCurrent(getCurrentJobKey)
  const [question, setQuestion] = useState<{ choice: Choice; job: string }>()
  const put = (choice?: Choice) => setQuestion(choice && { choice, job })
  // Another job may become current meanwhile, and must not get it.
  return [question?.job === job ? question.choice : undefined, put] as const
}
