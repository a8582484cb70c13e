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
  /**
   * Answers what is wrong with the name, if anything; an empty text when the user knows already. The
   * signal comes when the dialog is closed.
   */
  carryOut: (name: string, closed: AbortSignal) => Promise<string | undefined>
  /** Done or given up. */
  onClose: () => void
  /** Done all the same, after it was given up. */
  onDoneLate: () => void
}

function NameDialog({ name: present, carryOut, onClose, onDoneLate, ...dialog }: NameDialogProps) {
  const [closing] = useState(() => new AbortController())
  useEffect(() => () => closing.abort(), [closing])
  const [name, setName] = useState(present)
  const [problem, setProblem] = useState('')
  const [isBusy, setBusy] = useState(false)

  const confirm = async () => {
    setBusy(true)
    try {
      const found = await carryOut(name, closing.signal)
      // By then the user may have been asked something else.
      if (found === undefined) return closing.signal.aborted ? onDoneLate() : onClose()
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
  return <NameDialog {...ends} name={oldName} carryOut={rename} />
}
