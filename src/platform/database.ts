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
  close(): Promise<void>
}
