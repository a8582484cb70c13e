/*
 * Keeps SQLite databases in a pool of files and runs statements on them. Each public method goes
 * through `use`, which takes its turn, gets the open database from `find` and does the work. When
 * that fails through damage, it deletes the file and does the work once more on a new copy.
 */
import type {
  SAHPoolUtil,
  Sqlite3Static,
  Database as SqliteDatabase,
} from '@sqlite.org/sqlite-wasm'
import type { SqlResult, SqlStatement } from './database'
import { oneAtATime } from './oneAtATime'
import { isDamage, runAllStatements, runStatement } from './sqlite'

export interface DatabaseSource {
  name: string
  /** Read only when the file is still to be made. */
  contentUrl: string
}

/** A database that begins as a copy of a shipped one, and begins anew when it is damaged. */
export class ShippedDatabase {
  /**
   * `find` awaits a download between its look into the pool and the import, so two calls at once
   * could both import the same file.
   */
  private readonly inTurn = oneAtATime()
  private readonly opened = new Map<string, SqliteDatabase>()

  constructor(
    private readonly sqlite: Sqlite3Static,
    private readonly pool: SAHPoolUtil,
  ) {}

  async open(source: DatabaseSource): Promise<void> {
    await this.use(source, () => {})
  }

  run(source: DatabaseSource, statement: SqlStatement): Promise<SqlResult> {
    return this.use(source, database => runStatement(this.sqlite, database, statement))
  }

  runAll(source: DatabaseSource, statements: SqlStatement[]): Promise<SqlResult[]> {
    return this.use(source, database => runAllStatements(this.sqlite, database, statements))
  }

  private use<T>(source: DatabaseSource, work: (database: SqliteDatabase) => T): Promise<T> {
    return this.inTurn(async () => {
      try {
        return work(await this.find(source))
      } catch (error) {
        // Another error leaves the file and its data alone and goes to the caller.
        if (!isDamage(this.sqlite, error)) throw error
        console.warn(`${source.name} is damaged and begins anew`, error)
        this.delete(source)
        // What had been stored since the first copy is lost here. A second failure reaches the
        // caller, so this cannot loop.
        return work(await this.find(source))
      }
    })
  }

  private async find({ name, contentUrl }: DatabaseSource): Promise<SqliteDatabase> {
    // The name alone identifies a database: two sources with the same name share one file,
    // whatever their `contentUrl`.
    const path = `/${name}`
    const known = this.opened.get(path)
    if (known) return known
    if (!this.pool.getFileNames().includes(path)) {
      const response = await fetch(contentUrl)
      if (!response.ok) throw new Error(`The new database cannot be loaded (${response.status})`)
      this.pool.importDb(path, new Uint8Array(await response.arrayBuffer()))
    }
    const database = new this.pool.OpfsSAHPoolDb(path)
    // Remembered only once opening has worked; a constructor that throws leaves no entry.
    this.opened.set(path, database)
    return database
  }

  private delete({ name }: DatabaseSource): void {
    const path = `/${name}`
    // There is no entry when the opening itself failed. Otherwise it has to go, or `find` would
    // hand out the closed database.
    this.opened.get(path)?.close()
    this.opened.delete(path)
    this.pool.unlink(path)
    // It would be played into the new file.
    this.pool.unlink(`${path}-journal`)
  }
}
