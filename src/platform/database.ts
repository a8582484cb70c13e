import type { Assets } from './assets'
import type { DatabaseAnswer, DatabaseCalls, DatabaseRequest } from './databaseWorker'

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

export function createWorkerDatabase(assets: Pick<Assets, 'url'>): Database {
  const waiting = new Map<number, { resolve(result: never): void; reject(error: Error): void }>()
  let worker: Worker | undefined
  let lastId = 0

  function startWorker(): Worker {
    const started = new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module' })
    started.addEventListener('message', ({ data }: MessageEvent<DatabaseAnswer>) => {
      const caller = waiting.get(data.id)
      waiting.delete(data.id)
      if (data.error === undefined) caller?.resolve(data.result as never)
      else caller?.reject(new Error(data.error))
    })
    started.addEventListener('error', ({ message }) => {
      for (const { reject } of waiting.values()) reject(new Error(message))
      waiting.clear()
    })
    return started
  }

  function ask<C extends keyof DatabaseCalls>(
    call: C,
    ...args: Parameters<DatabaseCalls[C]>
  ): Promise<Awaited<ReturnType<DatabaseCalls[C]>>> {
    worker ??= startWorker()
    const request: DatabaseRequest = { id: ++lastId, call, arguments: args }
    worker.postMessage(request)
    return new Promise((resolve, reject) => void waiting.set(request.id, { resolve, reject }))
  }

  return {
    open: (name, asset) => ask('open', name, new URL(assets.url(asset), document.baseURI).href),
    run: statement => ask('run', statement),
    runAll: statements => ask('runAll', statements),
    close: () => ask('close'),
  }
}
