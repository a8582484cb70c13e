/*
 * Turns the locks of the chosen jobs over in one call, once the shared lock dialog starts the
 * work. An extra question is passed along if at least one of them is locked.
 */
import { LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import { strings } from '../../i18n/strings'
import { LockDialog } from '../../projects/LockDialog'
import { lockJobs } from '../../repositories/locking'
import type { JobDialogProps } from './jobList'

/** Locks the jobs that were shown as open and unlocks the others. */
export function LockJobsDialog({ jobs, onClose, onResume }: JobDialogProps) {
  // Each job gets the opposite of its own state, so a mixed choice stays mixed. A job without a
  // record counts as open and is locked.
  const locks = jobs.map(({ ProjectName, ProfileName, record }) => ({
    ProjectName,
    ProfileName,
    IsLock: !record?.IsLock,
  }))
  const turn = () =>
    lockJobs(locks).catch(error => {
      logError('The locks are not changed', LogCategory.DATABASE, error)
      // Thrown again after logging, so the dialog learns that the work has failed.
      throw error
    })
  return (
    <LockDialog
      question={
        jobs.some(({ record }) => record?.IsLock)
          ? strings.ProfileListScreen.LOCKUNLOCKDESCRIPTION
          : undefined
      }
      work={turn}
      onClose={onClose}
      onResume={onResume}
    />
  )
}
