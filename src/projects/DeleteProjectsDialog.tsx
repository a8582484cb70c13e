import { CurrentProfile } from '../core/currentProfile'
import { useCurrent } from '../core/readers'
import { store } from '../core/store'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { useWork } from '../ui/frames/useWork'
import { PopupModalComponent } from '../ui/PopupModalComponent'
import { changeCurrentlyActiveProjectAndProfile } from './currentJob'
import { ProjectProfileSelectionModel } from './ProjectProfileSelectionModel'
import { throwAway } from './projectDeletion'
import type { ProjectDialogProps } from './projectList'

/** Asks before projects go to the recycle bin. The one in use makes way for another one first. */
export function DeleteProjectsDialog({ projects, onClose, onResume }: ProjectDialogProps) {
  const { notice, carryOut } = useWork(onClose)
  // A tester that connects may bring another job with it.
  const current = useCurrent(() => CurrentProfile.Project.Name)
  const names = projects.map(({ Name }) => Name)
  const { allProjectProfileData: all } = store.getState().projectInfo
  const texts = strings.ProjectList_screen

  if (notice) return notice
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
  if (names.includes(current)) {
    const { DELETE_NOTE_MESSAGE_PROJECT } = strings.SelectProjectAndProfile
    return (
      <ProjectProfileSelectionModel
        excludeList={names}
        message={formatString(DELETE_NOTE_MESSAGE_PROJECT, current)}
        onCancel={onResume}
        onSelect={(project, job) =>
          carryOut(async () => {
            await changeCurrentlyActiveProjectAndProfile(store.dispatch, project, job)
            await throwAway(names)
          })
        }
      />
    )
  }
  return (
    <PopupModalComponent
      labelName={texts.ALERTTITLE}
      descriptionName={[
        texts.ALERTMESSAGE,
        texts.ALERTMESSAGE2,
        '\n',
        texts.DELETEMESSAGE,
        ...names.map(name => `\n**${name}**`),
      ]}
      onpressOK={() => void carryOut(() => throwAway(names))}
      onpressCancel={onClose}
    />
  )
}
