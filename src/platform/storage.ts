import type { StorageParts } from './storageWorker'
import { WorkerCalls } from './workerCalls'

export const createStorage = (): WorkerCalls<StorageParts> =>
  new WorkerCalls(
    () => new Worker(new URL('./storageWorker.ts', import.meta.url), { type: 'module' }),
  )
