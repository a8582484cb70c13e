// A CSV report is a table of columns: each has its header and knows what it reads from a result.
import type { ProjectReportProfile, ReportCsvFlags } from '../report'

export type Cell = string | number | boolean | null | undefined

export type Column<Result> = readonly [header: string, read: (result: Result) => Cell]

/** Columns that come and go together. */
type Group<Result> = readonly [isShown: boolean | undefined, columns: readonly Column<Result>[]]

/** The job whose results are written, and what its user wants to read of them. */
export interface CsvReport extends Omit<ProjectReportProfile, 'fileList'> {
  flags: ReportCsvFlags
}

/** A file of another version may hold anything: what cannot be read leaves its cell empty. */
export function readCell<Result>([, read]: Column<Result>, result: Result): Cell {
  try {
    return read(result)
  } catch {
    return undefined
  }
}

/** The headers, then a row for each result. */
export function toTable<Result>(
  groups: readonly Group<Result>[],
  results: readonly Result[],
): Cell[][] {
  const columns = groups.flatMap(([isShown, columns]) => (isShown ? columns : []))
  return [
    columns.map(([header]) => header),
    ...results.map(result => columns.map(column => readCell(column, result))),
  ]
}
