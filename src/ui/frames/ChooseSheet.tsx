import type { ReactNode } from 'react'
import { logInfo } from '../../core/log'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../ActionButton'
import { useNavigation } from '../navigation'
import { useWayBack } from '../overlays'
import { Sheet } from '../Sheet'
import styles from './ChooseSheet.module.css'
import { useChoosing } from './useChoosing'
import { useJobSheet } from './useJobSheet'

interface ChooseSheetProps<Choice> {
  title: string
  /** Carries a choice out. */
  onChoose: (choice: Choice) => Promise<void>
  /** Said when the choice could not be carried out. */
  failureText: string
  /** What the log says when the user leaves without one. */
  cancelLog: string
  /** What can be chosen; it is also given the choice that is being carried out. */
  children: (choose: Choose<Choice>, busy?: Choice) => ReactNode
}

/** The sheet stays open for a further choice unless this is the last. */
type Choose<Choice> = (choice: Choice, options?: { isLast: boolean }) => void

/** A screen over another one, on which a tap chooses, saves and leads back. */
export function ChooseSheet<Choice>({
  title,
  onChoose,
  failureText,
  cancelLog,
  children,
}: ChooseSheetProps<Choice>) {
  const navigation = useNavigation()
  const { isOpen, close } = useJobSheet()
  const { choose, busy, problem } = useChoosing<{ choice: Choice; isLast: boolean }>(
    async ({ choice, isLast }) => {
      await onChoose(choice)
      if (isLast) close()
    },
    failureText,
  )
  const onCancel = () => {
    // Nobody would be told that the choice is not saved.
    if (busy !== undefined) return
    logInfo(cancelLog)
    close()
  }
  useWayBack(onCancel)
  return (
    <Sheet
      isOpen={isOpen}
      onGone={() => navigation.goBack()}
      title={title}
      buttons={
        <ActionButton
          tag="negative"
          label={strings.ModalComponent.CANCELBTN}
          onPress={onCancel}
          isLoading={busy !== undefined}
          testID="CancelChoice"
        />
      }
      testID="ChooseSheet"
    >
      <div role="radiogroup" aria-label={title} className={styles.choices}>
        {children(
          (choice, { isLast } = { isLast: true }) => choose({ choice, isLast }),
          busy?.choice,
        )}
      </div>
      {problem}
    </Sheet>
  )
}
