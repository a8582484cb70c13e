/*
 * Chooses how a deletion of projects is put to the user. If it would take the whole list in the
 * store, the user is only told why not. Otherwise DeleteDialog asks and runs the work, and it gets
 * a replacement when the project in use is among the names, so that another job is chosen first.
 */
import { CurrentProfile } from '../core/currentProfile'
import { useCurrent } from '../core/readers'
import { store } from '../core/store'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { DeleteDialog } from './DeleteDialog'
import { throwAway } from './projectActions'
import type { ProjectDialogProps } from './projectList'
import { workThrough } from './workThrough'

/** Asks before projects go to the recycle bin. The one in use makes way for another one first. */
export function DeleteProjectsDialog({ projects, onClose, onResume }: ProjectDialogProps) {
  // A tester that connects may bring another job with it.
  const current = useCurrent(() => CurrentProfile.Project.Name)
  const names = projects.map(({ Name }) => Name)
  // Read at each rendering without a subscription: a change of this list alone does not render the
  // dialog again.
  const { allProjectProfileData: all } = store.getState().projectInfo
  const texts = strings.ProjectList_screen

  // With Harbour, Mill and Tower listed, selecting all three ends here, while selecting two goes
  // on. An empty list ends here too, since `every` holds for it.
  if (all.every(({ Name }) => names.includes(Name))) {
    return (
      <PopupModalComponent
        labelName={texts.DELETEALERT}
        descriptionName={[
          texts.ACTIVEPROJECTDELETEDESCRIPTION1,
          current,
          texts.ACTIVEPROJECTDELETEDESCRIPTION2,
        ]}
        onpressOK={onClose}
      />
    )
  }
  const { DELETE_NOTE_MESSAGE_PROJECT } = strings.SelectProjectAndProfile
  const message = formatString(DELETE_NOTE_MESSAGE_PROJECT, current)
  return (
    <DeleteDialog
      names={names}
      title={texts.ALERTTITLE}
      text={`${texts.ALERTMESSAGE}${texts.ALERTMESSAGE2}\n`}
      replacement={names.includes(current) ? { message } : undefined}
      throwAway={workThrough(names, throwAway)}
      canCancel
      onClose={onClose}
      onResume={onResume}
    />
  )
}
