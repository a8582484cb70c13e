import type { DBSchema, IDBPDatabase, IDBPTransaction, StoreNames } from 'idb'
import { openDB } from 'idb'
import { fileError } from './fileErrors'
import type { Files } from './files'
import { isWithin, splitEntryPath, splitPath } from './paths'

/** Names a file or folder in its parent. A move rewrites this record and nothing below it. */
interface Entry {
  parent: string
  name: string
  id: string
  isFolder: boolean
  size: number
  modifiedAt: number
}

interface Schema extends DBSchema {
  entries: { key: [parent: string, name: string]; value: Entry }
  /** By the id of the entry, so that a listing never touches them. */
  contents: { key: string; value: Uint8Array }
}

type Mode = 'readonly' | 'readwrite'
type Transaction<M extends Mode> = IDBPTransaction<Schema, StoreNames<Schema>[], M>

const ROOT = 'root'

const childrenOf = (folder: string) => IDBKeyRange.bound([folder], [folder, []])

/** The id of the folder; undefined when it is missing or a file. */
async function findFolder(tx: Transaction<Mode>, parts: string[]): Promise<string | undefined> {
  let id = ROOT
  for (const part of parts) {
    const entry = await tx.objectStore('entries').get([id, part])
    if (!entry?.isFolder) return undefined
    id = entry.id
  }
  return id
}

async function find(tx: Transaction<Mode>, parts: string[]): Promise<Entry | undefined> {
  const parent = await findFolder(tx, parts.slice(0, -1))
  return parent === undefined ? undefined : tx.objectStore('entries').get([parent, parts.at(-1)!])
}

async function demand(tx: Transaction<Mode>, path: string): Promise<Entry> {
  const entry = await find(tx, splitEntryPath(path))
  if (!entry) throw fileError.missing(path)
  return entry
}

async function makeFolders(tx: Transaction<'readwrite'>, parts: string[]): Promise<string> {
  const entries = tx.objectStore('entries')
  let parent = ROOT
  for (const name of parts) {
    let entry = await entries.get([parent, name])
    if (!entry) {
      entry = newEntry(parent, name, { isFolder: true, size: 0 })
      await entries.put(entry)
    }
    if (!entry.isFolder) throw fileError.notFolder(parts.join('/'))
    parent = entry.id
  }
  return parent
}

const newEntry = (
  parent: string,
  name: string,
  { isFolder, size }: Pick<Entry, 'isFolder' | 'size'>,
): Entry => ({ parent, name, id: crypto.randomUUID(), isFolder, size, modifiedAt: Date.now() })

async function copyInto(
  tx: Transaction<'readwrite'>,
  source: Entry,
  parent: string,
  name: string,
): Promise<void> {
  const [entries, contents] = [tx.objectStore('entries'), tx.objectStore('contents')]
  const copy = newEntry(parent, name, source)
  await entries.put(copy)
  if (!source.isFolder) {
    await contents.put((await contents.get(source.id))!, copy.id)
    return
  }
  for (const child of await entries.getAll(childrenOf(source.id))) {
    await copyInto(tx, child, copy.id, child.name)
  }
}

async function removeEntry(tx: Transaction<'readwrite'>, entry: Entry): Promise<void> {
  const entries = tx.objectStore('entries')
  await entries.delete([entry.parent, entry.name])
  if (!entry.isFolder) return tx.objectStore('contents').delete(entry.id)
  const children = await entries.getAll(childrenOf(entry.id))
  await Promise.all(children.map(child => removeEntry(tx, child)))
}

