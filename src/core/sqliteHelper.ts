import type { Database, SqlResult, SqlStatement, SqlValue } from '../platform/database'
import { platform } from '../platform/platform'

const FILE_NAME = 'fiberTesterDB.db'

/** Rows that are read at once: a browser hands over no more without a pause that is felt. */
const PIECE_ROWS = 2000

const opened = new WeakMap<Database, Promise<void>>()

/** The local database, opened by the first call. A failed opening is tried again by the next one. */
async function openDatabase(): Promise<Database> {
  const { database } = platform
  const opening = opened.get(database) ?? database.open(FILE_NAME, FILE_NAME)
  opened.set(database, opening)
  try {
    await opening
  } catch (error) {
    opened.delete(database)
    throw error
  }
  return database
}

/** The one handle on the local database. Values are bound, never written into a statement. */
export const SQLiteHelper = {
  async executeQuery(sql: string, parameters: SqlValue[] = []): Promise<SqlResult> {
    const database = await openDatabase()
    return database.run({ sql, parameters })
  },

  async executeReadOnlyQuery(sql: string, parameters: SqlValue[] = []): Promise<SqlResult> {
    try {
      return await SQLiteHelper.executeQuery(sql, parameters)
    } catch (error) {
      console.error('SQL Error:', error)
      throw error
    }
  },

  /** All or nothing, in one transaction. */
  async executeAll(statements: SqlStatement[]): Promise<SqlResult[]> {
    const database = await openDatabase()
    return database.runAll(statements)
  },

  /** The rows of a long table, in the order in which they were written unless the newest are wanted first. */
  async *readPieces<Row extends object>(
    table: 'LogTable' | 'Error_Code',
    { isNewestFirst = false } = {},
  ): AsyncGenerator<Row[]> {
    const [after, order] = isNewestFirst ? ['<', 'DESC'] : ['>', 'ASC']
    const sql = `SELECT rowid AS Place, * FROM ${table} WHERE rowid ${after} ? ORDER BY rowid ${order} LIMIT ${PIECE_ROWS}`
    let place = isNewestFirst ? Number.MAX_SAFE_INTEGER : 0
    while (true) {
      const { rows } = await SQLiteHelper.executeReadOnlyQuery(sql, [place])
      if (rows.length === 0) return
      yield rows as Row[]
      place = Number(rows.at(-1)!.Place)
    }
  },
}
