import { useEffect, useState } from 'react'
import { logInfo } from '../core/log'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { TriggerManager } from '../repositories/syncState'
import { NameDialog } from '../ui/frames/NameDialog'
import { assignUsers, canAssignUsers, type ProjectDialogProps } from './projectList'
import { addProject, copyProjectAs, findNameFault, renameProject } from './projectNames'

/** Why a project cannot be called so, as it stands at the field. */
async function describeNameFault(name: string, log: string): Promise<string | undefined> {
  const fault = await findNameFault(name)
  const { UNIQUENAME, VALIDATION } = strings.ProjectList_screen
  if (fault !== 'invalid') return fault && UNIQUENAME
  logInfo(log)
  return VALIDATION
}

export function AddProjectDialog({ onClose, onDoneLate, onOpen }: ProjectDialogProps) {
  const [isAssigning, setAssigning] = useState(canAssignUsers)
  const add = async (name: string, closed: AbortSignal) => {
    const log = `Create the project and not alow empty input${name}`
    const fault = await describeNameFault(name, log)
    if (fault) return fault
    await addProject(name)
    if (!closed.aborted) (isAssigning ? assignUsers : onOpen)(name)
    return undefined
  }
  return (
    <NameDialog
      onClose={onClose}
      onDoneLate={onDoneLate}
      title={strings.ProjectList_screen.ADDNEW}
      labelName={strings.ModalComponent.ENTERPROJECTNAME}
      placeholder={strings.ModalComponent.TYPEHERE}
      name=""
      carryOut={add}
      enableCheckBox={canAssignUsers()}
      checkBoxLabel={strings.GeneralModalComponent.ASSIGNPROJECTUSER}
      checkBoxState={isAssigning}
      onCheckBoxChange={setAssigning}
    />
  )
}

export function CopyProjectDialog({ projects, onClose, onDoneLate }: ProjectDialogProps) {
  const source = projects[0]!.Name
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
      onClose={onClose}
      onDoneLate={onDoneLate}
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

export function RenameProjectDialog({ projects, onClose, onDoneLate }: ProjectDialogProps) {
  const oldName = projects[0]!.Name
  // No download may bring the old name back while it is being changed.
  useEffect(() => {
    const { downloadProjects } = TriggerManager
    TriggerManager.downloadProjects = false
    return () => {
      TriggerManager.downloadProjects = downloadProjects
    }
  }, [])

  const rename = async (name: string) => {
    const log = 'Input value is not empty regarding update project name.'
    const fault = await describeNameFault(name, log)
    if (!fault) await renameProject(name, oldName)
    return fault
  }
  return (
    <NameDialog
      onClose={onClose}
      onDoneLate={onDoneLate}
      labelName={strings.ModalComponent.ENTERPROJECTNAME}
      name={oldName}
      carryOut={rename}
    />
  )
}
