import { platform } from '../platform/platform'
import { type LogCategory, LogType } from './constants'
import { withoutSecrets } from './secrets'
import { SQLiteHelper } from './sqliteHelper'

/**
 * Each start removes the rows that are older. A report of an issue has as many days, and tells the
 * number in its text `MAIL_APP_LOG_ATTACHED`.
 */
const CLEARBEFORE = { Days: 3 } as const
export const LOG_KEPT_MS = CLEARBEFORE.Days * 24 * 60 * 60 * 1000

export interface LogRow {
  /** The phone's date and time at the write, as text. */
  Id: string
  LogType: LogType
  LogText: string
  Category: LogCategory
  Field1: string | null
  Field2: string | null
  Field3: string | null
  Field4: string | null
  Field5: string | null
}

const COLUMNS = 'Id, LogType, LogText, Category, Field1, Field2, Field3, Field4, Field5'
const INSERT = `INSERT INTO LogTable (${COLUMNS}, WrittenAt) VALUES (?, ?, ?, ?, NULL, NULL, NULL, NULL, NULL, ?)`

// A transaction costs far more than a row, so rows wait for company.
const WRITE_DELAY_MS = 1000

type NewRow = [id: string, type: LogType, text: string, category: LogCategory, writtenAt: number]

let waiting: NewRow[] = []
let timer: ReturnType<typeof setTimeout> | undefined
let writing: Promise<void> = Promise.resolve()

export const LogRepo = {
  create(id: string, type: LogType, text: string, category: LogCategory): void {
    waiting.push([id, type, text, category, Date.now()])
    timer ??= setTimeout(LogRepo.flush, WRITE_DELAY_MS)
  },

  /** Writes what waits. It never rejects: rows that cannot be written are dropped. */
  flush(): Promise<void> {
    clearTimeout(timer)
    timer = undefined
    const rows = waiting
    waiting = []
    if (rows.length > 0) {
      const statements = rows.map(parameters => ({ sql: INSERT, parameters }))
      writing = writing.then(async () => {
        // The log must not disturb what it describes, so a failure has nobody to go to.
        await SQLiteHelper.executeAll(statements).catch(() => {})
      })
    }
    return writing
  },

  /** Newest first. */
  async getAll(): Promise<LogRow[]> {
    await LogRepo.flush()
    const { rows } = await SQLiteHelper.executeReadOnlyQuery(
      `SELECT ${COLUMNS} FROM LogTable ORDER BY rowid DESC`,
    )
    return rows as unknown as LogRow[]
  },

  /** The same rows, a piece at a time: there may be too many for a phone's memory. */
  async *readPieces(): AsyncGenerator<LogRow[]> {
    await LogRepo.flush()
    yield* SQLiteHelper.readPieces<LogRow>('LogTable', { isNewestFirst: true })
  },

  async clearAll(): Promise<true> {
    await LogRepo.flush()
    await SQLiteHelper.executeQuery('DELETE FROM LogTable')
    return true
  },

  /** Removes the rows written before the given time. */
  async clearDefinedData(before: number): Promise<true> {
    await SQLiteHelper.executeQuery('DELETE FROM LogTable WHERE WrittenAt < ?', [before])
    return true
  },
}

platform.lifecycle.onBackground(() => void LogRepo.flush())

/** Not every object has a text; the caller must not fail on one that has none. */
function textOf(part: unknown): string {
  try {
    return String(part ?? '')
  } catch {
    return '[object]'
  }
}

const write = (type: LogType, category: LogCategory, parts: unknown[]): void =>
  LogRepo.create(
    new Date().toLocaleString(),
    type,
    `"${withoutSecrets(parts.map(textOf).join(' | '))}"`,
    category,
  )

/**
 * The diagnostic log, which users send to others. Leave credentials out: what looks like one is removed,
 * but not each looks like one. By convention the first part begins with the time in milliseconds and
 * " | ", which readers of the log rely on.
 */
export class LoggerManager {
  Info(category: LogCategory, ...parts: unknown[]): void {
    write(LogType.INFO, category, parts)
  }

  Warning(category: LogCategory, ...parts: unknown[]): void {
    write(LogType.WARN, category, parts)
  }

  Error(category: LogCategory, ...parts: unknown[]): void {
    write(LogType.ERROR, category, parts)
  }

  Debug(category: LogCategory, ...parts: unknown[]): void {
    write(LogType.DEBUG, category, parts)
  }

  getAll(): Promise<LogRow[]> {
    return LogRepo.getAll()
  }

  readPieces(): AsyncGenerator<LogRow[]> {
    return LogRepo.readPieces()
  }

  clearAll(): Promise<true> {
    return LogRepo.clearAll()
  }

  /** Removes the rows that are older than the retention time. */
  clearDefinedData(): Promise<true> {
    return LogRepo.clearDefinedData(Date.now() - LOG_KEPT_MS)
  }
}
