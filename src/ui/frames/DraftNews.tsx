import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { PopupModalComponent } from '../PopupModalComponent'
import type { Draft } from './draft'

interface DraftNewsProps<T extends object> {
  draft: Draft<T>
  failureText: string
  /** The user has read what is wrong. */
  onSettle: () => void
  /** Leaves without the changes, where there is no other way to. */
  onGiveUp?: () => void
}

/** Tells why the values of a draft are not taken over, or not saved. */
export function DraftNews<T extends object>({
  draft,
  failureText,
  onSettle,
  onGiveUp,
}: DraftNewsProps<T>) {
  const { news, fault } = useLiveValue(draft.state, state => ({
    news: state.news,
    fault: state.faults[0],
  }))
  const [title, text] =
    news === 'notSaved' ? [strings.ModalComponent.ALERT, failureText] : [fault?.title, fault?.text]
  if (!news || !title) return null
  const settleAnd = (next: () => void) => () => {
    draft.settle()
    next()
  }
  // Who has only typed has not asked to leave.
  const giveUp = news === 'notTaken' ? undefined : onGiveUp
  return (
    <PopupModalComponent
      labelName={title}
      descriptionName={text}
      onpressOK={settleAnd(onSettle)}
      cancelButtonText={strings.ModalComponent.EXIT}
      onpressCancel={giveUp && settleAnd(giveUp)}
    />
  )
}
