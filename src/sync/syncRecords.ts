// What this phone and an organisation's folder had in common when they last met. Whatever differs since
// was changed on one of the two sides, and these records tell on which.

import { checksumOf } from '../storage/envelopes'
import { MarvexFileManager } from '../storage/fileManager'
import { Extension, Path } from '../storage/paths'
import type { StorageManager } from '../storage/storageManager'
import type { Marks } from './joinSettings'

export interface FolderRecord {
  /** Its id in the cloud. */
  folder: string
  /** The settings as both have them: their text in the cloud, and its fields. */
  tag?: string
  marks?: Marks
}

/** The tags of results that both have, by the names of their files. Empty: thrown away here. */
export type ResultRecords = Record<string, string>

interface Organisation {
  /** Identities of all projects and jobs that have ever been on both sides, with their folders there. */
  arrived: Record<string, string>
  /** Of those that were thrown away or archived here. */
  hidden: string[]
  /** Two that turned out to be the same one: the identity that is given up, and that which counts. */
  joined: Record<string, string>
  /** Rows of the list of users, by e-mail address. */
  users: Marks
}

const nobody: Organisation = { arrived: {}, hidden: [], joined: {}, users: {} }

/** Files of the step that is being made; the others see them once it is. */
type Drafts = Map<string, unknown>

export class SyncRecords {
  private readonly known = new Map<string, unknown>()
  private readonly steps = new WeakMap<StorageManager, Drafts>()

  /** `organisation`: names its folder, among those with which the phone has had to do. */
  constructor(private readonly organisation: string) {}

  private async read<T>(name: string, empty: T, storage?: StorageManager): Promise<T> {
    const drafts = storage && this.steps.get(storage)
    if (drafts?.has(name)) return drafts.get(name) as T
    if (!this.known.has(name)) this.known.set(name, await this.load(name, empty))
    return this.known.get(name) as T
  }

  private pathOf(name: string): string {
    return `${Path.SyncRecords}/${this.organisation}/${name}${Extension.JSON}`
  }

  private async load<T>(name: string, empty: T): Promise<T> {
    if (!(await MarvexFileManager.folderExists(this.pathOf(name)))) return empty
    const text = await MarvexFileManager.readFile(this.pathOf(name))
    try {
      return JSON.parse(text)
    } catch {
      // Then both sides are compared anew.
      return empty
    }
  }

  private async write(name: string, value: unknown, storage: StorageManager): Promise<void> {
    const drafts = this.steps.get(storage) ?? new Map<string, unknown>()
    this.steps.set(storage, drafts)
    drafts.set(name, value)
    await storage.changer.writeFile(this.pathOf(name), value)
    storage.changer.afterwards(() => this.known.set(name, value))
  }

  // Folders of projects and jobs

  folderOf(identity: string): Promise<FolderRecord | null> {
    return this.read<FolderRecord | null>(`folders/${checksumOf(identity)}`, null)
  }

  /** It is live on both sides. */
  async noteFolder(identity: string, record: FolderRecord, storage: StorageManager): Promise<void> {
    await this.write(`folders/${checksumOf(identity)}`, record, storage)
    await this.changeOrganisation(storage, known => {
      const { arrived, hidden } = known
      if (arrived[identity] === record.folder && !hidden.includes(identity)) return undefined
      return {
        ...known,
        arrived: { ...arrived, [identity]: record.folder },
        hidden: hidden.filter(other => other !== identity),
      }
    })
  }

  // Results

  resultsOf(job: string): Promise<ResultRecords> {
    return this.read<ResultRecords>(`results/${checksumOf(job)}`, {})
  }

  /** `changes`: undefined forgets a result. */
  async noteResults(
    job: string,
    changes: Record<string, string | undefined>,
    storage: StorageManager,
  ): Promise<void> {
    const name = `results/${checksumOf(job)}`
    const records = { ...(await this.read<ResultRecords>(name, {}, storage)) }
    for (const [file, tag] of Object.entries(changes)) {
      if (tag === undefined) delete records[file]
      else records[file] = tag
    }
    await this.write(name, records, storage)
  }

  // All of the organisation

  organisationNow(): Promise<Organisation> {
    return this.read('organisation', nobody)
  }

  private folders: { of?: Organisation; identities: Map<string, string> } = {
    identities: new Map(),
  }

  /** What a folder in the cloud was when it was last seen. */
  async identityOf(folder: string): Promise<string | undefined> {
    const known = await this.organisationNow()
    if (this.folders.of !== known) {
      const entries = Object.entries(known.arrived).map(([identity, id]) => [id, identity] as const)
      this.folders = { of: known, identities: new Map(entries) }
    }
    return this.folders.identities.get(folder)
  }

  private async changeOrganisation(
    storage: StorageManager,
    change: (organisation: Organisation) => Organisation | undefined,
  ): Promise<void> {
    const changed = change(await this.read('organisation', nobody, storage))
    if (changed) await this.write('organisation', changed, storage)
  }

  /** What was thrown away here stays away, also when a colleague brings it back on his phone. */
  hide(identities: readonly string[], storage: StorageManager): Promise<void> {
    return this.changeOrganisation(storage, known => ({
      ...known,
      hidden: [...new Set([...known.hidden, ...identities])],
    }))
  }

  noteJoined(from: string, to: string, storage: StorageManager): Promise<void> {
    return this.changeOrganisation(storage, known => ({
      ...known,
      joined: { ...known.joined, [from]: to },
    }))
  }

  noteUsers(users: Marks, storage: StorageManager): Promise<void> {
    return this.changeOrganisation(storage, known => ({ ...known, users }))
  }

  /** The identity that counts. */
  async follow(identity: string): Promise<string> {
    const { arrived, joined } = await this.organisationNow()
    const seen = new Set<string>()
    let found = identity
    // What has come to the cloud after all stands for itself.
    while (!seen.has(found) && !(found in arrived)) {
      seen.add(found)
      // A job goes with its project.
      const [project = '', job] = found.split('/')
      const followed = joined[project] ?? project
      found = joined[found] ?? (job ? `${followed}/${job}` : followed)
    }
    return found
  }
}
