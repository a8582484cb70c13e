import { useState } from 'react'
import { RadioValue } from '../core/constants'
import type { ConnectionState } from '../core/kinds'
import { logInfo } from '../core/log'
import type { DecimalValue } from '../core/records'
import { formatDecimalNumber, localizeDecimalString } from '../i18n/decimals'
import { strings } from '../i18n/strings'
import { classNames } from '../ui/classNames'
import { FitText } from '../ui/FitText'
import { RadioButton } from '../ui/RadioButton'
import { ConnectionPicture } from './ConnectionPicture'
import styles from './FiberLossDetails.module.css'
import type { FiberLossCell, FiberLossEntry } from './fiberLossRows'

export interface WavelengthChoice {
  label: string
  value: RadioValue
  testID: string
}

export interface FiberLossDetailsProps {
  /** The short wavelength first. */
  radioDataList: readonly WavelengthChoice[]
  /** The table's columns. */
  fiberLossData: readonly FiberLossEntry[]
  /** Without it there is no picture. */
  connectionStatus?: ConnectionState | false
}

/** Two decimals; nothing for what is no number. */
const round = (value: DecimalValue | null | undefined): string =>
  value == null || value === '' || value === '-' ? '-' : formatDecimalNumber(value, 2)

const rows: readonly {
  title: 'RESULT' | 'LOSS' | 'LIMIT' | 'MARGIN'
  read: (cell: FiberLossCell) => string
}[] = [
  { title: 'RESULT', read: cell => cell.result },
  { title: 'LOSS', read: cell => round(cell.loss) },
  { title: 'LIMIT', read: cell => localizeDecimalString(cell.limit) },
  { title: 'MARGIN', read: cell => round(cell.margin) },
]

const verdictOf = (text: string) =>
  (text.startsWith('Pass') && styles.pass) || (text.startsWith('Fail') && styles.fail)

function TableView({
  entries,
  side,
}: {
  entries: readonly FiberLossEntry[]
  side: 'short' | 'long'
}) {
  const texts = strings.SummaryAutoTestScreen
  return (
    <table className={classNames(styles.table, entries.length > 2 && styles.crowded)}>
      <thead>
        <tr>
          <td />
          {entries.map(({ label }) => (
            <th key={label} scope="col">
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map(({ title, read }, row) => (
          <tr key={title}>
            <th scope="row">{texts[title]}</th>
            {entries.map((entry, column) => {
              const text = read(entry[side])
              return (
                <td
                  key={entry.label}
                  className={classNames(title === 'RESULT' && verdictOf(text))}
                  data-testid={`table-value-cell-${row + 1}-${column + 1}`}
                >
                  <FitText smallest={0.625}>{text}</FitText>
                </td>
              )
            })}
          </tr>
        ))}
      </tbody>
    </table>
  )
}

/** What each fiber lost at the chosen wavelength, and what it may lose. */
export function FiberLossDetails({
  radioDataList,
  fiberLossData,
  connectionStatus,
}: FiberLossDetailsProps) {
  const [choice, setChoice] = useState<RadioValue>(RadioValue.VALUEONE)
  const choose = (value: RadioValue) => {
    logInfo(`Check Redio button in Test result show screen: ${value}`)
    setChoice(value)
  }
  return (
    <section className={styles.details} data-testid="FiberLossDetails">
      <div role="radiogroup" className={styles.choices}>
        {radioDataList.map(radio => (
          <RadioButton key={radio.value} {...radio} selected={choice} onSelecting={choose} />
        ))}
      </div>
      <TableView entries={fiberLossData} side={choice === RadioValue.VALUEONE ? 'short' : 'long'} />
      {connectionStatus && <ConnectionPicture connection={connectionStatus} />}
    </section>
  )
}
