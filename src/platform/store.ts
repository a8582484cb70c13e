import type { SAHPoolUtil, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { FileTree } from './fileTree'
import { isDamage } from './sqlite'
import { DAMAGED_STORE, ValueTable } from './valueTable'

/** What the user must not lose. It is one database, so that one transaction can change all of it. */
export interface Store {
  files: FileTree
  values: ValueTable
}

const fileName = (number: number) => `/store-${number}.db`

/**
 * Reads what the app cannot do without. A check by SQLite would take long with many files, and tells
 * a failed read as damage.
 */
const CHECK = `
  SELECT sum(size) FROM entries;
  SELECT count(DISTINCT parent) FROM entries;
  SELECT sum(length(value)) FROM keyValues;
  -- New contents go to the end.
  SELECT length(content) FROM contents ORDER BY id DESC LIMIT 1;`

export const STORAGE_FULL =
  'Storage Full. Delete photos, videos or apps first. If that does not help, restart the browser.'

function open(pool: SAHPoolUtil, number: number): Store {
  const name = fileName(number)
  const isNew = !pool.getFileNames().includes(name)
  const database = new pool.OpfsSAHPoolDb(name)
  try {
    // No other connection can open the file, so nothing must be read again before each statement.
    database.exec('PRAGMA locking_mode = EXCLUSIVE')
    // The journal keeps its place on the disk, so that a full one does not stop the next change.
    database.exec('PRAGMA journal_mode = PERSIST')
    const store = { files: new FileTree(database), values: new ValueTable(database) }
    if (isNew) store.files.takeFirstRoom()
    database.exec(CHECK)
    // Until the user has read it and it is removed.
    if (number > 1) {
      store.values.setLate({ setAt: 0, values: { [DAMAGED_STORE]: fileName(number - 1) } })
    }
    return store
  } catch (error) {
    database.close()
    if (!isNew) throw error
    console.warn('A new store cannot be made', error)
    // The next start begins anew.
    for (const path of [name, `${name}-journal`]) pool.unlink(path)
    throw new Error(STORAGE_FULL)
  }
}

/** A damaged store stays as it is, and one with the next number takes its place. */
export async function openStore(sqlite: Sqlite3Static, pool: SAHPoolUtil): Promise<Store> {
  const names = pool.getFileNames()
  let number = 1
  while (names.includes(fileName(number + 1))) number++
  try {
    return open(pool, number)
  } catch (error) {
    if (!isDamage(sqlite, error)) throw error
    console.warn(`${fileName(number)} is damaged`, error)
    // For the new file and its journal.
    await pool.addCapacity(2)
    return open(pool, number + 1)
  }
}
