import { useState } from 'react'
import { logInfo } from '../core/log'
import { strings } from '../i18n/strings'
import { NameDialog } from '../ui/frames/NameDialog'
import { CopyDialog, RenameDialog } from './GivenNameDialogs'
import { addProject, copyProjectAs, findNameFault, renameProject } from './projectActions'
import { assignUsers, canAssignUsers, type ProjectDialogProps } from './projectList'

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
  return (
    <CopyDialog
      onClose={onClose}
      onDoneLate={onDoneLate}
      labelName={strings.ModalComponent.ENTERPROJECTNAME}
      name={source}
      findFault={findNameFault}
      faultTexts={{
        taken: strings.Toast.PLEASEENTERUNIQUEPROJECTNAMEBEFOREINSERTDATA,
        invalid: strings.Toast.PLEASEENTERPROJECTNAME,
      }}
      copy={(name, hasResults, watch) => copyProjectAs(name, source, hasResults, watch)}
    />
  )
}

export function RenameProjectDialog({ projects, onClose, onDoneLate }: ProjectDialogProps) {
  const oldName = projects[0]!.Name
  const rename = async (name: string) => {
    const log = 'Input value is not empty regarding update project name.'
    const fault = await describeNameFault(name, log)
    if (!fault) await renameProject(name, oldName)
    return fault
  }
  return (
    <RenameDialog
      onClose={onClose}
      onDoneLate={onDoneLate}
      labelName={strings.ModalComponent.ENTERPROJECTNAME}
      name={oldName}
      carryOut={rename}
    />
  )
}
