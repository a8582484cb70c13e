// What a report is like until the user chooses otherwise.
import { LiveValue } from '../../core/liveValue'
import type { PageSize } from '../report'
import type { ColumnKey } from './csvColumns'

export type ReportFormat = 'pdf' | 'csv'

interface ReportChoices {
  format: ReportFormat
  pageSize: PageSize
  includeStatistics: boolean
  includeInspections: boolean
  /** Ticked for the last CSV report. */
  columns: readonly ColumnKey[]
}

/** Stay as the user left them, until the app ends. */
export const choices = new LiveValue<ReportChoices>({
  format: 'pdf',
  pageSize: 'A4',
  includeStatistics: false,
  includeInspections: false,
  columns: [],
})

/** Those of `all` that are ticked at first. `last` were ticked for the report before. */
export type FirstColumns = (
  all: readonly ColumnKey[],
  last: readonly ColumnKey[],
) => readonly ColumnKey[]

const usualColumns: readonly ColumnKey[] = [
  'CableWiseReport',
  'CableAfterSwap',
  'SetReference',
  'ProjectInfo',
  'Calibration',
]

export const columnsForResults: FirstColumns = all => all.filter(key => usualColumns.includes(key))

export const columnsForProjects: FirstColumns = (all, last) =>
  all.filter(key => key !== 'PowerAndTemperature' || last.includes(key))
