import { initializeApp } from '@firebase/app'
import {
  collection as collectionOf,
  doc,
  getDoc,
  getDocs,
  initializeFirestore,
  limit,
  query,
  runTransaction,
  serverTimestamp,
  setLogLevel,
  Timestamp,
  where,
  writeBatch,
} from '@firebase/firestore/lite'
import { type Foreign, type PlainStore, SERVER_TIME } from './documentStore'

export interface CloudProject {
  /** Empty: there is none. */
  id: string
  apiKey: string
  /** Where an emulator serves it, with its port. */
  emulator?: string
}

const mapValues = (fields: Foreign, change: (value: unknown) => unknown): Foreign =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, change(value)]))

const isPlain = (value: unknown): value is Foreign =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype

/** Kinds of value that we do not know stay as they are, so they can be written back. */
function readValue(value: unknown): unknown {
  if (value instanceof Timestamp) return value.toDate()
  if (Array.isArray(value)) return value.map(readValue)
  return isPlain(value) ? mapValues(value, readValue) : value
}

const toWritten = (fields: Foreign): Foreign =>
  mapValues(fields, value => (value === SERVER_TIME ? serverTimestamp() : value))

const readFields = (fields: Foreign | undefined) => fields && mapValues(fields, readValue)

const merging = { merge: true }

/** Its lite half: the other one keeps writes back while there is no network, and never says so. */
export function openFirestore({ id: projectId, apiKey, emulator }: CloudProject): PlainStore {
  // It would print whole requests, with their key.
  setLogLevel('silent')
  const app = initializeApp({ projectId, apiKey }, `${projectId} ${emulator}`)
  const database = initializeFirestore(app, {
    ignoreUndefinedProperties: true,
    ...(emulator && { host: emulator, ssl: false }),
  })
  return {
    async read(collection, id) {
      return readFields((await getDoc(doc(database, collection, id))).data())
    },
    async find(collection, field, value) {
      const wanted = where(field, '==', value)
      const found = await getDocs(query(collectionOf(database, collection), wanted, limit(1)))
      return readFields(found.docs[0]?.data())
    },
    async list(collection) {
      const { docs } = await getDocs(collectionOf(database, collection))
      return docs.map(found => ({ id: found.id, fields: readFields(found.data())! }))
    },
    async mergeAll(changes) {
      const batch = writeBatch(database)
      for (const { collection, id, fields } of changes) {
        batch.set(doc(database, collection, id), toWritten(fields), merging)
      }
      await batch.commit()
    },
    async update(collection, id, change) {
      const place = doc(database, collection, id)
      await runTransaction(database, async transaction => {
        const stored = readFields((await transaction.get(place)).data())
        transaction.set(place, toWritten(change(stored)), merging)
      })
    },
  }
}
