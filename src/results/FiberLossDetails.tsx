import { useState } from 'react'
import { DeviceConfigurationType, RadioValue } from '../core/constants'
import { logInfo } from '../core/log'
import type { TestResultModel } from '../core/records'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { RadioButton } from '../ui/RadioButton'
import { type Cell, ValueTable, verdictOf } from '../ui/ValueTable'
import { SetupPicture } from './ConnectionPicture'
import styles from './FiberLossDetails.module.css'
import { buildFiberLossRows, type FiberLossCell, wavelengthsOf } from './fiberValues'

const rows: readonly {
  title: 'RESULT' | 'LOSS' | 'LIMIT' | 'MARGIN'
  read: (cell: FiberLossCell) => Cell
}[] = [
  { title: 'RESULT', read: cell => verdictOf(cell.result) },
  { title: 'LOSS', read: cell => cell.loss },
  { title: 'LIMIT', read: cell => cell.limit },
  { title: 'MARGIN', read: cell => cell.margin },
]

/** What each fiber lost at the chosen wavelength, and what it may lose. */
export function FiberLossDetails({ result }: { result: TestResultModel }) {
  const [choice, setChoice] = useState<RadioValue>(RadioValue.VALUEONE)
  const choose = (value: RadioValue) => {
    logInfo(`Check Redio button in Test result show screen: ${value}`)
    setChoice(value)
  }
  const texts = strings.SummaryAutoTestScreen
  const { short, long } = wavelengthsOf(result)
  const choices = [
    {
      label: formatString(texts.SHORT_WL_MM, short),
      value: RadioValue.VALUEONE,
      testID: 'shortWLRadioBtn',
    },
    {
      label: formatString(texts.LONG_WL_MM, long),
      value: RadioValue.VALUETWO,
      testID: 'longWLRadioBtn',
    },
  ]
  const side = choice === RadioValue.VALUEONE ? 'short' : 'long'
  const entries = buildFiberLossRows(result)
  const { ProjectProfileDetail: job } = result
  return (
    <section className={styles.details} data-testid="FiberLossDetails">
      <div role="radiogroup" className={styles.choices}>
        {choices.map(radio => (
          <RadioButton key={radio.value} {...radio} selected={choice} onSelecting={choose} />
        ))}
      </div>
      <ValueTable
        columns={entries.map(({ label }) => label)}
        rows={rows.map(({ title, read }) => ({
          title: texts[title],
          cells: entries.map(entry => read(entry[side])),
        }))}
        cellID="table-value-cell"
      />
      {job.Configuration !== DeviceConfigurationType.SIMPLEX && <SetupPicture job={job} />}
    </section>
  )
}
