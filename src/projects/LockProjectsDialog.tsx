import { LogCategory } from '../core/constants'
import { logError } from '../core/log'
import type { ProjectListEntry } from '../core/records'
import { strings } from '../i18n/strings'
import { lockProject } from '../repositories/locking'
import { LockDialog } from './LockDialog'
import type { ProjectDialogProps } from './projectList'

/** Locks the projects that were shown as open and unlocks the others. It ends at the first that fails. */
async function turnLocks(
  projects: readonly ProjectListEntry[],
  tell: (progress: string) => void,
): Promise<void> {
  for (const [index, { Name, IsLock }] of projects.entries()) {
    tell(`${index + 1} / ${projects.length}`)
    await lockProject(Name, !IsLock).catch(error => {
      logError(`The lock of "${Name}" is not changed`, LogCategory.DATABASE, error)
      throw error
    })
  }
}

export const LockProjectsDialog = ({ projects, ...ends }: ProjectDialogProps) => (
  <LockDialog
    {...ends}
    question={
      projects.some(({ IsLock }) => IsLock)
        ? strings.ProjectList_screen.LOCKUNLOCKDESCRIPTION
        : undefined
    }
    work={tell => turnLocks(projects, tell)}
  />
)
