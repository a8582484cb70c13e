// Results as a table for spreadsheets and other programs.
import Papa from 'papaparse'
import { toTables } from './csv/jobTables'
import type { Cell } from './csv/table'
import { type ReportOptions, type ReportOutcome, reportJobs } from './jobsReport'
import type { ProjectReportProfile, ReportCsvFlags } from './report'
import { getFormattedDate, writeReport } from './reportFile'

interface CsvOptions extends ReportOptions {
  flags?: ReportCsvFlags
}

/**
 * Text that a spreadsheet would carry out. A sign begins many a label: it needs a reference after it, or
 * somewhere a function, another sheet or another program.
 */
const formula =
  /^(?:[=@\t\r]|[+-]+\$?[a-z]{1,3}\$?\d+(?!\w)|[+-].*(?:[a-z][\w.]*\(|!\$?[a-z]|\|))/is

const toText = (table: Cell[][]): string =>
  Papa.unparse(table, { quotes: true, newline: '\n', escapeFormulae: formula })

/** The tables of the jobs below each other, without an end of the last line. */
async function* toTexts(tables: AsyncIterable<Cell[][]>): AsyncGenerator<string> {
  let lineEnd = ''
  for await (const table of tables) {
    yield lineEnd + toText(table)
    lineEnd = '\n'
  }
}

const writeCsv = (
  jobs: readonly ProjectReportProfile[],
  name: string,
  { flags = {}, ...options }: CsvOptions,
): Promise<ReportOutcome> =>
  reportJobs(
    jobs,
    options,
    (job, watch) => toTables({ ...job, flags }, watch),
    tables => writeReport(`${name}.csv`, toTexts(tables), options.signal),
  )

const nameOfNow = () => `MultipleTestdata_${getFormattedDate()}`

/** The chosen results of a job. */
export const generateCsvReport = (
  job: ProjectReportProfile,
  options: CsvOptions = {},
): Promise<ReportOutcome> => writeCsv([job], nameOfNow(), options)

/** All jobs of some projects. */
export const generateProjectCsvReport = (
  jobs: readonly ProjectReportProfile[],
  { sharedFileName, ...options }: CsvOptions & { sharedFileName?: string } = {},
): Promise<ReportOutcome> => writeCsv(jobs, sharedFileName || nameOfNow(), options)
