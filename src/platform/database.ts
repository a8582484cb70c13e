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
}

export function createWorkerDatabase(assets: Pick<Assets, 'url'>): Database {
  const waiting = new Map<number, { resolve(result: never): void; reject(error: Error): void }>()
  let worker: Worker | undefined
  let lastId = 0
  let file: Parameters<DatabaseCalls['open']> | undefined
  /** Set while the worker has the file open or is about to. */
  let opening: Promise<void> | undefined

  function startWorker(): Worker {
    const started = new Worker(new URL('./databaseWorker.ts', import.meta.url), { type: 'module' })
    started.addEventListener('message', ({ data }: MessageEvent<DatabaseAnswer>) => {
      const caller = waiting.get(data.id)
      waiting.delete(data.id)
      if (data.error === undefined) caller?.resolve(data.result as never)
      else caller?.reject(new Error(data.error))
    })
    started.addEventListener('error', ({ message = 'The database cannot be loaded.' }) =>
      discard(started, new Error(message)),
    )
    return started
  }

  /** Nobody knows the state of a worker that has failed: the next call starts another one. */
  function discard(failed: Worker, error: Error): void {
    if (worker !== failed) return
    failed.terminate()
    worker = undefined
    opening = undefined
    for (const { reject } of waiting.values()) reject(error)
    waiting.clear()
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

  function openFile(): Promise<void> {
    if (!file) return Promise.reject(new Error('The database is not open.'))
    worker ??= startWorker()
    const current = worker
    opening ??= ask('open', ...file).catch(error => {
      discard(current, error)
      throw error
    })
    return opening
  }

  return {
    open(name, asset) {
      file = [name, new URL(assets.url(asset), document.baseURI).href]
      opening = undefined
      return openFile()
    },
    async run(statement) {
      await openFile()
      return ask('run', statement)
    },
    async runAll(statements) {
      await openFile()
      return ask('runAll', statements)
    },
  }
}
