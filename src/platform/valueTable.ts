import type { Database as SqliteDatabase } from '@sqlite.org/sqlite-wasm'

/** The key of the name of a damaged store that a new one has replaced. */
export const DAMAGED_STORE = 'damagedStore'

/** New values by key; null removes one. */
export interface ValueChanges {
  /** Milliseconds since the epoch. */
  setAt: number
  values: Record<string, string | null>
}

// A removed value stays as null, so that no older one can take its place.
const TABLE = `
  CREATE TABLE IF NOT EXISTS keyValues (
    name TEXT PRIMARY KEY,
    value TEXT,
    setAt INTEGER NOT NULL
  ) WITHOUT ROWID;`

const SET = `
  INSERT INTO keyValues VALUES (?, ?, ?)
  ON CONFLICT DO UPDATE SET value = excluded.value, setAt = excluded.setAt`

/** Settings and other short texts in an SQLite database. */
export class ValueTable {
  constructor(private readonly database: SqliteDatabase) {
    database.exec(TABLE)
  }

  get(name: string): string | null {
    const value = this.database.selectValue('SELECT value FROM keyValues WHERE name = ?', [name])
    return (value as string | null | undefined) ?? null
  }

  /** All or none. */
  set(changes: ValueChanges): void {
    this.write(SET, changes)
  }

  /** For what was set in an earlier run of the app: newer values stay. */
  setLate(changes: ValueChanges): void {
    this.write(`${SET} WHERE excluded.setAt >= keyValues.setAt`, changes)
  }

  private write(sql: string, { values, setAt }: ValueChanges): void {
    this.database.transaction(() => {
      for (const [name, value] of Object.entries(values)) {
        this.database.exec(sql, { bind: [name, value, setAt] })
      }
    })
  }
}
