import type { DBSchema, IDBPDatabase } from 'idb'
import { openDB } from 'idb'

/**
 * A database of the browser. It is opened by the first call, and again after a failure or when the
 * browser has closed it, as it does after an error of the disk.
 */
export function createConnection<S extends DBSchema>(
  name: string,
  makeStores: (database: IDBPDatabase<S>) => void,
): () => Promise<IDBPDatabase<S>> {
  let opening: Promise<IDBPDatabase<S>> | undefined
  const forget = () => {
    opening = undefined
  }
  const open = async () => openDB<S>(name, 1, { upgrade: makeStores, terminated: forget })
  return () => {
    opening ??= open().catch(error => {
      forget()
      throw error
    })
    return opening
  }
}
