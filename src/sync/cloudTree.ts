import { type CloudChanges, CloudError, type CloudItem, type CloudStore } from './drives/cloudStore'

/** After this time everything is listed anew: what is right must not hang on what a drive tells of changes. */
const RELIST_MS = 3_600_000
/** So long may a listing lack what was just made. */
const LISTING_LAG_MS = 120_000

const isDrivesOwnFault = (error: unknown): boolean =>
  error instanceof CloudError && ['gone', 'broken', 'refused'].includes(error.kind)

/** By folder, then by id, the oldest first. */
type Folders = Map<string, Map<string, CloudItem>>

const isSame = (left: CloudItem | undefined, right: CloudItem): boolean =>
  left?.name === right.name &&
  left.parent === right.parent &&
  // A folder's tag says nothing.
  (right.folder || left.tag === right.tag)

/**
 * What lies in the organisation's drive, as far as anybody asked. Each folder is listed once; then only
 * its changes are asked for.
 */
export class CloudTree {
  private readonly folders: Folders = new Map()
  private readonly parents = new Map<string, string>()
  /** What was made or changed lately, here or elsewhere: a listing may not have it yet. */
  private readonly made = new Map<string, { item: CloudItem; at: number }>()
  private token?: string
  private listedAt = 0

  /** `store`: replaced whenever the drive is opened anew. */
  constructor(public store: CloudStore) {}

  /** Brings all up to date. False when nothing that is known has changed. */
  async refresh(): Promise<boolean> {
    const isFresh = Math.abs(Date.now() - this.listedAt) < RELIST_MS
    if (this.token && isFresh) {
      const changes = await this.readChanges(this.token)
      if (changes) return this.follow(changes)
    }
    this.folders.clear()
    this.parents.clear()
    // Before anything is listed: what changes in between is told again the next time.
    this.token = (await this.readChanges())?.token
    this.listedAt = Date.now()
    return true
  }

  private async readChanges(token?: string): Promise<CloudChanges | undefined> {
    try {
      return await this.store.changes(token)
    } catch (error) {
      if (isDrivesOwnFault(error)) return undefined
      throw error
    }
  }

  private follow({ items, removed, token }: CloudChanges): boolean {
    this.token = token
    const areGone = removed.map(id => this.drop(id))
    const areNew = items.map(item => {
      this.remember(item)
      return this.put(item)
    })
    return [...areGone, ...areNew].includes(true)
  }

  /** False when that was known. */
  private put(item: CloudItem): boolean {
    const before = this.parents.get(item.id)
    const known = before === undefined ? undefined : this.folders.get(before)?.get(item.id)
    if (before !== undefined && before !== item.parent) this.folders.get(before)?.delete(item.id)
    const folder = item.parent === undefined ? undefined : this.folders.get(item.parent)
    if (!folder) {
      this.parents.delete(item.id)
      return known !== undefined
    }
    folder.set(item.id, item)
    this.parents.set(item.id, item.parent!)
    return !isSame(known, item)
  }

  private drop(id: string): boolean {
    const parent = this.parents.get(id)
    this.parents.delete(id)
    this.folders.delete(id)
    this.made.delete(id)
    return parent !== undefined && (this.folders.get(parent)?.delete(id) ?? false)
  }

  async list(parent: string, want: Parameters<CloudStore['list']>[1] = {}): Promise<CloudItem[]> {
    const known = this.folders.get(parent)
    const items = known ? [...known.values()] : await this.listAfresh(parent)
    return items.filter(
      ({ folder, name }) => (want.folder ?? folder) === folder && (want.name ?? name) === name,
    )
  }

  /** For a caller that is about to make or delete something. */
  async listAfresh(parent: string): Promise<CloudItem[]> {
    const listed = await this.store.list(parent)
    const ids = new Set(listed.map(({ id }) => id))
    const items = [...listed, ...(await this.findUnlisted(parent, ids))]
    for (const id of this.folders.get(parent)?.keys() ?? []) this.parents.delete(id)
    this.folders.set(parent, new Map(items.map(item => [item.id, item])))
    for (const { id } of items) this.parents.set(id, parent)
    return items
  }

  private remember(item: CloudItem): void {
    this.made.set(item.id, { item, at: Date.now() })
  }

  private async findUnlisted(parent: string, listed: ReadonlySet<string>): Promise<CloudItem[]> {
    const found: CloudItem[] = []
    for (const [id, { item, at }] of this.made) {
      if (Math.abs(Date.now() - at) > LISTING_LAG_MS) this.made.delete(id)
      else if (item.parent === parent && !listed.has(id)) {
        const isThere = !item.folder || (await this.find(id, parent))
        if (isThere) found.push(item)
        else this.made.delete(id)
      }
    }
    return found
  }

  /** Asks the drive for one item, whatever its listings say. Undefined when it is not in that folder. */
  async find(id: string, parent: string): Promise<CloudItem | undefined> {
    try {
      const item = await this.store.item(id)
      if (item.parent !== parent) return undefined
      this.put(item)
      return item
    } catch (error) {
      if (error instanceof CloudError && error.kind === 'gone') return undefined
      throw error
    }
  }

  read(id: string): Promise<string> {
    return this.store.read(id)
  }

  /** What was just made, or changed, by another way into the drive. */
  keep(item: CloudItem, parent: string): CloudItem {
    const kept = { ...item, parent }
    this.remember(kept)
    this.put(kept)
    return kept
  }

  async write(parent: string, name: string, text: string): Promise<CloudItem> {
    return this.keep(await this.store.write(parent, name, text), parent)
  }

  async makeFolder(parent: string, name: string): Promise<CloudItem> {
    const folder = await this.store.makeFolder(parent, name)
    // What others put into it is news: without this nobody would look there before all is listed anew.
    this.folders.set(folder.id, new Map())
    return this.keep(folder, parent)
  }

  async rename(item: CloudItem, name: string): Promise<CloudItem> {
    return this.keep(await this.store.rename(item.id, name), item.parent!)
  }

  async move(item: CloudItem, parent: string): Promise<CloudItem> {
    return this.keep(await this.store.move(item.id, parent), parent)
  }

  async remove(item: CloudItem): Promise<void> {
    await this.store.remove(item.id)
    this.drop(item.id)
  }
}
