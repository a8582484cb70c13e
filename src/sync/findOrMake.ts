// The folder of a project or a job in the cloud, made if there is none.
import { Name } from '../core/names'
import type { Envelope } from '../storage/envelopes'
import { findFreeEnding } from '../storage/fileNames'
import { Path } from '../storage/paths'
import {
  type CloudFolder,
  type CloudParent,
  describeFolder,
  findCloudFolder,
  listCloudFolders,
  readCloudSettings,
} from './cloudFolders'
import { CloudError } from './drives/cloudStore'
import type { Settings } from './joinSettings'
import { becomeOne, sendSettings } from './meetSettings'
import { JOB, type Level, type PhoneFolder } from './phoneFolders'
import { changePhone, MustWait, type SyncContext } from './syncContext'

/** So long may another phone take to put settings into a folder that it has made. */
const HALF_MADE_MS = 300_000

/** Made on this phone, and never on both sides. */
export const isNewHere = async (
  { records }: SyncContext,
  { identity, envelope }: PhoneFolder,
): Promise<boolean> =>
  envelope.Data.IsLocal !== false && !(identity in (await records.organisationNow()).arrived)

/**
 * The settings of a cloud folder that means the same as a new one of the phone: it has the name, this
 * phone does not know it otherwise, and jobs are of one type. `listOthers`: what the phone has there.
 */
export async function findSame(
  context: SyncContext,
  mine: PhoneFolder,
  folder: CloudFolder,
  listOthers: () => Promise<readonly PhoneFolder[]>,
): Promise<Envelope<Settings> | undefined> {
  const { identity, item } = folder
  if (!identity || item.name !== mine.name || !(await isNewHere(context, mine))) return undefined
  const { hidden } = await context.records.organisationNow()
  if (hidden.includes(identity)) return undefined
  if ((await listOthers()).some(other => other.identity === identity)) return undefined
  const theirs = await readCloudSettings(context, folder)
  return theirs?.Data.JobType === mine.envelope.Data.JobType ? theirs : undefined
}

const halfMade = new WeakMap<SyncContext, Map<string, number>>()

/** Somebody is at it, or broke off. */
async function settleHalfMade(
  context: SyncContext,
  level: Level,
  mine: PhoneFolder,
  folder: CloudFolder,
): Promise<void> {
  const { tree } = context
  const seen = halfMade.get(context) ?? new Map<string, number>()
  halfMade.set(context, seen)
  const { id } = folder.item
  const since = seen.get(id) ?? Date.now()
  seen.set(id, since)
  const inside = await tree.listAfresh(id)
  const isOver =
    Date.now() - since > HALF_MADE_MS && !inside.some(({ name }) => name === level.file)
  if (isOver && inside.length === 0) await tree.remove(folder.item)
  else if (isOver) await changePhone(context, await sendSettings(context, level, mine, folder))
  throw new MustWait(`"${folder.item.name}" is being made`)
}

/** Whether nobody has put anything into a new folder yet. */
async function isUnused({ tree }: SyncContext, level: Level, id: string): Promise<boolean> {
  const others = (await tree.listAfresh(id)).filter(({ name }) => name !== level.file)
  const [results, ...more] = others
  if (!results) return true
  const isEmpty = results.name === Path.TestResultsPath && more.length === 0
  return isEmpty && (await tree.listAfresh(results.id)).length === 0
}

/** Out of sight of all phones until it is whole. */
async function make(
  context: SyncContext,
  level: Level,
  parent: CloudParent,
  mine: PhoneFolder,
): Promise<CloudFolder> {
  const { tree } = context
  const own = mine.envelope.Data[level.identity]
  const hidden = await tree.makeFolder(parent.id, Name.DeletePrefix + own)
  if (level === JOB) await tree.makeFolder(hidden.id, Path.TestResultsPath)
  const folder = await describeFolder(context, level, hidden, parent)
  const finish = await sendSettings(context, level, mine, folder)
  const ending = await findFreeEnding(async ending => {
    const name = mine.name + ending
    const taken = (await tree.listAfresh(parent.id)).some(item => item.name === name)
    if (taken) return true
    try {
      await tree.rename(hidden, name)
      return false
    } catch (error) {
      if (error instanceof CloudError && error.kind === 'taken') return true
      throw error
    }
  })
  const made = { ...hidden, name: mine.name + ending }
  // The phone has yet to take a name with a number.
  if (ending) context.isSettled = false
  // Of two that were made at the same time the younger gives way.
  const [oldest] = (await tree.listAfresh(parent.id)).filter(({ name }) => name === made.name)
  if (oldest && oldest.id !== made.id && (await isUnused(context, level, made.id))) {
    await tree.remove(made)
    throw new MustWait(`"${made.name}" has been made elsewhere`)
  }
  await changePhone(context, finish)
  return describeFolder(context, level, made, parent)
}

/** Its answer may have been lost when it was made. It is new to nobody any more. */
async function noteArrival(context: SyncContext, folder: CloudFolder): Promise<CloudFolder> {
  const { records } = context
  const identity = folder.identity!
  if (!(identity in (await records.organisationNow()).arrived)) {
    const record = { folder: folder.item.id }
    await changePhone(context, storage => records.noteFolder(identity, record, storage))
  }
  return folder
}

interface MakeOptions {
  level: Level
  /** Its folder in the cloud. */
  parent: CloudParent
  /** What the phone has there. */
  listOthers: () => Promise<readonly PhoneFolder[]>
  /** Undefined is the answer where one would have to be made that must not be. */
  mayMake?: boolean
}

export async function findOrMake(
  context: SyncContext,
  mine: PhoneFolder,
  { level, parent, listOthers, mayMake = true }: MakeOptions,
): Promise<CloudFolder | undefined> {
  const known = await findCloudFolder(context, level, parent, mine.identity)
  if (known) return noteArrival(context, known)
  const folders = await listCloudFolders(context, level, parent, true)
  const found = folders.find(({ identity }) => identity === mine.identity)
  if (found) return noteArrival(context, found)
  for (const folder of folders) {
    const theirs = await findSame(context, mine, folder, listOthers)
    if (theirs) {
      await becomeOne(context, level, mine, folder, theirs)
      return folder
    }
  }
  if (!mayMake && (await isNewHere(context, mine))) return undefined
  const half = folders.find(({ item, settings }) => item.name === mine.name && !settings)
  if (half) await settleHalfMade(context, level, mine, half)
  return make(context, level, parent, mine)
}
