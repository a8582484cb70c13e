/*
 * Frames a step that asks for something: the caller gives the content and the confirm button,
 * while the progress, the loading sign and the ways out follow the dialog's state.
 */
import type { ReactNode } from 'react'
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { DialogCard } from '../../ui/DialogCard'
import type { ReportDialog } from './reportDialog'

interface StepCardProps {
  dialog: ReportDialog
  title: string
  children: ReactNode
  /**
   * Spread onto the second button as it is; only the loading sign is added.
   */
  confirm: { label: string; onPress: () => void; testID: string }
  cancelID: string
  testID: string
}

/** Asks for something, carries it out, and shows how far that is. */
export function StepCard({ dialog, title, children, confirm, cancelID, testID }: StepCardProps) {
  // While busy there is no way back by `onBack`, but Cancel still works: it aborts the report
  // being written, and a further press closes the dialog.
  const { isBusy, progress } = useLiveValue(dialog.state)
  return (
    <DialogCard
      title={title}
      progress={progress}
      onBack={isBusy ? undefined : () => dialog.cancel()}
      buttons={
        <>
          <ActionButton
            tag="negative"
            label={strings.ModalComponent.CANCEL}
            onPress={() => dialog.cancel()}
            testID={cancelID}
          />
          <ActionButton {...confirm} isLoading={isBusy} />
        </>
      }
      testID={testID}
    >
      {children}
    </DialogCard>
  )
}
