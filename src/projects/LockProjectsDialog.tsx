import { strings } from '../i18n/strings'
import { lockProject } from '../repositories/locking'
import { LockDialog } from './LockDialog'
import type { ProjectDialogProps } from './projectList'
import { workThrough } from './workThrough'

/** Locks the projects that were shown as open and unlocks the others. */
export function LockProjectsDialog({ projects, onClose, onResume }: ProjectDialogProps) {
  const locked = projects.filter(({ IsLock }) => IsLock).map(({ Name }) => Name)
  const names = projects.map(({ Name }) => Name)
  return (
    <LockDialog
      question={locked.length > 0 ? strings.ProjectList_screen.LOCKUNLOCKDESCRIPTION : undefined}
      work={workThrough(names, name => lockProject(name, !locked.includes(name)))}
      canCancel
      onClose={onClose}
      onResume={onResume}
    />
  )
}
