/*
 * Puts the deletion of the chosen jobs to the user through the shared delete dialog, which gets
 * their names and the work that throws them away. If the current job is among them, the dialog
 * also gets the listed jobs as a replacement to choose from, with a note that names the current
 * one.
 */
import { CurrentProfile } from '../../core/currentProfile'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { DeleteDialog } from '../../projects/DeleteDialog'
import { workThrough } from '../../projects/workThrough'
import { isCurrentJob } from '../../repositories/jobFiles'
import { throwAway } from './jobActions'
import type { JobDialogProps } from './jobList'

export function DeleteJobsDialog({ projectName, jobs, allJobs, ...ends }: JobDialogProps) {
  const current = useCurrent(() => CurrentProfile)
  const names = jobs.map(({ ProfileName }) => ProfileName)
  const { DELETEMESSAGETITLELINE1, DELETEMESSAGETITLELINE2 } = strings.ProjectList_screen
  const { DELETE_NOTE_MESSAGE_PROFILE } = strings.SelectProjectAndProfile
  // Jobs without a record are left out of the choice: flatMap turns each of them into an empty
  // list.
  const replacement = {
    data: allJobs.flatMap(({ record }) => record ?? []),
    isProfileSelection: true,
    message: formatString(DELETE_NOTE_MESSAGE_PROFILE, current.ProfileName),
  }
  return (
    <DeleteDialog
      names={names}
      title={[DELETEMESSAGETITLELINE1, DELETEMESSAGETITLELINE2]}
      replacement={jobs.some(isCurrentJob) ? replacement : undefined}
      projectName={projectName}
      throwAway={workThrough(names, ProfileName =>
        throwAway({ ProjectName: projectName, ProfileName }),
      )}
      canCancel
      onClose={ends.onClose}
      onResume={ends.onResume}
    />
  )
}
