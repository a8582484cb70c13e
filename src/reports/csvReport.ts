// Results as a table for spreadsheets and other programs.
import Papa from 'papaparse'
import { LogCategory } from '../core/constants'
import { logError } from '../core/log'
import { toTables } from './csv/jobTables'
import type { Cell } from './csv/table'
import type { ProjectReportProfile, ReportCsvFlags } from './report'
import { getFormattedDate, writeReport } from './reportFile'

interface CsvOptions {
  flags?: ReportCsvFlags
  /** With what was found on end faces, also of labels that were not tested. */
  includeInspections?: boolean
  /** Called with the share that is done, from 0 to 1. */
  onProgress?: (share: number) => void
  signal?: AbortSignal
}

interface CsvOutcome {
  /** Missing when there was nothing to write. */
  path?: string
  /** Labels of the results that cannot be read. */
  unreadable: string[]
}

/** Text that a spreadsheet would calculate or carry out; a negative number and a lone "-" are none. */
const formula = /^(?:[=@\t\r]|[+-](?![\d.,]*(?:e[+-]?\d+)?$))/i

const toText = (table: Cell[][]): string =>
  Papa.unparse(table, { quotes: true, newline: '\n', escapeFormulae: formula })

/** The tables of the jobs below each other, without an end of the last line. */
async function* toTexts(
  jobs: readonly ProjectReportProfile[],
  { flags = {}, includeInspections = true, onProgress, signal }: CsvOptions,
  unreadable: string[],
): AsyncGenerator<string> {
  const total = jobs.reduce((count, { fileList }) => count + fileList.length, 0)
  let done = 0
  const onDone = (count: number) => {
    done += count
    onProgress?.(done / total)
  }
  let lineEnd = ''
  for (const job of jobs) {
    const onUnreadable = (label: string) =>
      unreadable.push(jobs.length > 1 ? `${job.profileName} / ${label}` : label)
    const options = { includeInspections, signal, onDone, onUnreadable }
    for await (const table of toTables({ ...job, flags }, options)) {
      yield lineEnd + toText(table)
      lineEnd = '\n'
    }
  }
}

async function writeCsv(
  jobs: readonly ProjectReportProfile[],
  name: string,
  options: CsvOptions,
): Promise<CsvOutcome> {
  const unreadable: string[] = []
  try {
    const path = await writeReport(`${name}.csv`, toTexts(jobs, options, unreadable))
    options.onProgress?.(1)
    return { path, unreadable }
  } catch (error) {
    if (!options.signal?.aborted) logError('Csv file not generated.', LogCategory.ACTION, error)
    throw error
  }
}

const nameOfNow = () => `MultipleTestdata_${getFormattedDate()}`

/** The chosen results of a job. */
export const generateCsvReport = (
  job: ProjectReportProfile,
  options: CsvOptions = {},
): Promise<CsvOutcome> => writeCsv([job], nameOfNow(), options)

/** All jobs of some projects. */
export const generateProjectCsvReport = (
  jobs: readonly ProjectReportProfile[],
  { sharedFileName, ...options }: CsvOptions & { sharedFileName?: string } = {},
): Promise<CsvOutcome> => writeCsv(jobs, sharedFileName || nameOfNow(), options)
