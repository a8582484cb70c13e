/** Its bytes are never changed in place. */
interface Entry {
  isFolder: boolean
  modifiedAt: number
  bytes: Uint8Array
  /** What a cut of the power leaves. */
  keptBytes: Uint8Array
}

/** All entries under their whole paths. */
type Names = Map<string, Entry>

interface NameChange {
  folders: string[]
  make(names: Names): void
}

const nothing = new Uint8Array()

export const folderOf = (path: string): string => path.slice(0, Math.max(path.lastIndexOf('/'), 0))

/** A phone's storage, which loses what was not synced when the power is cut. */
export function createFakeDisk(roots: string[]) {
  const newEntry = (isFolder: boolean): Entry => ({
    isFolder,
    modifiedAt: Date.now(),
    bytes: nothing,
    keptBytes: nothing,
  })
  let names: Names = new Map(['', ...roots].map(path => [path, newEntry(true)]))
  let keptNames: Names = new Map(names)
  let changes: NameChange[] = []

  function change(folders: string[], make: NameChange['make']): void {
    make(names)
    changes.push({ folders, make })
  }
  const within = (folder: string) => (path: string) => path.startsWith(`${folder}/`)
  const put = (path: string, entry: Entry) =>
    change([folderOf(path)], all => void all.set(path, entry))

  return {
    find: (path: string): Readonly<Entry> | undefined => names.get(path),
    list: (folder: string): string[] =>
      [...names.keys()].filter(path => path !== '' && folderOf(path) === folder),
    makeFolder: (path: string): void => put(path, newEntry(true)),
    write(path: string, bytes: Uint8Array): void {
      if (!names.has(path)) put(path, newEntry(false))
      Object.assign(names.get(path)!, { bytes: bytes.slice(), modifiedAt: Date.now() })
    },
    remove: (path: string): void => change([folderOf(path)], all => void all.delete(path)),
    move: (from: string, to: string): void =>
      change([folderOf(from), folderOf(to)], all => {
        for (const path of [from, ...[...all.keys()].filter(within(from))]) {
          all.set(to + path.slice(from.length), all.get(path)!)
          all.delete(path)
        }
      }),
    sync(path: string): void {
      const entry = names.get(path)!
      entry.keptBytes = entry.bytes
      // Phones keep the order in which names change.
      const last = changes.findLastIndex(({ folders }) => folders.includes(path))
      for (const { make } of changes.splice(0, last + 1)) make(keptNames)
    },
    /** Names may have reached the disk by themselves, contents later. */
    cutPower({ areNamesKept }: { areNamesKept: boolean }): void {
      if (areNamesKept) keptNames = names
      names = new Map(keptNames)
      keptNames = new Map(keptNames)
      changes = []
      for (const entry of names.values()) entry.bytes = entry.keptBytes
    },
  }
}
