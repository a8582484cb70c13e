// Master data: tables that ship with the app as CSV files, and rows from files that the user adds.
import Papa from 'papaparse'
import type { ActionFileType } from '../core/constants'
import { splitTable } from '../core/csv'
import { ToastService, ToastTime } from '../core/toastService'
import { strings } from '../i18n/strings'
import { platform } from '../platform/platform'
import { ParentModal, Path } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'
import { listTables } from './importedTables'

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

const separators = [',', ';', '\t']

/** A spreadsheet separates by what its language leaves free; no column of ours has such a mark in its name. */
function findSeparator(text: string): string {
  const [heading = ''] = text.split(/[\r\n]/, 1)
  const count = (mark: string) => heading.split(mark).length
  return separators.reduce((best, mark) => (count(mark) > count(best) ? mark : best))
}

/** The lines of a user's file that say something. */
export const readUserTable = (text: string): string[][] =>
  splitTable(text, findSeparator(text)).filter(cells => cells.some(cell => cell.trim()))

/** Every cell stays text. */
function parseUserRows(text: string, columns: Columns): Row[] {
  const [headers = [], ...lines] = readUserTable(text)
  const fields = headers.map(header => fieldOf(columns, header.trim()))
  return lines.map(cells =>
    Object.fromEntries(fields.slice(0, cells.length).map((field, i) => [field, cells[i]!.trim()])),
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

/** Whether a cell can be reckoned with. */
export type NumberRule = (cell: string) => boolean

export const isBetween =
  (least: number, most: number): NumberRule =>
  cell =>
    decimal.test(cell) && Number(cell) >= least && Number(cell) <= most

interface MasterTable<T> {
  /** Below the folder of the shipped master data. */
  file: string
  columns: Columns
  toRecord(row: Row): T
  /** Kind of the files that the user adds; it names their folder. */
  userFiles: UserFileKind
  /** A row of the user is left out unless its file has these columns. */
  required: readonly (keyof T & string)[]
  /** What tests reckon with. A row of the user that breaks a rule would spoil verdicts, and is left out. */
  numbers?: readonly (readonly [field: keyof T & string, isUsable: NumberRule])[]
  /** What no single cell tells. A record of the user that would spoil verdicts is left out. */
  isSound?(record: T): boolean
  /** Records that agree in these fields are one. */
  key: readonly (keyof T)[]
  /** False for a record that no job is offered. */
  isOffered?(record: T): boolean
}

/** What becomes of the rows of a user's file. */
export interface ImportCount {
  rows: number
  /** Those that jobs can then choose, and could not without the file. */
  added: number
}

/** One kind of master data in memory: the shipped records, then the user's. */
export class MasterList<T> {
  records: T[] = []

  constructor(private readonly table: MasterTable<T>) {}

  /** As they stand in the first line of a file. */
  get headers(): readonly string[] {
    return Object.keys(this.table.columns)
  }

  async readShipped(): Promise<T[]> {
    const { file, columns, toRecord } = this.table
    return (await readShippedRows(file, columns)).map(toRecord)
  }

  /** The newest first: a corrected file may have another name. */
  listUserFiles(): Promise<string[]> {
    return listTables(this.table.userFiles)
  }

  /** What tests can use of a user's file. */
  readRecords(text: string): T[] {
    const { columns, toRecord, required, numbers = [], isSound = () => true } = this.table
    return parseUserRows(text, columns).flatMap(row => {
      for (const [field, isUsable] of numbers) {
        // Many countries write a comma in a number.
        const number = String(row[field] ?? '').replace(',', '.')
        if (!isUsable(number)) return []
        if (field in row) row[field] = number
      }
      const record = toRecord(row)
      return required.every(key => record[key] !== undefined) && isSound(record) ? record : []
    })
  }

  readUserFile(name: string): Promise<string> {
    const parent = Object.assign(new ParentModal(), { CSVFileName: name })
    return new StorageManager().readFileAllContent(this.table.userFiles, parent)
  }

  async addUserFile(name: string): Promise<void> {
    const records = this.readRecords(await this.readUserFile(name))
    this.records = uniqueBy(this.records.concat(records), this.table.key)
  }

  /** Shipped records stay as they are, whatever a file says of them. */
  async countImport(text: string): Promise<ImportCount> {
    const { key, isOffered = () => true } = this.table
    const shipped = uniqueBy(await this.readShipped(), key)
    const found = this.readRecords(text).filter(isOffered)
    return {
      rows: readUserTable(text).length - 1,
      added: uniqueBy([...shipped, ...found], key).length - shipped.length,
    }
  }
}

export const showLoadError = (key: keyof typeof strings.Toast): void =>
  ToastService.show(strings.Toast[key], 'error', ToastTime.LONG)
