/*
 * Draws the card for a file that has been made: its path, whatever the caller adds below, and
 * buttons to close, share or open it. It keeps no state and touches no file itself. Taps go back
 * through `onHandOver` and `onClose`, and the caller decides what follows.
 */
import type { ReactNode } from 'react'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { DialogCard } from '../../ui/DialogCard'

interface FinishedFileProps {
  path: string
  onHandOver: (way: 'openFile' | 'shareFile') => void
  onClose: () => void
  /** What is to say about it. */
  children?: ReactNode
}

/** A file is there, and waits for the tap that hands it over. */
export function FinishedFile({ path, onHandOver, onClose, children }: FinishedFileProps) {
  // The ending of the path alone decides which button stands out: `Tower.pdf` makes Open the
  // positive one, `Tower_Report.csv` makes it Share. Capitals count, so `.PDF` is not taken for a
  // PDF.
  const isPdf = path.endsWith('.pdf')
  return (
    <DialogCard
      title={strings.Alert.SUCCESSFULLYEXPORTED}
      onBack={onClose}
      buttons={
        <>
          <ActionButton
            tag="negative"
            label={strings.ModalComponent.CLOSE}
            onPress={onClose}
            testID="CloseReport"
          />
          <ActionButton
            tag={isPdf ? 'negative' : 'positive'}
            label={strings.SummaryAutoTestScreen.INSPECTION_SHARE}
            onPress={() => onHandOver('shareFile')}
            testID="ShareReport"
          />
          <ActionButton
            tag={isPdf ? 'positive' : 'negative'}
            label={strings.Alert.OPEN}
            onPress={() => onHandOver('openFile')}
            testID="OpenReport"
          />
        </>
      }
      testID="FinishedReport"
    >
      <strong>{path}</strong>
      {children}
    </DialogCard>
  )
}
