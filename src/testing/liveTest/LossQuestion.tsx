import { strings } from '../../i18n/strings'
import { PopupModalComponent } from '../../ui/PopupModalComponent'

interface LossQuestionProps {
  onLose: () => void
  onStay: () => void
}

/** Asks before a result is gone that nobody has saved. */
export function LossQuestion({ onLose, onStay }: LossQuestionProps) {
  const { ALERTTITLE, AUTOTESTRESULT } = strings.SummaryAutoTestScreen
  return (
    <PopupModalComponent
      labelName={ALERTTITLE}
      descriptionName={AUTOTESTRESULT}
      onpressOK={onLose}
      onpressCancel={onStay}
    />
  )
}
