/*
 * Opens the 'settings' database with two stores; neither has a key path, so a write must pass its
 * key.
 */
import type { DBSchema } from 'idb'
import { createConnection } from './connection'

interface Schema extends DBSchema {
  values: { key: string; value: string }
  keys: { key: string; value: CryptoKey }
}

export const openSettings = createConnection<Schema>('settings', database => {
  database.createObjectStore('values')
  database.createObjectStore('keys')
})
