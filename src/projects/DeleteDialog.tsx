import { store } from '../core/store'
import { strings } from '../i18n/strings'
import { findKept } from '../repositories/keptByOthers'
import { useFound } from '../ui/frames/useFound'
import { useWork, type Work } from '../ui/frames/useWork'
import { PopupModalComponent, type PopupModalProps } from '../ui/PopupModalComponent'
import { changeCurrentlyActiveProjectAndProfile } from './currentJob'
import {
  ProjectProfileSelectionModel,
  type ProjectProfileSelectionProps,
} from './ProjectProfileSelectionModel'

interface DeleteDialogProps {
  names: readonly string[]
  title: PopupModalProps['labelName']
  /** Stands before the question itself. */
  text?: string
  /** The job in use would go as well: how another one is found for its place. */
  replacement?: Pick<ProjectProfileSelectionProps, 'data' | 'message' | 'isProfileSelection'>
  /** Of the jobs that go; empty when projects do. */
  projectName?: string
  throwAway: Work
  canCancel?: boolean
  onClose: () => void
  onResume: () => void
}

/** Asks before projects or jobs go to the recycle bin. The job in use makes way for another one first. */
export function DeleteDialog({
  names,
  title,
  text = '',
  replacement,
  projectName = '',
  throwAway,
  canCancel,
  onClose,
  onResume,
}: DeleteDialogProps) {
  const { notice, carryOut } = useWork(onClose, { canCancel })
  const kept = useFound<string>((tell, left) => {
    const paths = names.map(name =>
      projectName ? { ProjectName: projectName, ProfileName: name } : { ProjectName: name },
    )
    return findKept(paths, tell, left)
  }, !notice)
  if (notice) return notice
  if (replacement) {
    return (
      <ProjectProfileSelectionModel
        {...replacement}
        message={[replacement.message, kept].filter(Boolean).join('\n')}
        projectName={projectName}
        excludeList={names}
        onCancel={onResume}
        onSelect={(project, job) =>
          carryOut(async (...watch) => {
            const owner = project || projectName
            await changeCurrentlyActiveProjectAndProfile(store.dispatch, owner, job)
            return throwAway(...watch)
          })
        }
      />
    )
  }
  const question = `${text}${strings.ProjectList_screen.DELETEMESSAGE}`
  return (
    <PopupModalComponent
      labelName={title}
      descriptionName={[question, ...names.map(name => `\n**${name}**`)]}
      errorMessage={kept}
      onpressOK={() => void carryOut(throwAway)}
      onpressCancel={onClose}
    />
  )
}
