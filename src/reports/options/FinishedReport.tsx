import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { DialogCard } from './DialogCard'
import styles from './FinishedReport.module.css'
import type { ReportDialog } from './reportDialog'

/** The report is there: says what is missing in it, and waits for the tap that hands it over. */
export function FinishedReport({ dialog }: { dialog: ReportDialog }) {
  const finished = useLiveValue(dialog.state, state => state.finished)
  if (!finished) return null
  const isPdf = finished.format === 'pdf'
  const close = () => dialog.cancel()
  return (
    <DialogCard
      title={strings.Alert.SUCCESSFULLYEXPORTED}
      onBack={close}
      buttons={
        <>
          <ActionButton
            tag="negative"
            label={strings.ModalComponent.CLOSE}
            onPress={close}
            testID="CloseReport"
          />
          <ActionButton
            tag={isPdf ? 'negative' : 'positive'}
            label={strings.SummaryAutoTestScreen.INSPECTION_SHARE}
            onPress={() => void dialog.handOver('shareFile')}
            testID="ShareReport"
          />
          <ActionButton
            tag={isPdf ? 'positive' : 'negative'}
            label={strings.Alert.OPEN}
            onPress={() => void dialog.handOver('openFile')}
            testID="OpenReport"
          />
        </>
      }
      testID="FinishedReport"
    >
      <strong>{finished.path}</strong>
      {finished.warning && (
        <div className={styles.warning}>
          <Picture source={IMAGE_CONSTANT.Warning} size={20} />
          <p role="status" data-testid="UnreadableResults">
            {finished.warning}
          </p>
        </div>
      )}
    </DialogCard>
  )
}
