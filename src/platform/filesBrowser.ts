import type { DBSchema, IDBPTransaction, StoreNames } from 'idb'
import { createConnection } from './connection'
import { fileError } from './fileErrors'
import type { Files } from './files'
import { isWithin, splitEntryPath, splitPath } from './paths'

/** A file or folder in its parent folder. A folder's move rewrites this record and nothing below. */
interface Entry {
  parent: string
  name: string
  /** What the entries in it have for a parent; only a folder has one. */
  folderId?: string
  size: number
  modifiedAt: number
}

type Key = [parent: string, name: string]

interface Schema extends DBSchema {
  entries: { key: Key; value: Entry }
  /** Apart from the entries, so that a listing never touches them. */
  contents: { key: Key; value: Uint8Array }
}

type Store = StoreNames<Schema>

const ROOT = 'root'

const childrenOf = (folderId: string) => IDBKeyRange.bound([folderId], [folderId, []])

/** The folder tree as one transaction sees and changes it. */
class Tree {
  constructor(
    private readonly tx: IDBPTransaction<Schema, Store[], 'readwrite'>,
    /** Ids of folders by path. Looking them up would be most of the work. */
    private readonly known: Map<string, string>,
  ) {}

  get entries() {
    return this.tx.objectStore('entries')
  }

  get contents() {
    return this.tx.objectStore('contents')
  }

  /** Undefined when the folder is missing or a file. */
  async findFolder(parts: string[]): Promise<string | undefined> {
    const path = parts.join('/')
    const known = this.known.get(path)
    if (known) return known
    let id = ROOT
    for (const part of parts) {
      const entry = await this.entries.get([id, part])
      if (!entry?.folderId) return undefined
      id = entry.folderId
    }
    this.known.set(path, id)
    return id
  }

  async find(parts: string[]): Promise<Entry | undefined> {
    const parent = await this.findFolder(parts.slice(0, -1))
    return parent === undefined ? undefined : this.entries.get([parent, parts.at(-1)!])
  }

  async demand(path: string): Promise<Entry> {
    const entry = await this.find(splitEntryPath(path))
    if (!entry) throw fileError.missing(path)
    return entry
  }

  async makeFolders(parts: string[]): Promise<string> {
    const found = await this.findFolder(parts)
    if (found) return found
    const parent = await this.makeFolders(parts.slice(0, -1))
    const name = parts.at(-1)!
    if (await this.entries.get([parent, name])) throw fileError.notFolder(parts.join('/'))
    return this.addFolder(parent, name)
  }

  async write(key: Key, content: Uint8Array): Promise<void> {
    const [parent, name] = key
    await this.entries.put({ parent, name, size: content.length, modifiedAt: Date.now() })
    await this.contents.put(content, key)
  }

  async copy(entry: Entry, [parent, name]: Key): Promise<void> {
    if (!entry.folderId) {
      const content = await this.contents.get([entry.parent, entry.name])
      return this.write([parent, name], content!)
    }
    const children = await this.entries.getAll(childrenOf(entry.folderId))
    const id = await this.addFolder(parent, name)
    await Promise.all(children.map(child => this.copy(child, [id, child.name])))
  }

  async remove({ parent, name, folderId }: Entry): Promise<void> {
    await this.entries.delete([parent, name])
    if (folderId) await this.removeAllIn(folderId)
    else await this.contents.delete([parent, name])
  }

  private async addFolder(parent: string, name: string): Promise<string> {
    const folderId = crypto.randomUUID()
    await this.entries.put({ parent, name, folderId, size: 0, modifiedAt: Date.now() })
    return folderId
  }

  private async removeAllIn(folderId: string): Promise<void> {
    const children = childrenOf(folderId)
    const entries = await this.entries.getAll(children)
    await this.entries.delete(children)
    await this.contents.delete(children)
    for (const { folderId: inner } of entries) if (inner) await this.removeAllIn(inner)
  }
}

