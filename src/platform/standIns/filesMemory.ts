/*
 * A tree of folders and files hangs from `root`, and paths are split into names and followed down
 * from there. The writing methods share a few synchronous functions, which `apply` also uses to
 * make several changes as one. File nodes are replaced rather than altered, which lets `apply`
 * return to an earlier tree when a change fails. The finished object is passed through
 * `withAlone`.
 */
import { fileError } from '../fileErrors'
import type { FileChange, FileEntry, Files } from '../files'
import { withAlone } from '../filesAlone'
import { isWithin, splitEntryPath, splitPath } from '../paths'

/**
 * Children are kept under their bare names. A node doesn't know its own path, so moving a folder
 * leaves its content untouched.
 */
interface Folder {
  isFolder: true
  modifiedAt: number
  children: Map<string, Node>
}

interface File {
  isFolder: false
  modifiedAt: number
  /** Never changed in place, so a copy shares it. */
  bytes: Uint8Array
}

type Node = Folder | File

const newFolder = (): Folder => ({ isFolder: true, modifiedAt: Date.now(), children: new Map() })

/**
 * Folders are made anew all the way down, so later changes in one tree don't show in the other.
 * Unlike in a snapshot, everything gets the present time.
 */
const copyOf = (node: Node): Node =>
  node.isFolder
    ? {
        ...newFolder(),
        children: new Map([...node.children].map(([name, child]) => [name, copyOf(child)])),
      }
    : { ...node, modifiedAt: Date.now() }

/** The same tree, times included; a file is never changed in place. */
const snapshot = (folder: Folder): Folder => ({
  ...folder,
  children: new Map(
    [...folder.children].map(([name, child]) => [name, child.isFolder ? snapshot(child) : child]),
  ),
})

/** Files that live as long as the object, for tests. */
export function createMemoryFiles(): Files {
  // Not a constant, because `apply` puts the earlier tree back here.
  let root = newFolder()

  function find(path: string): Node | undefined {
    let node: Node | undefined = root
    // A path that leads through a file finds nothing, just like a missing one; it doesn't throw.
    for (const part of splitPath(path)) node = node?.isFolder ? node.children.get(part) : undefined
    return node
  }

  function demand(path: string): Node {
    const node = find(path)
    if (!node) throw fileError.missing(path)
    return node
  }

  function demandFile(path: string): File {
    const node = demand(path)
    if (node.isFolder) throw fileError.isFolder(path)
    return node
  }

  // Folders that exist are kept and missing ones made. A file in the way can only be met before
  // the first new folder, so a failure leaves no new folders behind. The error names the whole
  // path, not the part that is a file.
  function makeFolders(parts: string[]): Folder {
    let folder = root
    for (const part of parts) {
      let next = folder.children.get(part)
      if (!next) {
        next = newFolder()
        folder.children.set(part, next)
      }
      if (!next.isFolder) throw fileError.notFolder(parts.join('/'))
      folder = next
    }
    return folder
  }

  // Makes missing parents and replaces whatever has the same name, so callers check first what may
  // be replaced.
  function put(path: string, node: Node): void {
    const parts = splitEntryPath(path)
    makeFolders(parts.slice(0, -1)).children.set(parts.at(-1)!, node)
  }

  function detach(path: string): void {
    const parts = splitEntryPath(path)
    // The cast holds because callers have found the entry before, and only a folder can contain
    // one.
    const parent = demand(parts.slice(0, -1).join('/')) as Folder
    parent.children.delete(parts.at(-1)!)
  }

  function write(path: string, content: string | Uint8Array): void {
    splitEntryPath(path)
    if (find(path)?.isFolder) throw fileError.isFolder(path)
    // Both ways give a new array, so the caller may go on using its own.
    const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content.slice()
    // A new node, since snapshots share the old one: changing that would also change what `apply`
    // returns to.
    put(path, { isFolder: false, modifiedAt: Date.now(), bytes })
  }

  function move(from: string, to: string): void {
    const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
    const node = demand(from)
    if (find(to)) throw fileError.exists(to)
    // Otherwise the folder would hang inside itself and be lost from the root.
    if (isWithin(target, source)) throw fileError.intoItself(to)
    // Attached before it is detached: if a file stands in the way of the target's parents, this
    // throws and the source is still in its place.
    put(to, node)
    detach(from)
  }

  function remove(path: string): void {
    splitEntryPath(path)
    demand(path)
    detach(path)
  }

  function make(change: FileChange): void {
    if ('write' in change) write(change.write, change.content)
    else if ('move' in change) move(change.move, change.to)
    else remove(change.remove)
  }

  return withAlone({
    async exists(path) {
      return find(path) !== undefined
    },
    async readText(path) {
      return new TextDecoder('utf-8', { ignoreBOM: true }).decode(demandFile(path).bytes)
    },
    async readBytes(path, start = 0, length = Infinity) {
      // A range beyond the end gives fewer bytes or none, and no error.
      return demandFile(path).bytes.slice(start, start + length)
    },
    async write(path, content) {
      write(path, content)
    },
    async append(path, content) {
      // The file has to exist, unlike for `write`.
      const { bytes } = demandFile(path)
      const longer = new Uint8Array(bytes.length + content.length)
      longer.set(bytes)
      longer.set(content, bytes.length)
      write(path, longer)
    },
    async makeFolder(path) {
      makeFolders(splitPath(path))
    },
    async list(path) {
      const node = demand(path)
      if (!node.isFolder) throw fileError.notFolder(path)
      const folder = splitPath(path)
      // Names are sorted by their character codes, so "B" comes before "a".
      return [...node.children]
        .map(
          ([name, child]): FileEntry => ({
            name,
            path: [...folder, name].join('/'),
            size: child.isFolder ? 0 : child.bytes.length,
            modifiedAt: child.modifiedAt,
            isFolder: child.isFolder,
          }),
        )
        .sort((a, b) => (a.name < b.name ? -1 : 1))
    },
    async move(from, to) {
      move(from, to)
    },
    async copy(from, to) {
      const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
      const node = demand(from)
      const existing = find(to)
      // Just a file may replace a file; with a folder on either side the target must be free.
      if (existing && (node.isFolder || existing.isFolder)) throw fileError.exists(to)
      if (isWithin(target, source) && node.isFolder) throw fileError.intoItself(to)
      put(to, copyOf(node))
    },
    async remove(path) {
      remove(path)
    },
    async apply(changes) {
      // The snapshot has its own folders but shares the files, so it costs little even when files
      // are large.
      const before = snapshot(root)
      try {
        // The changes run in order without waiting in between, so no other call sees a half-made
        // state, and a later change can build on an earlier one.
        changes.forEach(make)
      } catch (error) {
        // Drops the changes made before the failing one too.
        root = before
        throw error
      }
    },
    async keepRoom() {
      return true
    },
  })
}
