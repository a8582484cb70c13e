import type { DBSchema, IDBPDatabase } from 'idb'
import { openDB } from 'idb'

interface Schema extends DBSchema {
  values: { key: string; value: string }
  keys: { key: string; value: CryptoKey }
}

export function openSettings(): Promise<IDBPDatabase<Schema>> {
  return openDB<Schema>('settings', 1, {
    upgrade(database) {
      database.createObjectStore('values')
      database.createObjectStore('keys')
    },
  })
}
