import { useEffect, useState } from 'react'
import { logInfo } from '../core/log'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { TriggerManager } from '../repositories/syncState'
import { GeneralModalComponent, type GeneralModalProps } from '../ui/GeneralModalComponent'
import { copyProjectAs, findNameFault, renameProject } from './projectNames'

interface NameDialogProps extends Partial<GeneralModalProps> {
  /** The project's present name. */
  name: string
  /** Answers what is wrong with the name, if anything; an empty text when the user knows already. */
  carryOut: (name: string) => Promise<string | undefined>
  /** Done or given up. */
  onClose: () => void
}

function NameDialog({ name: present, carryOut, onClose, ...dialog }: NameDialogProps) {
  const [name, setName] = useState(present)
  const [problem, setProblem] = useState('')
  const [isBusy, setBusy] = useState(false)

  const confirm = async () => {
    setBusy(true)
    try {
      const found = await carryOut(name)
      if (found === undefined) return onClose()
      setProblem(found)
    } catch {
      // The log has the reason.
      setProblem(strings.MasterDataScreen.SOMETHINGWENTWRONG)
    }
    setBusy(false)
  }
  return (
    <GeneralModalComponent
      {...dialog}
      labelName={strings.ModalComponent.ENTERPROJECTNAME}
      placeholder={strings.ProjectList_screen.TYPEHERE}
      value={present}
      onChangeText={text => {
        setName(text.trim())
        setProblem('')
      }}
      errorMessage={problem}
      isLoading={isBusy}
      okayBtn={() => void confirm()}
      cancelBtn={() => {
        logInfo('False all model.')
        onClose()
      }}
    />
  )
}

type DialogProps = Pick<NameDialogProps, 'name' | 'onClose'>

export function CopyProjectDialog({ name: source, onClose }: DialogProps) {
  const [hasResults, setHasResults] = useState(true)
  const [progress, setProgress] = useState('')
  const [cancelling] = useState(() => new AbortController())
  // Closing the dialog cancels what is still being copied.
  useEffect(() => () => cancelling.abort(), [cancelling])

  const copy = async (name: string) => {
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
      signal: cancelling.signal,
      onProgress: (copied, total) => setProgress(`${copied} / ${total}`),
    }).finally(() => setProgress(''))
    // The dialog is closed already when only the cloud was left to be told.
    return cancelling.signal.aborted ? '' : undefined
  }
  return (
    <NameDialog
      name={source}
      carryOut={copy}
      onClose={onClose}
      enableCheckBox
      checkBoxLabel={strings.ProjectList_screen.INCLUDETESTRESULTS}
      checkBoxState={hasResults}
      onCheckBoxChange={setHasResults}
      description={progress}
    />
  )
}

export function RenameProjectDialog({ name: oldName, onClose }: DialogProps) {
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
  return <NameDialog name={oldName} carryOut={rename} onClose={onClose} />
}
