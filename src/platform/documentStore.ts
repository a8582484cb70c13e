import type { Network } from './network'

/** A record of somebody else's making: nothing about it is certain. */
export type Foreign = Readonly<Record<string, unknown>>

export const toRecord = (value: unknown): Foreign =>
  typeof value === 'object' && value !== null ? (value as Foreign) : {}

/** As the value of a field: the time at which the cloud writes it. */
export const SERVER_TIME = Symbol('server time')

/**
 * What is written goes into maps field by field, replaces lists whole, and makes a document that is
 * missing. Fields that are undefined are left out.
 */
export interface DocumentChange {
  collection: string
  id: string
  fields: Foreign
}

/** Collections of documents. Times are dates. Each call ends soon: without a network it rejects. */
export interface DocumentStore {
  /** Nothing when there is no such document. */
  read(collection: string, id: string): Promise<Foreign | undefined>
  /** One document whose field has the value. */
  find(collection: string, field: string, value: string): Promise<Foreign | undefined>
  /** All of them, by their ids. */
  list(collection: string): Promise<{ id: string; fields: Foreign }[]>
  merge(collection: string, id: string, fields: Foreign): Promise<void>
  /** Writes all of them or none. */
  mergeAll(changes: readonly DocumentChange[]): Promise<void>
  /** Merges what `change` makes of the document; asks it again when somebody else was faster. */
  update(
    collection: string,
    id: string,
    change: (stored: Foreign | undefined) => Foreign,
  ): Promise<void>
}

/** Sentences for the user. */
const problems = {
  'no-project': 'This version of the app has no cloud database.',
  offline: 'The cloud database cannot be reached without an internet connection.',
  late: 'The cloud database does not answer. Please try again.',
  'permission-denied': 'The cloud database refuses the access.',
  'bad-id': 'This name cannot be used in the cloud database.',
  failed: 'The cloud database cannot be reached. Please try again.',
}

export class CloudDatabaseError extends Error {
  constructor(
    readonly code: keyof typeof problems,
    cause?: unknown,
  ) {
    super(problems[code], { cause })
  }
}

/** A slash would lead into another collection. */
export const isDocumentId = (id: string): boolean => !/^$|^\.\.?$|^__.*__$|\//.test(id)

/** What was sent by then may still be written. */
const LIMIT_MS = 20_000

async function endInTime<T>(work: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new CloudDatabaseError('late')), LIMIT_MS)
  })
  try {
    return await Promise.race([work, limit])
  } finally {
    clearTimeout(timer)
  }
}

function explain(error: unknown): CloudDatabaseError {
  if (error instanceof CloudDatabaseError) return error
  const isDenied = toRecord(error).code === 'permission-denied'
  return new CloudDatabaseError(isDenied ? 'permission-denied' : 'failed', error)
}

/** What a database itself has to do. */
export type PlainStore = Omit<DocumentStore, 'merge'>

/** `load` gets the database at each use. */
export function guardStore(
  network: Pick<Network, 'isOnline'>,
  load: () => Promise<PlainStore>,
): DocumentStore {
  async function call<T>(ids: readonly string[], use: (store: PlainStore) => Promise<T>) {
    const work = async () => {
      if (!ids.every(isDocumentId)) throw new CloudDatabaseError('bad-id')
      const store = await load()
      // The failures of a call do not tell whether there is a network, and some come late.
      if (!(await network.isOnline())) throw new CloudDatabaseError('offline')
      return use(store)
    }
    try {
      return await endInTime(work())
    } catch (error) {
      const problem = explain(error)
      const isOffline = problem.code === 'failed' && !(await network.isOnline())
      throw isOffline ? new CloudDatabaseError('offline', error) : problem
    }
  }
  const mergeAll = (changes: readonly DocumentChange[]) =>
    call(
      changes.map(({ id }) => id),
      store => store.mergeAll(changes),
    )
  return {
    read: (collection, id) => call([id], store => store.read(collection, id)),
    find: (collection, field, value) => call([], store => store.find(collection, field, value)),
    list: collection => call([], store => store.list(collection)),
    merge: (collection, id, fields) => mergeAll([{ collection, id, fields }]),
    mergeAll,
    update: (collection, id, change) => call([id], store => store.update(collection, id, change)),
  }
}
