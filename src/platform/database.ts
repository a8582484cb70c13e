import type { Assets } from './assets'
import type { DatabaseSource, ShippedDatabase } from './shippedDatabase'
import type { Ask } from './workerCalls'

export type SqlValue = string | number | null

export interface SqlStatement {
  sql: string
  parameters?: SqlValue[]
}

export interface SqlResult {
  rows: Record<string, SqlValue>[]
  rowsAffected: number
  insertId: number
}

export interface Database {
  /** Opens the file; on the first open it is made from the shipped asset. */
  open(name: string, asset: string): Promise<void>
  run(statement: SqlStatement): Promise<SqlResult>
  /** All or nothing, in order. One transaction is far cheaper than many single statements. */
  runAll(statements: SqlStatement[]): Promise<SqlResult[]>
}

export function createWorkerDatabase(
  ask: Ask<ShippedDatabase>,
  assets: Pick<Assets, 'url'>,
): Database {
  let source: DatabaseSource | undefined

  function demand(): DatabaseSource {
    if (!source) throw new Error('The database is not open.')
    return source
  }

  return {
    open(name, asset) {
      source = { name, contentUrl: new URL(assets.url(asset), document.baseURI).href }
      return ask('open', source)
    },
    run: async statement => ask('run', demand(), statement),
    runAll: async statements => ask('runAll', demand(), statements),
  }
}
