// Results as a table for spreadsheets and other programs.
import { toCsv } from '../core/csv'
import { writeDocument } from '../repositories/documents'
import { toTables } from './csv/jobTables'
import type { Cell } from './csv/table'
import { type ReportOptions, type ReportOutcome, reportJobs } from './jobsReport'
import type { ProjectReportProfile, ReportCsvFlags } from './report'
import { nameOfJobCsv } from './reportNames'

interface CsvOptions extends ReportOptions {
  flags?: ReportCsvFlags
}

/** Without it, spreadsheets read a file in the old character set of the computer. */
const BYTE_ORDER_MARK = '\uFEFF'

/** The tables of the jobs below each other, without an end of the last line. */
async function* toTexts(tables: AsyncIterable<Cell[][]>): AsyncGenerator<string> {
  let start = BYTE_ORDER_MARK
  for await (const table of tables) {
    yield start + toCsv(table)
    start = '\n'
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
    tables => writeDocument(`${name}.csv`, toTexts(tables), options.signal),
  )

/** The chosen results of a job. */
export const generateCsvReport = (
  job: ProjectReportProfile,
  options: CsvOptions = {},
): Promise<ReportOutcome> => writeCsv([job], nameOfJobCsv(), options)

/** All jobs of some projects. */
export const generateProjectCsvReport = (
  jobs: readonly ProjectReportProfile[],
  { sharedFileName, ...options }: CsvOptions & { sharedFileName?: string } = {},
): Promise<ReportOutcome> => writeCsv(jobs, sharedFileName || nameOfJobCsv(), options)
