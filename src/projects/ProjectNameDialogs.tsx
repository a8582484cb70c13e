import { useEffect, useState } from 'react'
import { logInfo } from '../core/log'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { TriggerManager } from '../repositories/syncState'
import { NameDialog, type NameDialogProps } from '../ui/frames/NameDialog'
import { copyProjectAs, findNameFault, renameProject } from './projectNames'

type DialogProps = Pick<NameDialogProps, 'name' | 'onClose' | 'onDoneLate'>

export function CopyProjectDialog({ name: source, ...ends }: DialogProps) {
  const [hasResults, setHasResults] = useState(true)
  const [progress, setProgress] = useState('')

  const copy = async (name: string, signal: AbortSignal) => {
    const fault = await findNameFault(name)
    if (fault) {
      const { PLEASEENTERPROJECTNAME, PLEASEENTERUNIQUEPROJECTNAMEBEFOREINSERTDATA } = strings.Toast
      const isTaken = fault === 'taken'
      const text = isTaken ? PLEASEENTERUNIQUEPROJECTNAMEBEFOREINSERTDATA : PLEASEENTERPROJECTNAME
      logInfo(text)
      // At the top it would cover the name.
      ToastService.show(text, 'warning', ToastTime.LONG, 'bottom')
      return ''
    }
    await copyProjectAs(name, source, hasResults, {
      signal,
      onProgress: (copied, total) => setProgress(`${copied} / ${total}`),
    }).finally(() => setProgress(''))
    return undefined
  }
  return (
    <NameDialog
      {...ends}
      labelName={strings.ModalComponent.ENTERPROJECTNAME}
      name={source}
      carryOut={copy}
      enableCheckBox
      checkBoxLabel={strings.ProjectList_screen.INCLUDETESTRESULTS}
      checkBoxState={hasResults}
      onCheckBoxChange={setHasResults}
      description={progress}
    />
  )
}

export function RenameProjectDialog({ name: oldName, ...ends }: DialogProps) {
  // No download may bring the old name back while it is being changed.
  useEffect(() => {
    const { downloadProjects } = TriggerManager
    TriggerManager.downloadProjects = false
    return () => {
      TriggerManager.downloadProjects = downloadProjects
    }
  }, [])

  const rename = async (name: string) => {
    const fault = await findNameFault(name)
    const { UNIQUENAME, VALIDATION } = strings.ProjectList_screen
    if (fault === 'taken') return UNIQUENAME
    if (fault) {
      logInfo('Input value is not empty regarding update project name.')
      return VALIDATION
    }
    await renameProject(name, oldName)
    return undefined
  }
  return (
    <NameDialog
      {...ends}
      labelName={strings.ModalComponent.ENTERPROJECTNAME}
      name={oldName}
      carryOut={rename}
    />
  )
}
