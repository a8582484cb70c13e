import type { Database, SqlResult, SqlStatement, SqlValue } from '../platform/database'
import { platform } from '../platform/platform'

const FILE_NAME = 'fiberTesterDB.db'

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
}
