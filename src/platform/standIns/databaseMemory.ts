/*
 * Each name gets its own SQLite database in memory, filled from an asset when it is first opened.
 * Statements go to the database opened last, so `open` has to finish before `run` or `runAll`.
 */
import type { Sqlite3Static, Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm'
import type { Assets } from '../assets'
import type { Database } from '../database'
import { loadSqlite, runAllStatements, runStatement } from '../sqlite'

/**
 * SQLite works on a copy of the bytes in its own memory. The flags let it free that copy on
 * closing and enlarge it as the database grows.
 */
export function openBytes({ oo1, capi, wasm }: Sqlite3Static, bytes: Uint8Array): SqliteDatabase {
  const database = new oo1.DB(':memory:')
  const copy = wasm.allocFromTypedArray(bytes)
  const flags = capi.SQLITE_DESERIALIZE_FREEONCLOSE | capi.SQLITE_DESERIALIZE_RESIZEABLE
  const size = bytes.length
  const code = capi.sqlite3_deserialize(database.pointer!, 'main', copy, size, size, flags)
  database.checkRc(code)
  return database
}

/** A real SQLite whose files live as long as the object, for tests. */
export function createMemoryDatabase(assets: Pick<Assets, 'readBytes'>): Database {
  const files = new Map<string, SqliteDatabase>()
  let sqlite: Sqlite3Static
  let current: SqliteDatabase | undefined

  function demand(): SqliteDatabase {
    if (!current) throw new Error('The database is not open.')
    return current
  }

  return {
    async open(name, asset) {
      sqlite = await loadSqlite()
      // A name opened before keeps its content, and the asset is not read again.
      const file = files.get(name) ?? openBytes(sqlite, await assets.readBytes(asset))
      files.set(name, file)
      current = file
    },
    async run(statement) {
      return runStatement(sqlite, demand(), statement)
    },
    async runAll(statements) {
      return runAllStatements(sqlite, demand(), statements)
    },
  }
}
