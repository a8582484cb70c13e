/*
 * Documents are held in plain objects, by collection and then by id, and are reached through the
 * store that `open` wraps with `guardStore`. Writes from `update` and `mergeAll` end in `merge`,
 * which lays new fields over stored ones. Reads hand out clones, so a caller can't change the
 * cloud by changing a result.
 */
import type { CloudDatabase } from '../cloudDatabase'
import {
  type DocumentChange,
  type Foreign,
  guardStore,
  type PlainStore,
  SERVER_TIME,
} from '../documentStore'
import type { Network } from '../network'

/**
 * Arrays and dates are not maps, so `merge` replaces them whole.
 */
const isMap = (value: unknown): value is Foreign =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype

/**
 * Merging `{ a: { y: 2 } }` into `{ a: { x: 1 } }` gives `{ a: { x: 1, y: 2 } }`, while `{ a: {}
 * }` leaves `a` empty. Neither argument is changed.
 */
function merge(stored: unknown, value: unknown): unknown {
  if (value === SERVER_TIME) return new Date()
  // An empty map replaces what is there.
  if (!isMap(value) || Object.keys(value).length === 0) return structuredClone(value)
  const merged: Record<string, unknown> = isMap(stored) ? { ...stored } : {}
  for (const [name, part] of Object.entries(value)) {
    // An undefined field leaves the stored one as it is.
    if (part !== undefined) merged[name] = merge(merged[name], part)
  }
  return merged
}

/** A cloud that holds what a test puts in. */
export class MemoryCloud implements CloudDatabase, PlainStore {
  readonly collections: Record<string, Record<string, Foreign>> = {}
  /** A collection that nobody may read or write. */
  closed = ''

  constructor(private readonly network: Pick<Network, 'isOnline'>) {}

  open = () => guardStore(this.network, async () => this)

  private check(collection: string): void {
    // A plain object with a `code` is thrown, not an `Error`.
    if (collection === this.closed) throw { code: 'permission-denied' }
  }

  async read(collection: string, id: string): Promise<Foreign | undefined> {
    this.check(collection)
    return structuredClone(this.collections[collection]?.[id])
  }
  async find(collection: string, field: string, value: string): Promise<Foreign | undefined> {
    const documents = await this.list(collection)
    // When several documents match, the one with the lowest id wins, since `list` sorts by id.
    return documents.find(({ fields }) => fields[field] === value)?.fields
  }
  async list(collection: string) {
    this.check(collection)
    const documents = Object.entries(this.collections[collection] ?? {})
    return documents
      .sort(([one], [other]) => (one < other ? -1 : 1))
      .map(([id, fields]) => ({ id, fields: structuredClone(fields) }))
  }
  async mergeAll(changes: readonly DocumentChange[]): Promise<void> {
    // All collections are checked before the first change, so a refusal leaves nothing half
    // written.
    for (const { collection } of changes) this.check(collection)
    for (const { collection, id, fields } of changes) {
      this.collections[collection] ??= {}
      const documents = this.collections[collection]
      documents[id] = merge(documents[id] ?? {}, fields) as Foreign
    }
  }
  async update(
    collection: string,
    id: string,
    change: (stored: Foreign | undefined) => Foreign,
  ): Promise<void> {
    // The result is merged, so a field that `change` leaves out of it stays stored.
    const fields = change(structuredClone(this.collections[collection]?.[id]))
    await this.mergeAll([{ collection, id, fields }])
  }
}
