import { useEffect } from 'react'
import { LogCategory } from '../core/constants'
import { logError } from '../core/log'
import type { ProjectListEntry } from '../core/records'
import { strings } from '../i18n/strings'
import { lockProject } from '../repositories/locking'
import { useWork } from '../ui/frames/useWork'
import { PopupModalComponent } from '../ui/PopupModalComponent'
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

/** Asks only before something is unlocked. */
export function LockProjectsDialog({ projects, onClose, onResume }: ProjectDialogProps) {
  const { notice, carryOut } = useWork(onClose)
  const start = () => void carryOut(tell => turnLocks(projects, tell))
  const isAsking = projects.some(({ IsLock }) => IsLock)
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, without a question
  useEffect(() => {
    if (!isAsking) start()
  }, [])
  if (notice || !isAsking) return notice
  return (
    <PopupModalComponent
      labelName={strings.ProjectList_screen.LOCKUNLOCKDESCRIPTION}
      onpressOK={start}
      onpressCancel={onResume}
    />
  )
}