/** A folder tree in IndexedDB. Each operation is one transaction, so it happens wholly or not. */
export function createBrowserFiles(databaseName = 'files'): Files {
  let opening: Promise<IDBPDatabase<Schema>> | undefined

  function open(): Promise<IDBPDatabase<Schema>> {
    opening ??= openDB<Schema>(databaseName, 1, {
      upgrade(database) {
        database.createObjectStore('entries', { keyPath: ['parent', 'name'] })
        database.createObjectStore('contents')
      },
      terminated() {
        opening = undefined
      },
    }).catch(error => {
      opening = undefined
      throw error
    })
    return opening
  }

  async function run<M extends Mode, T>(
    mode: M,
    stores: StoreNames<Schema>[],
    work: (tx: Transaction<M>) => Promise<T>,
  ): Promise<T> {
    const tx = (await open()).transaction(stores, mode)
    // Whatever ends the transaction also rejects the work; the failure is told once, from there.
    const done = tx.done.catch(error => error as Error)
    let result: T
    try {
      result = await work(tx as unknown as Transaction<M>)
    } catch (error) {
      try {
        tx.abort()
      } catch {
        // A failed request has ended the transaction already.
      }
      throw error
    }
    const failure = await done
    if (failure) throw failure
    return result
  }

  const read = <T>(work: (tx: Transaction<'readonly'>) => Promise<T>) =>
    run('readonly', ['entries'], work)
  const change = <T>(work: (tx: Transaction<'readwrite'>) => Promise<T>) =>
    run('readwrite', ['entries', 'contents'], work)

  const readBytes = (path: string): Promise<Uint8Array> =>
    run('readonly', ['entries', 'contents'], async tx => {
      const entry = await demand(tx, path)
      if (entry.isFolder) throw fileError.isFolder(path)
      return (await tx.objectStore('contents').get(entry.id))!
    })

  return {
    async exists(path) {
      const parts = splitPath(path)
      return parts.length === 0 || (await read(tx => find(tx, parts))) !== undefined
    },
    async readText(path) {
      return new TextDecoder('utf-8', { ignoreBOM: true }).decode(await readBytes(path))
    },
    readBytes,
    async write(path, content) {
      const parts = splitEntryPath(path)
      // A view would be stored with all of the buffer that it looks at.
      const bytes =
        typeof content === 'string' ? new TextEncoder().encode(content) : content.slice()
      await change(async tx => {
        const parent = await makeFolders(tx, parts.slice(0, -1))
        const name = parts.at(-1)!
        const existing = await tx.objectStore('entries').get([parent, name])
        if (existing?.isFolder) throw fileError.isFolder(path)
        const entry = newEntry(parent, name, { isFolder: false, size: bytes.length })
        entry.id = existing?.id ?? entry.id
        await tx.objectStore('entries').put(entry)
        await tx.objectStore('contents').put(bytes, entry.id)
      })
    },
    async makeFolder(path) {
      const parts = splitPath(path)
      await change(tx => makeFolders(tx, parts))
    },
    async list(path) {
      const parts = splitPath(path)
      const entries = await read(async tx => {
        const id = await findFolder(tx, parts)
        if (id) return tx.objectStore('entries').getAll(childrenOf(id))
        throw (await find(tx, parts)) ? fileError.notFolder(path) : fileError.missing(path)
      })
      return entries.map(({ name, size, modifiedAt, isFolder }) => ({
        name,
        path: [...parts, name].join('/'),
        size,
        modifiedAt,
        isFolder,
      }))
    },
    async move(from, to) {
      const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
      await change(async tx => {
        const entry = await demand(tx, from)
        if (await find(tx, target)) throw fileError.exists(to)
        if (isWithin(target, source)) throw fileError.intoItself(to)
        const parent = await makeFolders(tx, target.slice(0, -1))
        const entries = tx.objectStore('entries')
        await entries.delete([entry.parent, entry.name])
        await entries.put({ ...entry, parent, name: target.at(-1)! })
      })
    },
    async copy(from, to) {
      const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
      await change(async tx => {
        const entry = await demand(tx, from)
        const existing = await find(tx, target)
        if (existing?.id === entry.id && !entry.isFolder) return
        if (existing && (existing.isFolder || entry.isFolder)) throw fileError.exists(to)
        if (isWithin(target, source)) throw fileError.intoItself(to)
        if (existing) await removeEntry(tx, existing)
        await copyInto(tx, entry, await makeFolders(tx, target.slice(0, -1)), target.at(-1)!)
      })
    },
    async remove(path) {
      splitEntryPath(path)
      await change(async tx => removeEntry(tx, await demand(tx, path)))
    },
  }
}
