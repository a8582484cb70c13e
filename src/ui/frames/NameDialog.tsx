import { useEffect, useState } from 'react'
import { logInfo } from '../../core/log'
import { strings } from '../../i18n/strings'
import { GeneralModalComponent, type GeneralModalProps } from '../GeneralModalComponent'

export interface NameDialogProps extends Partial<Omit<GeneralModalProps, 'labelName'>> {
  labelName: string
  /** What the field starts with. */
  name: string
  /**
   * Answers what is wrong with the name, if anything; an empty text when the user knows already. The
   * signal comes when the dialog is closed.
   */
  carryOut: (name: string, closed: AbortSignal) => Promise<string | undefined>
  /** Done, or given up unless `onCancel` is there for that. */
  onClose: () => void
  onCancel?: () => void
  /** Done all the same, after it was given up. */
  onDoneLate?: () => void
}

/** Asks for a name and carries out what it is for; what is wrong stands at the field. */
export function NameDialog({
  name: present,
  carryOut,
  onClose,
  onCancel = onClose,
  onDoneLate,
  onChangeText2,
  ...dialog
}: NameDialogProps) {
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
      if (found === undefined) return closing.signal.aborted ? onDoneLate?.() : onClose()
      setProblem(found)
    } catch {
      // The log has the reason.
      setProblem(strings.MasterDataScreen.SOMETHINGWENTWRONG)
    }
    setBusy(false)
  }
  return (
    <GeneralModalComponent
      placeholder={strings.ProjectList_screen.TYPEHERE}
      {...dialog}
      value={present}
      onChangeText={text => {
        setName(text.trim())
        setProblem('')
      }}
      onChangeText2={text => {
        onChangeText2?.(text)
        setProblem('')
      }}
      errorMessage={problem}
      isLoading={isBusy}
      okayBtn={() => void confirm()}
      cancelBtn={() => {
        logInfo('False all model.')
        onCancel()
      }}
    />
  )
}
