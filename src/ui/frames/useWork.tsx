import { type ReactNode, useState } from 'react'
import { strings } from '../../i18n/strings'
import { PleaseWait, type PleaseWaitProps } from '../PleaseWait'
import { PopupModalComponent } from '../PopupModalComponent'

/**
 * `tell` says how far it is, and may say what is being done. Work that fails tells the log why; a text that
 * the work answers tells the user what went wrong.
 */
export type Work = (
  tell: (progress: string, text?: string) => void,
  cancelled: AbortSignal,
) => Promise<unknown>

/** How far work is, for `tell`. */
export const percentOf = (share: number): string => `${Math.round(share * 100)} %`

interface WorkOptions {
  title?: string
  canCancel?: boolean
}

interface Running {
  /** Stands in place of the question that led to the work, until all is said. */
  notice: ReactNode
  carryOut: (work: Work) => Promise<void>
}

/** Work that the user waits for, and whose failure is told. `onEnd` is called after either end. */
export function useWork(onEnd: () => void, { title, canCancel }: WorkOptions = {}): Running {
  const [progress, setProgress] = useState<PleaseWaitProps>()
  const [problem, setProblem] = useState<string>()

  const carryOut = async (work: Work) => {
    const cancelling = new AbortController()
    const onCancel = canCancel ? () => cancelling.abort() : undefined
    const tell = (detail: string, text?: string) => setProgress({ title, text, detail, onCancel })
    tell('')
    const outcome = await work(tell, cancelling.signal).catch(
      () => cancelling.signal.aborted || strings.MasterDataScreen.SOMETHINGWENTWRONG,
    )
    if (typeof outcome === 'string') setProblem(outcome)
    else onEnd()
    setProgress(undefined)
  }
  const notice =
    problem === undefined ? (
      progress && <PleaseWait {...progress} />
    ) : (
      <PopupModalComponent
        labelName={strings.ModalComponent.ALERT}
        descriptionName={problem}
        onpressOK={() => {
          setProblem(undefined)
          onEnd()
        }}
      />
    )
  return { notice, carryOut }
}
