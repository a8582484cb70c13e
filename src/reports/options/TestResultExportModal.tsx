/*
 * Asks for the format, the page size and what to include, and starts the report. A selection goes
 * straight into the shared `choices` and not into component state, so it outlives this screen and
 * the next dialog opens with it. OK calls `confirm`, which reads `choices` itself. With CSV and at
 * least one job, the dialog then goes on to the columns.
 */
import { useLiveValue } from '../../core/liveValue'
import { strings } from '../../i18n/strings'
import { CheckboxWithText } from '../../ui/CheckboxWithText'
import { CustomDropdown } from '../../ui/CustomDropdown'
import type { PageSize } from '../report'
import { choices, type ReportFormat } from './reportChoices'
import type { ReportDialog } from './reportDialog'
import { StepCard } from './StepCard'
import styles from './TestResultExportModal.module.css'

interface Option<Value> {
  label: string
  value: Value
}

/**
 * `value` is matched to the options by `===`. If none of them has it, the dropdown is given no
 * selected item.
 */
interface ExportSelectorProps<Value> {
  caption: string
  options: readonly Option<Value>[]
  value: Value
  onSelect: (value: Value) => void
  testID: string
}

/** A short list to pick one of, under its caption. */
const ExportSelector = <Value,>({
  caption,
  options,
  value,
  onSelect,
  testID,
}: ExportSelectorProps<Value>) => (
  <div className={styles.selector}>
    <span>{caption}</span>
    <CustomDropdown
      data={options}
      selectedItem={options.find(option => option.value === value)}
      onSelect={option => onSelect(option.value)}
      label={caption}
      testID={testID}
    />
  </div>
)

/**
 * A function and not a constant, so that the labels are read from `strings` at each draw and not
 * just once when the module loads.
 */
const formats = (): Option<ReportFormat>[] => [
  { label: strings.ExportOption.PDFEXPORT, value: 'pdf' },
  { label: strings.ExportOption.CSVEXPORT, value: 'csv' },
]
const pageSizes = (): Option<PageSize>[] => [
  { label: strings.PDFExportFormat.A4SIZE, value: 'A4' },
  { label: strings.PDFExportFormat.LETTERSIZE, value: 'Letter' },
]

/** What a report shall be like. While it is written, what is changed here is for the next one. */
export function TestResultExportModal({ dialog }: { dialog: ReportDialog }) {
  const { format, pageSize, includeStatistics, includeInspections } = useLiveValue(choices)
  // With CSV the page size and the statistics are not drawn, but they keep their values in
  // `choices`, so going back to PDF shows them as they were.
  const isPdf = format === 'pdf'
  const texts = strings.TestResults
  // The checkbox for inspections depends on the source and not on the format: project reports do
  // not offer it, as they include inspections anyway.
  return (
    <StepCard
      dialog={dialog}
      title={texts.EXPORTMAINTITLE}
      confirm={{
        label: strings.ModalComponent.OK,
        // The promise can be dropped, because an error in the work is caught in the dialog and
        // shown as its `problem`.
        onPress: () => void dialog.confirm(),
        testID: 'btnExportOK',
      }}
      cancelID="btnExportCancel"
      testID="ExportModal"
    >
      <ExportSelector
        caption={texts.EXPORTSUBTITLE}
        options={formats()}
        value={format}
        onSelect={value => choices.change({ format: value })}
        testID="drpExportOption"
      />
      {isPdf && (
        <ExportSelector
          caption={texts.EXPORTPDFSUBTITLE}
          options={pageSizes()}
          value={pageSize}
          onSelect={value => choices.change({ pageSize: value })}
          testID="drpPdfFormat"
        />
      )}
      <div>
        {isPdf && (
          <CheckboxWithText
            label={texts.INCLUDESTATISTICS}
            isChecked={includeStatistics}
            onPress={() => choices.change({ includeStatistics: !includeStatistics })}
            testID="includeStatistics"
          />
        )}
        {dialog.source.hasInspectionChoice && (
          <CheckboxWithText
            label={texts.INCLUDEFIBERINSPECTIONS}
            isChecked={includeInspections}
            onPress={() => choices.change({ includeInspections: !includeInspections })}
            testID="includeInspections"
          />
        )}
      </div>
    </StepCard>
  )
}
