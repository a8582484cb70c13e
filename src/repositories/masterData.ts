// Master data: tables that ship with the app as CSV files, and rows from files that the user adds.
import Papa from 'papaparse'
import type { ActionFileType } from '../core/constants'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { platform } from '../platform/platform'
import { ParentModal, Path } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'

export type Cell = string | number | boolean | null

/** A row by field. A column that its file lacks is absent, which differs from an empty cell. */
export type Row = Record<string, Cell | undefined>

/** The column headers of a table, in file order, each with its field. */
export type Columns = Readonly<Record<string, string>>

const decimal = /^\s*-?(\d+\.?\d*|\.\d+)(e[-+]?\d+)?\s*$/i
const words: Record<string, Cell> = { '': null, true: true, TRUE: true, false: false, FALSE: false }

const readCell = (text: string): Cell => {
  if (decimal.test(text)) return Number(text)
  return Object.hasOwn(words, text) ? words[text]! : text
}

const fieldOf = (columns: Columns, header: string): string =>
  Object.hasOwn(columns, header) ? columns[header]! : header

async function readShipped(
  file: string,
  columns: Columns,
  transform?: (text: string) => Cell,
): Promise<Row[]> {
  const text = await platform.assets.readText(Path.AssetsPath + file)
  return Papa.parse<Row>(text, {
    header: true,
    skipEmptyLines: true,
    transformHeader: header => fieldOf(columns, header),
    transform,
  }).data
}

/** The rows of a shipped table, with numbers and truth values read. */
export const readShippedRows = (file: string, columns: Columns): Promise<Row[]> =>
  readShipped(file, columns, readCell)

interface ApplicationTable<T> {
  file: string
  columns?: Columns
  /** Rows without one of these are left out. */
  required: readonly (keyof T & string)[]
  /** The field of the row's id, and what its number follows. */
  id: readonly [field: keyof T & string, prefix: string]
}

/**
 * The limits of network applications, each cell as it is written. An unreadable table counts as empty:
 * cables are tested all the same, only without naming the applications that they carry.
 */
export async function readApplications<T>(table: ApplicationTable<T>): Promise<T[]> {
  const { file, columns = {}, required, id } = table
  try {
    const rows = await readShipped(file, columns)
    return rows
      .map((row, i) => ({ ...row, [id[0]]: id[1] + i }) as Row)
      .filter(row => required.every(field => row[field])) as T[]
  } catch (error) {
    console.error(`The application limits in ${file} cannot be read`, error)
    return []
  }
}

/** User files know no quotes: every comma separates, and every cell stays text. */
function parseUserRows(text: string, columns: Columns): Row[] {
  const [headers, ...lines] = text
    .trim()
    .split('\n')
    .map(line => line.split(',').map(cell => cell.trim()))
  const fields = headers!.map(header => fieldOf(columns, header))
  return lines.map(cells =>
    Object.fromEntries(fields.slice(0, cells.length).map((field, i) => [field, cells[i]])),
  )
}

/** The given fields of a row, in the order in which the record is stored. */
export const pickFields = <T>(row: Row, fields: readonly (keyof T & string)[]): T =>
  Object.fromEntries(fields.map(field => [field, row[field]])) as T

/** Distinct values in order of first appearance, without those that are missing. */
export const distinct = <T>(values: readonly T[]): NonNullable<T>[] => [
  ...new Set(values.filter(value => value != null)),
]

/** The first of all records that agree in the given fields. */
export function uniqueBy<T>(records: readonly T[], fields: readonly (keyof T)[]): T[] {
  const known = new Set<string>()
  return records.filter(record => {
    const identity = JSON.stringify(fields.map(field => record[field]))
    return !known.has(identity) && known.add(identity)
  })
}

type UserFileKind = (typeof ActionFileType)['CABLE' | 'CONNECTOR' | 'LIMIT_CERTIFICATION']

interface MasterTable<T> {
  /** Below the folder of the shipped master data. */
  file: string
  columns: Columns
  toRecord(row: Row): T
  /** Kind of the files that the user adds; it names their folder. */
  userFiles: UserFileKind
  /** Once a user's file is merged, a record stays only if its file has these columns. */
  required: readonly (keyof T)[]
  /** Records that agree in these fields are one. */
  key: readonly (keyof T)[]
}

/** One kind of master data in memory: the shipped records, then the user's. */
export class MasterList<T> {
  records: T[] = []

  constructor(private readonly table: MasterTable<T>) {}

  async readShipped(): Promise<T[]> {
    const { file, columns, toRecord } = this.table
    return (await readShippedRows(file, columns)).map(toRecord)
  }

  async listUserFiles(): Promise<string[]> {
    const files = await new StorageManager().getFileList(this.table.userFiles, new ParentModal())
    return files.map(({ name }) => name)
  }

  async addUserFile(name: string): Promise<void> {
    const { columns, toRecord, userFiles, required, key } = this.table
    const parent = Object.assign(new ParentModal(), { CSVFileName: name })
    const text = await new StorageManager().readFileAllContent(userFiles, parent)
    const records = this.records.concat(parseUserRows(text, columns).map(toRecord))
    const isComplete = (record: T) => required.every(field => record[field] !== undefined)
    this.records = uniqueBy(records.filter(isComplete), key)
  }
}

export const showLoadError = (key: keyof typeof strings.Toast): void =>
  ToastService.show(strings.Toast[key], 'error', ToastTime.LONG)
