/*
 * Lets the user tick the columns of a CSV report and start its export. The component keeps no
 * ticks itself: it reads them from the dialog's state and hands every press back to the dialog.
 */
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { CheckboxWithText } from '../../ui/CheckboxWithText'
import { textOfColumns } from './csvColumns'
import type { ReportDialog } from './reportDialog'
import { StepCard } from './StepCard'

/** What a CSV report shall say of each result. */
export function ColumnDialog({ dialog }: { dialog: ReportDialog }) {
  const columns = useLiveValue(dialog.state, state => state.columns)
  const texts = strings.TestResults
  // Nothing is drawn until the state has columns. The hook has to stay above this return, since
  // React needs the same hooks on each render.
  if (!columns) return null
  const { all, ticked } = columns
  // "Select all" compares counts only, so ticked must hold no key twice.
  return (
    <StepCard
      dialog={dialog}
      title={texts.SELECTCOLUMNTOEXPORT}
      confirm={{
        label: texts.CSVEXPORTBTN,
        onPress: () => void dialog.exportCsv(),
        testID: 'btnCSVExport',
      }}
      cancelID="btnCancel"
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
    </StepCard>
  )
}
