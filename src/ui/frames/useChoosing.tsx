import { type ReactNode, useState } from 'react'
import { strings } from '../../i18n/strings'
import { PopupModalComponent } from '../PopupModalComponent'

interface Choosing<Choice> {
  choose: (choice: Choice) => Promise<void>
  /** What is being carried out. */
  busy?: Choice
  /** Says that it has failed. */
  problem: ReactNode
}

/** Carries out one choice at a time. */
export function useChoosing<Choice>(
  carryOut: (choice: Choice) => void | Promise<void>,
  failureText: string,
): Choosing<Choice> {
  const [busy, setBusy] = useState<Choice>()
  const [hasFailed, setFailed] = useState(false)

  const choose = async (choice: Choice) => {
    if (busy !== undefined) return
    setBusy(choice)
    try {
      await carryOut(choice)
    } catch {
      // `carryOut` tells the log why.
      setFailed(true)
    }
    setBusy(undefined)
  }
  const problem = hasFailed && (
    <PopupModalComponent
      labelName={strings.ModalComponent.ALERT}
      descriptionName={failureText}
      onpressOK={() => setFailed(false)}
    />
  )
  return { choose, busy, problem }
}
