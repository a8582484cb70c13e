import { type ReactNode, useState } from 'react'
import { strings } from '../../i18n/strings'
import { PleaseWait } from '../PleaseWait'
import { PopupModalComponent } from '../PopupModalComponent'

/** `tell` says how far it is. Whoever fails tells the log why. */
export type Work = (tell: (progress: string) => void) => Promise<unknown>

interface Running {
  /** Stands in place of the question that led to the work, until all is said. */
  notice: ReactNode
  carryOut: (work: Work) => Promise<void>
}

/** Work that the user waits for, and whose failure is told. `onEnd` is called after either end. */
export function useWork(onEnd: () => void): Running {
  const [progress, setProgress] = useState<string>()
  const [hasFailed, setFailed] = useState(false)

  const carryOut = async (work: Work) => {
    setProgress('')
    try {
      await work(setProgress)
      onEnd()
    } catch {
      setFailed(true)
    }
    setProgress(undefined)
  }
  const notice = hasFailed ? (
    <PopupModalComponent
      labelName={strings.ModalComponent.ALERT}
      descriptionName={strings.MasterDataScreen.SOMETHINGWENTWRONG}
      onpressOK={() => {
        setFailed(false)
        onEnd()
      }}
    />
  ) : (
    progress !== undefined && <PleaseWait detail={progress} />
  )
  return { notice, carryOut }
}
