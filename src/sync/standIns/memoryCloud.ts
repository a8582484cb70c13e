/*
 * Keeps the files and folders of a drive in memory and answers requests as Google Drive does or,
 * with `hasUniqueNames`, as OneDrive does. `connect` gives each phone a store over the same nodes.
 * A request goes through that phone's wire, and only then does `ask` raise the shared counter,
 * which is also the clock for late listings. Adding or changing a node appends its id to the log,
 * and `changes` answers from a position in that log. Deleting only marks a node, so ids in the log
 * can still be looked up. `read`, `catchUp` and `listTeams` bypass the wire and count no request.
 */
import { checksumOf } from '../../storage/envelopes'
import {
  type CloudChanges,
  CloudError,
  type CloudItem,
  type CloudStore,
} from '../drives/cloudStore'

interface Node {
  id: string
  name: string
  folder: boolean
  parent?: string
  owner: string
  /**
   * Goes up with each `change`, a rename or move included, and so gives a new tag where names are
   * unique.
   */
  version: number
  text: string
  /**
   * Set on the deleted node alone. What lies below it keeps false here and counts as gone through
   * `isGone`.
   */
  isBinned: boolean
  /** From when on listings have it. */
  listedFrom: number
}

/** Carries a request to the drive and its answer back, or fails with it. */
export type Wire = <T>(request: () => T) => Promise<T>

/**
 * Async, so that what the request throws comes back as a rejection, as from a real wire.
 */
const atOnce: Wire = async request => request()

export interface StoredItem {
  id: string
  name: string
  text: string
  /** Of a folder. */
  inside?: StoredItem[]
}

interface Options {
  /**
   * As OneDrive: no two items of a folder share a name, not even in other letter case, and all belong to one.
   * On Google Drive each belongs to the account that made it, which alone can delete and move it.
   */
  hasUniqueNames?: boolean
  /** How many requests a new item may be missing from listings. */
  lag?: () => number
}

/** A drive in memory for tests of the sync. What passes between it and a phone is up to the wire. */
export class MemoryCloud {
  readonly root = 'root'
  readonly owner = 'owner@org'
  /** In whose name all phones write. */
  readonly team = 'team@org'
  /**
   * Nodes are never taken out: the default id is made from the size of the map and would otherwise
   * be given twice.
   */
  private readonly nodes = new Map<string, Node>()
  /**
   * Ids in the order of their changes, repeats included. A change token is a length of this list,
   * so entries may only be appended.
   */
  private readonly log: string[] = []
  requests = 0
  /** Hears of each request. */
  follow: (request: string) => void = () => {}

  constructor(private readonly options: Options = {}) {
    this.add('', '', true, this.owner, this.root)
  }

  private add(
    parent: string,
    name: string,
    folder: boolean,
    owner: string,
    id = `item${this.nodes.size}`,
  ): Node {
    // With a lag of 2, an item made in request 5 gets 7 here: requests 5 and 6 do not list it,
    // request 7 does. Without a lag it is listed at once.
    const listedFrom = this.requests + (this.options.lag?.() ?? 0)
    const changing = { version: 1, text: '', isBinned: false }
    const node = { id, name, folder, parent, owner, listedFrom, ...changing }
    this.nodes.set(id, node)
    this.log.push(id)
    return node
  }

  /**
   * Climbs to the root, so one binned folder makes everything below it gone. The root ends the
   * climb.
   */
  private isGone(node: Node | undefined): boolean {
    if (!node || node.isBinned) return true
    return node.id !== this.root && this.isGone(this.nodes.get(node.parent!))
  }

  private demand(id: string): Node {
    const node = this.nodes.get(id)
    if (!node || this.isGone(node)) throw new CloudError('gone', `${id} is not there`)
    return node
  }

  /**
   * Looks at the direct children only and does not ask whether the parent itself is gone; callers
   * check that where it matters.
   */
  private inside(parent: string): Node[] {
    return [...this.nodes.values()].filter(node => node.parent === parent && !node.isBinned)
  }

  private find(parent: string, name: string, folder?: boolean, isListed = true): Node | undefined {
    const { hasUniqueNames } = this.options
    const key = (text: string) => (hasUniqueNames ? text.toLowerCase() : text)
    return this.inside(parent).find(
      node =>
        key(node.name) === key(name) &&
        (folder === undefined || node.folder === folder) &&
        (!isListed || node.listedFrom <= this.requests),
    )
  }

  private refuseTaken(parent: string, name: string, id?: string): void {
    // Searches unlisted items too, since a name is taken before listings show it. The item's own
    // id is let through, so that "jobs" can become "Jobs".
    const taken = this.options.hasUniqueNames && this.find(parent, name, undefined, false)
    if (taken && taken.id !== id) throw new CloudError('taken', `${name} is taken`)
  }

  private refuseOthers(id: string, account: string): void {
    // Ownership counts only where names need not be unique. Renaming and writing do not ask for
    // it.
    if (this.options.hasUniqueNames || this.demand(id).owner === account) return
    throw new CloudError('refused', `${id} belongs to somebody else`)
  }

  /**
   * An arrow function, because it is handed to `map` and taken out of `this` in `connect`. The tag
   * of a file on Google follows its text alone, so a rename or move leaves it the same.
   */
  private readonly itemOf = ({
    id,
    name,
    folder,
    parent,
    owner,
    text,
    version,
  }: Node): CloudItem =>
    this.options.hasUniqueNames
      ? { id, name, folder, parent, tag: `${id}.${version}` }
      : { id, name, folder, parent, tag: folder ? '' : checksumOf(text), owner }

