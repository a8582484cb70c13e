/*
 * Asks for the last verdict of a label and asks again whenever the folder of the job reports a
 * change. One effect follows the folder and raises a counter; the other depends on that counter,
 * reads the verdict and stores it with the subject it belongs to.
 */
import { useEffect, useReducer, useState } from 'react'
import { ActionFileType, type Status } from '../../core/constants'
import { logError, toJson } from '../../core/log'
import type { ProjectProfileModel } from '../../core/records'
import { pathOfJob } from '../../repositories/jobFiles'
import { followFolder } from '../../storage/fileManager'
import { listedFiles } from '../../storage/filePlaces'
import { readLastVerdict } from '../../testRun/lastVerdicts'

/** How a job has tested a label last, whatever happens to its results; undefined until that is known. */
export function useLastVerdict(label: string, job: ProjectProfileModel): Status | undefined {
  const [changes, noteChange] = useReducer((count: number) => count + 1, 0)
  const [found, setFound] = useState<{ subject: string; verdict?: Status }>()
  const folder = listedFiles[ActionFileType.JOBSETTING]!(pathOfJob(job))
  // One string for folder and label, so that it can be compared by value.
  const subject = toJson([folder, label])
  useEffect(() => followFolder(folder, noteChange), [folder])
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change may bring another verdict
  useEffect(() => {
    let isAsked = label !== ''
    if (!isAsked) return
    readLastVerdict(label, job)
      .catch(error => {
        logError(`The last verdict of a label cannot be read | ${toJson(error)}`)
        return undefined
      })
      .then(verdict => isAsked && setFound({ subject, verdict }))
    // An answer that arrives after the label has changed is dropped.
    return () => {
      isAsked = false
    }
  }, [subject, job, changes])
  // Just after a change of label the state still holds the former answer, which must not be shown
  // for the new one.
  return found?.subject === subject ? found.verdict : undefined
}
