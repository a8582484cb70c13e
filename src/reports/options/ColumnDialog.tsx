import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { CheckboxWithText } from '../../ui/CheckboxWithText'
import { textOfColumns } from './csvColumns'
import { DialogCard } from './DialogCard'
import type { ReportDialog } from './reportDialog'

/** What a CSV report shall say of each result. */
export function ColumnDialog({ dialog }: { dialog: ReportDialog }) {
  const { isBusy, progress, columns } = useLiveValue(dialog.state)
  const texts = strings.TestResults
  if (!columns) return null
  const { all, ticked } = columns
  return (
    <DialogCard
      title={texts.SELECTCOLUMNTOEXPORT}
      progress={progress}
      onBack={isBusy ? undefined : () => dialog.cancel()}
      buttons={
        <>
          <ActionButton
            tag="negative"
            label={strings.ModalComponent.CANCEL}
            onPress={() => dialog.cancel()}
            testID="btnCancel"
          />
          <ActionButton
            label={texts.CSVEXPORTBTN}
            onPress={() => void dialog.exportCsv()}
            isLoading={isBusy}
            testID="btnCSVExport"
          />
        </>
      }
      testID="CSVExportModal"
    >
      <div>
        <CheckboxWithText
          label={texts.SELECTALL}
          isChecked={ticked.length === all.length}
          onPress={() => dialog.toggleAll()}
          testID="selectAllTestResults"
        />
        {all.map(key => (
          <CheckboxWithText
            key={key}
            label={textOfColumns(key)}
            isChecked={ticked.includes(key)}
            onPress={() => dialog.toggle(key)}
            testID={key}
          />
        ))}
      </div>
    </DialogCard>
  )
}
