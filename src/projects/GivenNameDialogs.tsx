// Copies and new names, for projects and jobs alike.
import { useEffect, useState } from 'react'
import { logInfo } from '../core/log'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import type { CopyWatch } from '../repositories/copying'
import { TriggerManager } from '../repositories/syncState'
import type { NameFault } from '../storage/fileNames'
import { NameDialog, type NameDialogProps } from '../ui/frames/NameDialog'

type DialogProps = Pick<NameDialogProps, 'labelName' | 'name' | 'onClose' | 'onDoneLate'>

interface CopyDialogProps extends DialogProps {
  /**
   * Resolves to undefined for a name that can be used.
   */
  findFault: (name: string) => Promise<NameFault | undefined>
  faultTexts: Record<NameFault, string>
  copy: (name: string, hasResults: boolean, watch: CopyWatch) => Promise<void>
}

/**
 * Checks the name, then copies under it; what it does not use itself goes on to the NameDialog
 * unchanged.
 */
export function CopyDialog({ findFault, faultTexts, copy, ...dialog }: CopyDialogProps) {
  const [hasResults, setHasResults] = useState(true)
  const [progress, setProgress] = useState('')

  const carryOut = async (name: string, signal: AbortSignal) => {
    // Comes before the copying, so that a refused name leaves nothing half copied.
    const fault = await findFault(name)
    if (fault) {
      logInfo(faultTexts[fault])
      // At the top it would cover the name.
      ToastService.show(faultTexts[fault], 'warning', ToastTime.LONG, 'bottom')
      // Differs from the undefined of a finished copy, so that the NameDialog can tell a refused
      // name from success.
      return ''
    }
    // The progress text is cleared after a failure as well, and the error still reaches the
    // NameDialog.
    await copy(name, hasResults, {
      signal,
      // Shows for example "3 / 12".
      onProgress: (copied, total) => setProgress(`${copied} / ${total}`),
    }).finally(() => setProgress(''))
    return undefined
  }
  return (
    <NameDialog
      {...dialog}
      carryOut={carryOut}
      enableCheckBox
      checkBoxLabel={strings.ProjectList_screen.INCLUDETESTRESULTS}
      checkBoxState={hasResults}
      onCheckBoxChange={setHasResults}
      description={progress}
    />
  )
}

export function RenameDialog(dialog: DialogProps & Pick<NameDialogProps, 'carryOut'>) {
  // No download may bring the old name back while it is being changed.
  useEffect(() => {
    // The former value is kept rather than assumed to be true: downloads that were already off
    // stay off afterwards.
    const { downloadProjects } = TriggerManager
    TriggerManager.downloadProjects = false
    return () => {
      // Runs when the dialog goes away, however it was closed.
      TriggerManager.downloadProjects = downloadProjects
    }
  }, [])
  return <NameDialog {...dialog} />
}
