export type FakeRole = 'reader' | 'writer' | 'fileOrganizer' | 'organizer'

export interface FakeItem {
  id: string
  name: string
  folder: boolean
  /** The top of a drive has none. */
  parent?: string
  /** In a shared drive nobody owns anything; this is who made it. */
  owner: string
  text: string
  /** Counts its changes. */
  version: number
  made: number
  isBinned: boolean
  /** What others may do with it and with all that lies in it. */
  roles: Map<string, FakeRole>
  /** So many more listings go by without it. */
  hiddenFor: number
}

/** Of all clouds: no id ever comes back. */
let count = 0

/** The files and folders of all drives, and who may see them. Both providers show the same ones. */
export class FakeTree {
  readonly items = new Map<string, FakeItem>()
  /** The ids of what has changed, the latest at the end. */
  readonly changed: string[] = []
  /** How many listings a new item is missing from. */
  lag = 0

  add(item: Pick<FakeItem, 'name' | 'owner'> & Partial<FakeItem>): FakeItem {
    count++
    const added: FakeItem = {
      id: `item-${count}`,
      folder: false,
      text: '',
      version: 1,
      made: count,
      isBinned: false,
      roles: new Map(),
      hiddenFor: this.lag,
      ...item,
    }
    this.items.set(added.id, added)
    this.changed.push(added.id)
    return added
  }

  change(item: FakeItem, next: Partial<FakeItem>): FakeItem {
    Object.assign(item, next)
    item.version++
    this.changed.push(item.id)
    return item
  }

  /** From the item itself to the top of its drive. */
  way(item: FakeItem): FakeItem[] {
    const parent = item.parent && this.items.get(item.parent)
    return parent ? [item, ...this.way(parent)] : [item]
  }

  top = (item: FakeItem): FakeItem => this.way(item).at(-1)!
  isLive = (item: FakeItem): boolean => this.way(item).every(({ isBinned }) => !isBinned)

  /** Oldest first. */
  childrenOf(parent: string): FakeItem[] {
    return [...this.items.values()]
      .filter(item => item.parent === parent && !item.isBinned)
      .sort((one, other) => one.made - other.made)
  }

  /** What somebody may do with an item that he doesn't own. */
  roleOf(item: FakeItem, email: string): FakeRole | undefined {
    return this.way(item)
      .map(({ roles }) => roles.get(email))
      .find(Boolean)
  }

  /** By the names from the given folder on. */
  at(folder: FakeItem, path: string): FakeItem | undefined {
    return path
      .split('/')
      .reduce<FakeItem | undefined>(
        (found, name) => found && this.childrenOf(found.id).find(child => child.name === name),
        folder,
      )
  }

  /** The text of each file below a folder, by its path from there. */
  textsIn(folder: FakeItem, path = ''): Record<string, string> {
    return Object.assign(
      {},
      ...this.childrenOf(folder.id).map(child =>
        child.folder
          ? this.textsIn(child, `${path}${child.name}/`)
          : { [path + child.name]: child.text },
      ),
    )
  }
}
