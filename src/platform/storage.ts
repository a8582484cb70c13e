import programAddress from '@sqlite.org/sqlite-wasm/sqlite3.wasm?url'
import type { CompiledProgram, StorageParts } from './storageWorker'
import { WorkerCalls } from './workerCalls'

function startWorker(): Worker {
  const send = (compiled: CompiledProgram) => worker.postMessage(compiled)
  // Takes as long as the worker's own start, so it goes on beside it.
  WebAssembly.compileStreaming(fetch(programAddress)).then(
    program => send({ program }),
    error => send({ problem: `The storage cannot be loaded: ${error}` }),
  )
  const worker = new Worker(new URL('./storageWorker.ts', import.meta.url), { type: 'module' })
  return worker
}

export const createStorage = (): WorkerCalls<StorageParts> => new WorkerCalls(startWorker)
