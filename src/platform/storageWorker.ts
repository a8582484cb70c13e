// All that the browser keeps for the app lies in SQLite files on its private file system, which only
// workers can use.
import type { SAHPoolUtil, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import type { FileTree } from './fileTree'
import { ShippedDatabase } from './shippedDatabase'
import { openStore, STORAGE_FULL, type Store } from './store'
import type { ValueTable } from './valueTable'
import { answerCalls } from './workerCalls'

/** Sent by the page before anything else; `problem` when it has no program to send. */
export interface CompiledProgram {
  program?: WebAssembly.Module
  problem?: string
}

export interface StorageParts {
  files: FileTree
  values: ValueTable
  database: ShippedDatabase
}

// A page that was just reloaded or closed holds its files a moment longer.
const HANDOVER_MS = 3000
const RETRY_MS = 20

const poolOptions = {
  name: 'databases',
  verbosity: 0,
  forceReinitIfPreviouslyFailed: true,
  // Without it all files are deleted when one of them cannot be opened.
  preserveOnInitFailure: true,
}

type Initialise = (module: {
  instantiateWasm(imports: WebAssembly.Imports, use: (program: WebAssembly.Instance) => void): void
}) => Promise<Sqlite3Static>

/** The page compiles SQLite while this worker starts. */
const program = new Promise<WebAssembly.Module>((resolve, reject) => {
  addEventListener('message', ({ data }: MessageEvent<CompiledProgram>) => {
    if (data.program) resolve(data.program)
    else if (data.problem) reject(new Error(data.problem))
  })
})

async function loadSqlite(): Promise<Sqlite3Static> {
  const [{ default: initialise }, compiled] = await Promise.all([
    import('@sqlite.org/sqlite-wasm'),
    program,
  ])
  return new Promise((resolve, reject) => {
    const instantiateWasm: Parameters<Initialise>[0]['instantiateWasm'] = (imports, use) =>
      void WebAssembly.instantiate(compiled, imports).then(use, reject)
    ;(initialise as Initialise)({ instantiateWasm }).then(resolve, reject)
  })
}

// Begins with the page, long before the first call.
const loading = loadSqlite()
let pool: Promise<SAHPoolUtil> | undefined
let store: Promise<Store> | undefined

async function openPool(): Promise<SAHPoolUtil> {
  const sqlite = await loading
  const giveUpAt = Date.now() + HANDOVER_MS
  for (;;) {
    try {
      return await sqlite.installOpfsSAHPoolVfs(poolOptions)
    } catch (error) {
      const { name } = error as Error
      // Chromium has no room for its own list of the files.
      if (name === 'InvalidStateError') throw new Error(STORAGE_FULL)
      if (name !== 'NoModificationAllowedError') throw error
      if (Date.now() > giveUpAt) throw new Error('The storage is open in another tab or window.')
      await new Promise(resolve => setTimeout(resolve, RETRY_MS))
    }
  }
}

async function findPool() {
  pool ??= openPool()
  return [await loading, await pool] as const
}

function findStore(): Promise<Store> {
  store ??= findPool().then(found => openStore(...found))
  return store
}

let database: Promise<ShippedDatabase> | undefined
function findDatabase(): Promise<ShippedDatabase> {
  database ??= findPool().then(found => new ShippedDatabase(...found))
  return database
}

answerCalls<StorageParts>({
  files: async () => (await findStore()).files,
  values: async () => (await findStore()).values,
  database: findDatabase,
})
