// SQLite on the browser's private file system, which only workers can use.
import type {
  SAHPoolUtil,
  Sqlite3Static,
  Database as SqliteDatabase,
} from '@sqlite.org/sqlite-wasm'
import type { SqlStatement } from './database'
import { loadSqlite, runAllStatements, runStatement } from './sqlite'

export interface DatabaseCalls {
  /** The address is read only when the file is still to be made. */
  open(name: string, contentUrl: string): Promise<void>
  run(statement: SqlStatement): ReturnType<typeof runStatement>
  runAll(statements: SqlStatement[]): ReturnType<typeof runAllStatements>
}

// A page that was just reloaded or closed holds its files a moment longer.
const HANDOVER_MS = 3000
/**
 * At most about 30 tries fit into the 3000 ms.
 */
const RETRY_MS = 100

/**
 * Without the forced reinit the library would answer each later try with its first failure, and
 * waiting would be useless.
 */
const poolOptions = { name: 'databases', verbosity: 0, forceReinitIfPreviouslyFailed: true }

let sqlite: Sqlite3Static
let pool: SAHPoolUtil | undefined
let current: SqliteDatabase | undefined

async function openPool(): Promise<SAHPoolUtil> {
  const giveUpAt = Date.now() + HANDOVER_MS
  for (;;) {
    try {
      return await sqlite.installOpfsSAHPoolVfs(poolOptions)
    } catch (error) {
      // Only files that are still held are worth waiting for; other errors go straight to the
      // caller.
      const isHeld = (error as Error).name === 'NoModificationAllowedError'
      if (!isHeld) throw error
      if (Date.now() > giveUpAt) throw new Error('The database is open in another tab or window.')
      await new Promise(resolve => setTimeout(resolve, RETRY_MS))
    }
  }
}

function demand(): SqliteDatabase {
  if (!current) throw new Error('The database is not open.')
  return current
}

const calls: DatabaseCalls = {
  async open(name, contentUrl) {
    sqlite = await loadSqlite()
    // Kept for later opens. When openPool throws, it stays unset and the next open tries again.
    pool ??= await openPool()
    // The pool's file names begin with a slash: "a.db" is looked up as "/a.db".
    const path = `/${name}`
    if (!pool.getFileNames().includes(path)) {
      const response = await fetch(contentUrl)
      // An error page must not be imported: later opens would find the path taken and never fetch
      // again.
      if (!response.ok) throw new Error(`The new database cannot be loaded (${response.status})`)
      pool.importDb(path, new Uint8Array(await response.arrayBuffer()))
    }
    // Closed only once the new file is there, so a failed download leaves the former database in
    // use.
    current?.close()
    current = new pool.OpfsSAHPoolDb(path)
  },
  run: statement => runStatement(sqlite, demand(), statement),
  runAll: statements => runAllStatements(sqlite, demand(), statements),
}

export interface DatabaseRequest {
  id: number
  call: keyof DatabaseCalls
  arguments: unknown[]
}

/**
 * Carries the id of its request, since calls run side by side and may finish in another order.
 */
export interface DatabaseAnswer {
  id: number
  result?: unknown
  error?: string
}

addEventListener('message', async ({ data }: MessageEvent<DatabaseRequest>) => {
  const answer: DatabaseAnswer = { id: data.id }
  try {
    const call = calls[data.call] as (...args: unknown[]) => unknown
    // Awaited inside the try, so that a rejection also becomes an answer and the page is not left
    // waiting.
    answer.result = await call(...data.arguments)
  } catch (error) {
    answer.error = error instanceof Error ? error.message : String(error)
  }
  postMessage(answer)
})
