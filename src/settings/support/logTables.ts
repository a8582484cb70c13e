// The logs as tables, made while they are read: there may be more rows than a phone can hold.
import { LogCategory, LogType } from '../../core/constants'
import { toCsv } from '../../core/csv'
import { LoggerManager, type LogRow } from '../../core/logger'
import { getFormattedDate } from '../../core/times'
import { writeDocument } from '../../repositories/documents'
import { ErrorCodeRepo, type ErrorCodeRow } from '../../repositories/errorCodeRepo'
import { getDeviceDetailsLogText } from './deviceDetails'

const logColumns = ['Id', 'LogType', 'Category', 'LogText'] as const

export const logHeader = logColumns.join(',')

type Line = Pick<LogRow, (typeof logColumns)[number]>

export const toLogLines = (rows: readonly Line[]): string =>
  toCsv(
    rows.map(row => logColumns.map(column => row[column] ?? '')),
    { isStrict: true },
  )

/** The whole log, newest first, below a line about the phone. Nothing where the log is empty. */
async function* makeAppLog(): AsyncGenerator<string> {
  let isBegun = false
  for await (const rows of new LoggerManager().readPieces()) {
    if (!isBegun) {
      const LogText = await getDeviceDetailsLogText('Shared log device details')
      const details = { Id: '', LogType: LogType.INFO, Category: LogCategory.ACTION, LogText }
      yield `${logHeader}\n${toLogLines([details])}\n`
      isBegun = true
    }
    // Spreadsheets read a date without a comma.
    const lines = rows.map(row => ({ ...row, Id: row.Id?.replace(',', '') }))
    yield `${toLogLines(lines)}\n`
  }
}

type Column = readonly [header: string, field: keyof ErrorCodeRow]

const deviceColumns: readonly Column[] = [
  ['Date_Time', 'Date_Time'],
  ['Error_Code', 'Error_Code'],
  ['Message', 'Message'],
  ['Device_Serial_Number', 'Device_Serial_Number'],
  ['NRF_Version', 'Software_Version'],
  ['Hardware_Version', 'Hardware_Version'],
  ['Setup_Type', 'Setup_Type'],
]

/** What testers reported when they failed. */
async function* makeDeviceLog(): AsyncGenerator<string> {
  let isBegun = false
  for await (const rows of ErrorCodeRepo.readPieces()) {
    if (!isBegun) yield deviceColumns.map(([header]) => header).join(',')
    isBegun = true
    const lines = rows.map(row => deviceColumns.map(([, field]) => row[field] || ''))
    yield `\n${toCsv(lines, { isStrict: true, isBare: true })}`
  }
}

const kinds = {
  app: { prefix: 'appLog_', make: makeAppLog },
  device: { prefix: 'deviceDataLog_', make: makeDeviceLog },
}

export type LogKind = keyof typeof kinds

/** Answers the path of the file; nothing where the log is empty. */
export function writeLog(kind: LogKind, signal?: AbortSignal): Promise<string | undefined> {
  const { prefix, make } = kinds[kind]
  return writeDocument(`${prefix}${getFormattedDate()}.csv`, make(), signal)
}
