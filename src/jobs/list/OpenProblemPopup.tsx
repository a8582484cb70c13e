/*
 * Shows one of two popups for a job that was not opened. For simplexRuns it gives a warning whose
 * OK closes it; otherwise it names the project and the job and lets OK run restoreJob. A restored
 * job is handed to onRestored, while a failure is logged and keeps the popup up with an error
 * message, so that the user can press again or cancel.
 */
import { useState } from 'react'
import { LogCategory } from '../../core/constants'
import { logError } from '../../core/log'
import type { ProjectProfileModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { restoreJob } from '../../projects/restoreJob'
import type { JobPath } from '../../repositories/jobFiles'
import { PopupModalComponent } from '../../ui/PopupModalComponent'

export interface OpenProblem {
  job: JobPath
  reason: 'unreadable' | 'simplexRuns'
  /** The job as the app still has it. */
  known?: ProjectProfileModel
}

interface OpenProblemProps extends OpenProblem {
  onClose: () => void
  onRestored: (job: ProjectProfileModel) => void
}

/** Says why a job is not opened, and offers to restore one that cannot be read. */
export function OpenProblemPopup({ job, reason, known, onClose, onRestored }: OpenProblemProps) {
  const [hasFailed, setFailed] = useState(false)
  if (reason === 'simplexRuns') {
    const { ALERTTITLE, SIMPLEX_ACTIVE_WARNING } = strings.Alert
    return (
      <PopupModalComponent
        labelName={ALERTTITLE}
        descriptionName={SIMPLEX_ACTIVE_WARNING}
        onpressOK={onClose}
      />
    )
  }
  // The failure handler is the second argument of then, so it hears of a rejected restoreJob and
  // not of an error thrown by onRestored.
  const restore = () =>
    restoreJob(job, known).then(onRestored, error => {
      logError('The job is not restored', LogCategory.DATABASE, error)
      setFailed(true)
    })
  const { ERRORMESSAGE, RESTOREBTN } = strings.ProfileDetailsScreen
  const { PROJECT, PROFILE, RESTORELOSTJOB } = strings.Home_screen
  return (
    <PopupModalComponent
      labelName={ERRORMESSAGE}
      descriptionName={`${PROJECT}: **${job.ProjectName}**\n${PROFILE}: **${job.ProfileName}**\n${RESTORELOSTJOB}`}
      errorMessage={hasFailed ? strings.MasterDataScreen.SOMETHINGWENTWRONG : undefined}
      onpressOK={restore}
      okButtonText={RESTOREBTN}
      onpressCancel={onClose}
    />
  )
}
