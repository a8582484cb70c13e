import type { Sqlite3Static, Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm'
import type { SqlResult, SqlStatement, SqlValue } from './database'

let loading: Promise<Sqlite3Static> | undefined

// It would warn at each start that one of its file systems, which the app doesn't use, is missing.
Object.assign(globalThis, { sqlite3ApiConfig: { warn: console.debug } })

/** The module is large, so it is loaded once, by who first opens a database. */
export function loadSqlite(): Promise<Sqlite3Static> {
  loading ??= import('@sqlite.org/sqlite-wasm').then(({ default: initialise }) => initialise())
  return loading
}

export function runStatement(
  { capi }: Sqlite3Static,
  database: SqliteDatabase,
  { sql, parameters }: SqlStatement,
): SqlResult {
  const changesBefore = database.changes(true)
  const rows = database.exec({
    sql,
    bind: parameters?.length ? parameters : undefined,
    rowMode: 'object',
    returnValue: 'resultRows',
  })
  return {
    // SQLite's rows have no prototype, which surprises callers that compare or print them.
    rows: rows.map(row => ({ ...row }) as Record<string, SqlValue>),
    rowsAffected: database.changes(true) === changesBefore ? 0 : database.changes(),
    insertId: Number(capi.sqlite3_last_insert_rowid(database.pointer!)),
  }
}

export function runAllStatements(
  sqlite: Sqlite3Static,
  database: SqliteDatabase,
  statements: SqlStatement[],
): SqlResult[] {
  return database.transaction(() =>
    statements.map(statement => runStatement(sqlite, database, statement)),
  )
}

/** True when the file itself is broken. A full disk or a failed read passes. */
export function isDamage({ SQLite3Error, capi }: Sqlite3Static, error: unknown): boolean {
  if (!(error instanceof SQLite3Error)) return false
  const code = error.resultCode & 0xff
  return code === capi.SQLITE_CORRUPT || code === capi.SQLITE_NOTADB
}

/** The content of a database file that a script makes. */
export function databaseFromScript(sqlite: Sqlite3Static, script: string): Uint8Array {
  const database = new sqlite.oo1.DB(':memory:')
  try {
    database.exec(script)
    return sqlite.capi.sqlite3_js_db_export(database)
  } finally {
    database.close()
  }
}