/** A folder tree in IndexedDB. Each operation is one transaction, so it happens wholly or not. */
export function createBrowserFiles(databaseName = 'files'): Files {
  let knownFolders = new Map<string, string>()
  const open = createConnection<Schema>(databaseName, database => {
    database.createObjectStore('entries', { keyPath: ['parent', 'name'] })
    database.createObjectStore('contents')
    // The user may have deleted the old ones while the app runs.
    knownFolders = new Map()
  })

  async function run<T>(
    mode: 'readonly' | 'readwrite',
    stores: Store[],
    work: (tree: Tree) => Promise<T>,
  ): Promise<T> {
    // Done means that it is on the disk, not only on its way there.
    const tx = (await open()).transaction(stores, mode, { durability: 'strict' })
    // Whatever ends the transaction also rejects the work; the failure is told once, from there.
    const done = tx.done.catch(error => error as Error)
    let result: T
    try {
      result = await work(new Tree(tx as ConstructorParameters<typeof Tree>[0], knownFolders))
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

  const look = <T>(work: (tree: Tree) => Promise<T>) => run('readonly', ['entries'], work)
  const change = <T>(work: (tree: Tree) => Promise<T>) =>
    run('readwrite', ['entries', 'contents'], work)
  /** For what takes folders away: operations that begin later look them up anew. */
  const uproot = <T>(work: (tree: Tree) => Promise<T>) =>
    change(tree => {
      knownFolders = new Map()
      return work(tree)
    })

  const readBytes = (path: string): Promise<Uint8Array> =>
    run('readonly', ['entries', 'contents'], async tree => {
      const parts = splitEntryPath(path)
      const parent = await tree.findFolder(parts.slice(0, -1))
      const content = parent && (await tree.contents.get([parent, parts.at(-1)!]))
      if (content) return content
      throw (await tree.find(parts)) ? fileError.isFolder(path) : fileError.missing(path)
    })

  return {
    async exists(path) {
      const parts = splitPath(path)
      return parts.length === 0 || (await look(tree => tree.find(parts))) !== undefined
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
      await change(async tree => {
        const key: Key = [await tree.makeFolders(parts.slice(0, -1)), parts.at(-1)!]
        if ((await tree.entries.get(key))?.folderId) throw fileError.isFolder(path)
        await tree.write(key, bytes)
      })
    },
    async makeFolder(path) {
      const parts = splitPath(path)
      await change(tree => tree.makeFolders(parts))
    },
    async list(path) {
      const parts = splitPath(path)
      const entries = await look(async tree => {
        const id = await tree.findFolder(parts)
        if (id) return tree.entries.getAll(childrenOf(id))
        throw (await tree.find(parts)) ? fileError.notFolder(path) : fileError.missing(path)
      })
      return entries.map(({ name, size, modifiedAt, folderId }) => ({
        name,
        path: [...parts, name].join('/'),
        size,
        modifiedAt,
        isFolder: folderId !== undefined,
      }))
    },
    async move(from, to) {
      const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
      await uproot(async tree => {
        const entry = await tree.demand(from)
        if (await tree.find(target)) throw fileError.exists(to)
        if (isWithin(target, source)) throw fileError.intoItself(to)
        const parent = await tree.makeFolders(target.slice(0, -1))
        const moved = { ...entry, parent, name: target.at(-1)! }
        if (!entry.folderId) {
          const content = await tree.contents.get([entry.parent, entry.name])
          await tree.contents.put(content!, [moved.parent, moved.name])
          await tree.contents.delete([entry.parent, entry.name])
        }
        await tree.entries.delete([entry.parent, entry.name])
        await tree.entries.put(moved)
      })
    },
    async copy(from, to) {
      const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
      await change(async tree => {
        const entry = await tree.demand(from)
        const existing = await tree.find(target)
        if (existing && (existing.folderId || entry.folderId)) throw fileError.exists(to)
        if (isWithin(target, source) && entry.folderId) throw fileError.intoItself(to)
        await tree.copy(entry, [await tree.makeFolders(target.slice(0, -1)), target.at(-1)!])
      })
    },
    async remove(path) {
      await uproot(async tree => tree.remove(await tree.demand(path)))
    },
    async apply(changes) {
      for (const change of changes) {
        if ('write' in change) await this.write(change.write, change.content)
        else if ('move' in change) await this.move(change.move, change.to)
        else await this.remove(change.remove)
      }
    },
  }
}
