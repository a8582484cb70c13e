import type { ReactNode } from 'react'
import { strings } from '../i18n/strings'
import { type Cell, ValueTable, verdictOf } from '../ui/ValueTable'
import type { FiberLossCell } from './fiberValues'

const rows: readonly {
  title: 'RESULT' | 'LOSS' | 'LIMIT' | 'MARGIN'
  read: (cell: FiberLossCell) => Cell
}[] = [
  { title: 'RESULT', read: cell => verdictOf(cell.result) },
  { title: 'LOSS', read: cell => cell.loss },
  { title: 'LIMIT', read: cell => cell.limit },
  { title: 'MARGIN', read: cell => cell.margin },
]

interface LossTableProps {
  /** What chooses the values. */
  title?: ReactNode
  columns: readonly { label: string; cell: FiberLossCell }[]
  /** Where the columns do not say it. */
  unit?: string
}

/** What was lost, in which direction, and what may be lost. */
export const LossTable = ({ title, columns, unit }: LossTableProps) => (
  <ValueTable
    title={title}
    columns={columns.map(({ label }) => label)}
    rows={rows.map(row => {
      const name = strings.SummaryAutoTestScreen[row.title]
      return {
        title: unit && row.title !== 'RESULT' ? `${name} (${unit})` : name,
        cells: columns.map(({ cell }) => row.read(cell)),
      }
    })}
    cellID="table-value-cell"
  />
)