  private change(id: string, change: Partial<Node>): CloudItem {
    // `demand` throws before anything is assigned, so a refused change leaves neither a new
    // version nor a log entry.
    const node = Object.assign(this.demand(id), change)
    node.version++
    this.log.push(id)
    return this.itemOf(node)
  }

  private changes(token?: string): CloudChanges {
    // Without a token nothing is reported and only the present position is answered. With token
    // "3" and five log entries, those at 3 and 4 count.
    const since = token === undefined ? this.log.length : Number(token)
    // An item that changed several times is reported once, in its present state. Of a deleted
    // folder only its own id was logged, so what lay in it is not listed as removed on that
    // account.
    const nodes = [...new Set(this.log.slice(since))].map(id => this.nodes.get(id)!)
    return {
      items: nodes.filter(node => !this.isGone(node)).map(this.itemOf),
      removed: nodes.filter(node => this.isGone(node)).map(({ id }) => id),
      token: String(this.log.length),
    }
  }

  /** What is there, whatever listings say. */
  read(parent = this.root): StoredItem[] {
    return this.inside(parent).map(({ id, name, folder, text }) => ({
      id,
      name,
      text,
      inside: folder ? this.read(id) : undefined,
    }))
  }

  /** Listings have all that is there. */
  catchUp(): void {
    for (const node of this.nodes.values()) node.listedFrom = 0
  }

  /** Names of what its owner's phone has not taken over. */
  listTeams(): string[] {
    const nodes = [...this.nodes.values()].filter(node => !this.isGone(node))
    return nodes.filter(({ owner }) => owner === this.team).map(({ name }) => name)
  }

  /** The drive as one phone has it. */
  connect(wire: Wire = atOnce, account = this.team): CloudStore {
    const { itemOf } = this
    const ask = <T>(what: string, request: () => T): Promise<T> =>
      wire(() => {
        // Counted inside the wire: a request that the wire drops on the way out does not move the
        // clock, while one whose answer gets lost does.
        this.requests++
        this.follow(what)
        return request()
      })
    const list: CloudStore['list'] = (parent, { name, folder } = {}) =>
      ask(`list ${parent}`, () => {
        // Google lists nothing in a folder that is gone.
        if (this.options.hasUniqueNames) this.demand(parent)
        if (this.isGone(this.nodes.get(parent))) return []
        return this.inside(parent)
          .filter(node => node.listedFrom <= this.requests)
          .filter(node => name === undefined || node.name === name)
          .filter(node => folder === undefined || node.folder === folder)
          .map(itemOf)
      })
    return {
      list,
      item: id => ask(`item ${id}`, () => itemOf(this.demand(id))),
      read: id => ask(`read ${id}`, () => this.demand(id).text),
      write: async (parent, name, text) => {
        const put = (old?: { id: string }) => {
          if (old) return this.change(old.id, { text })
          // Without this check a new file could land in a folder that is already gone.
          this.demand(parent)
          const node = this.add(parent, name, false, account)
          node.text = text
          return itemOf(node)
        }
        if (!this.options.hasUniqueNames) {
          // Two requests, as the drive itself does not keep names unique. Another phone may write
          // in between, or a late listing may hide the file, and then two files of one name arise.
          const [old] = await list(parent, { name, folder: false })
          return ask(`write ${name}`, () => put(old))
        }
        // Search and write are one request here, so no other phone can come between them, and
        // unlisted files are found too.
        return ask(`write ${name}`, () => put(this.find(parent, name, false, false)))
      },
      makeFolder: async (parent, name) => {
        if (!this.options.hasUniqueNames) {
          const [old] = await list(parent, { name, folder: true })
          return (
            old ??
            ask(`make ${name}`, () => itemOf(this.add(this.demand(parent).id, name, true, account)))
          )
        }
        return ask(`make ${name}`, () => {
          const old = this.find(this.demand(parent).id, name, undefined, false)
          // A folder of exactly this name is answered as it is. A file, or a folder "Jobs" when
          // "jobs" is asked for, holds the name and makes the request fail.
          if (old && (!old.folder || old.name !== name)) {
            throw new CloudError('taken', `${name} is taken`)
          }
          return itemOf(old ?? this.add(parent, name, true, account))
        })
      },
      rename: (id, name) =>
        ask(`rename ${id} ${name}`, () => {
          this.refuseTaken(this.demand(id).parent!, name, id)
          return this.change(id, { name })
        }),
      move: (id, parent) =>
        ask(`move ${id} ${parent}`, () => {
          this.refuseTaken(this.demand(parent).id, this.demand(id).name, id)
          this.refuseOthers(id, account)
          return this.change(id, { parent })
        }),
      copy: (id, parent, name) =>
        ask(`copy ${id} ${parent}`, () => {
          const { text, name: oldName } = this.demand(id)
          // The copy belongs to the account that makes it, whoever owns the first one, and starts
          // at version 1.
          const node = this.add(this.demand(parent).id, name ?? oldName, false, account)
          node.text = text
          return itemOf(node)
        }),
      remove: id =>
        ask(`remove ${id}`, () => {
          const node = this.nodes.get(id)
          // Deleting what is unknown or already gone succeeds without an error.
          if (!this.isGone(node)) {
            this.refuseOthers(id, account)
            // An empty change, made only for the log entry. It has to come before the mark below,
            // because `change` refuses a node that is gone.
            this.change(id, {})
          }
          if (node) node.isBinned = true
        }),
      changes: token => ask('changes', () => this.changes(token)),
    }
  }
}
