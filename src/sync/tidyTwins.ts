// Two phones may do the same thing at the same time. Here folders that have come out double are put right.
import { logError, toJson } from '../core/log'
import { findFreeEnding } from '../storage/fileNames'
import { Path } from '../storage/paths'
import {
  type CloudFolder,
  type CloudParent,
  describeFolder,
  findProjects,
  findResultFolders,
  jobsOf,
  listCloudFolders,
} from './cloudFolders'
import { CloudError, type CloudItem } from './drives/cloudStore'
import { findOwner } from './ownership/findOwner'
import { JOB, type Level, PROJECT } from './phoneFolders'
import type { SyncContext } from './syncContext'

async function findFreeName({ tree }: SyncContext, parent: string, name: string): Promise<string> {
  const taken = (await tree.listAfresh(parent)).map(item => item.name)
  return name + (await findFreeEnding(async ending => taken.includes(name + ending)))
}

/**
 * Those of the drive's owner come first, then the oldest. His phone makes them in place of others, which
 * have to go.
 */
async function putOwnersFirst<T>(
  context: SyncContext,
  items: readonly T[],
  itemOf: (item: T) => CloudItem,
): Promise<T[]> {
  const owner = items.length > 1 ? await findOwner(context) : undefined
  const isOwners = (item: T) => owner !== undefined && itemOf(item).owner === owner
  return [...items.filter(isOwners), ...items.filter(item => !isOwners(item))]
}

interface Merger {
  /** Of the project. */
  identity: string
  from: CloudItem
  to: CloudItem
  /** The other was made from it, and phones still change it: its files are the newer ones. */
  isSource: boolean
}

/** They tell all phones to the last what a folder was, and go with it. */
const isSettings = ({ folder, name }: CloudItem): boolean =>
  !folder && [PROJECT.file, JOB.file].includes(name)

/** Only settings tell that two jobs are the same, and a listing may lack them. */
async function areOne(
  context: SyncContext,
  { identity, to }: Merger,
  item: CloudItem,
  other: CloudItem,
): Promise<boolean> {
  if (item.name === Path.TestResultsPath) return true
  const parent = { id: to.id, identity }
  const [left, right] = await Promise.all(
    [item, other].map(folder => describeFolder(context, JOB, folder, parent)),
  )
  return left!.identity !== undefined && left!.identity === right!.identity
}

/**
 * What both have under one name is the same, apart from jobs. The folder goes only when a last look finds
 * nothing else there.
 */
export async function moveInto(context: SyncContext, merger: Merger): Promise<void> {
  const { from, to, isSource } = merger
  const { tree } = context
  const there = await tree.listAfresh(to.id)
  for (const item of await tree.listAfresh(from.id)) {
    const other = there.find(({ folder, name }) => folder === item.folder && name === item.name)
    if (!other) {
      if (!isSettings(item)) await tree.move(item, to.id)
    } else if (!item.folder) {
      if (isSource && item.tag !== other.tag) {
        await tree.write(to.id, item.name, await tree.read(item.id))
      }
    } else if (await areOne(context, merger, item, other)) {
      await moveInto(context, { ...merger, from: item, to: other })
    } else {
      const name = await findFreeName(context, to.id, item.name)
      await tree.move(await tree.rename(item, name), to.id)
    }
  }
  const isThere = (item: CloudItem) => !item.folder && (names.has(item.name) || isSettings(item))
  const names = new Set((await tree.listAfresh(to.id)).map(({ name }) => name))
  if ((await tree.listAfresh(from.id)).every(isThere)) await tree.remove(from)
}

const hasTwins = (folders: readonly CloudFolder[]): boolean => {
  const whole = folders.filter(({ identity }) => identity)
  const isDouble = (of: (folder: CloudFolder) => string | undefined) =>
    new Set(whole.map(of)).size < whole.length
  return isDouble(({ identity }) => identity) || isDouble(({ item }) => item.name)
}

async function tidy(context: SyncContext, level: Level, parent: CloudParent): Promise<void> {
  if (!hasTwins(await listCloudFolders(context, level, parent))) return
  // Only a fresh listing tells which is the older one.
  const folders = await listCloudFolders(context, level, parent, true)
  const whole = folders.filter(({ identity }) => identity)
  const kept: CloudFolder[] = []
  for (const folder of await putOwnersFirst(context, whole, ({ item }) => item)) {
    const other = kept.find(({ identity }) => identity === folder.identity)
    if (other) {
      const isSource = whole.indexOf(folder) < whole.indexOf(other)
      const { name } = folder.item
      if (isSource && other.item.name !== name) await context.tree.rename(other.item, name)
      const identity = folder.identity!
      await moveInto(context, { identity, from: folder.item, to: other.item, isSource })
      continue
    }
    kept.push(folder)
    const hasName = kept.some(({ item }) => item !== folder.item && item.name === folder.item.name)
    if (!hasName) continue
    const name = await findFreeName(context, parent.id, folder.item.name)
    await context.tree.rename(folder.item, name)
  }
}

/** Results that two phones have sent at the same time. */
async function tidyResults(context: SyncContext, job: CloudFolder): Promise<void> {
  const { tree } = context
  const folders = await findResultFolders(context, job)
  const [first, ...others] = await putOwnersFirst(context, folders, item => item)
  if (!first) return
  for (const other of others) {
    // The owner's phone sees to those that he takes over.
    if (other.owner !== first.owner && !context.owner) continue
    const isSource = folders.indexOf(other) < folders.indexOf(first)
    await moveInto(context, { identity: job.identity ?? '', from: other, to: first, isSource })
  }
  const keyOf = ({ name, owner }: CloudItem) => `${owner} ${name}`
  const keys = (await tree.list(first.id)).map(keyOf)
  if (new Set(keys).size === keys.length) return
  const seen = new Set<string>()
  for (const item of await tree.listAfresh(first.id)) {
    if (seen.has(keyOf(item))) await tree.remove(item)
    seen.add(keyOf(item))
  }
}

/** A drive may not let this account do it. Others can. */
async function unlessRefused(work: () => Promise<void>): Promise<void> {
  try {
    await work()
  } catch (error) {
    const isHarmless =
      error instanceof CloudError && ['refused', 'gone', 'taken'].includes(error.kind)
    if (!isHarmless) throw error
    logError(`Double folders stay:: ${toJson(error)}`)
  }
}

/** Folders of one identity become one; of two that share a name the younger gets a number. */
export async function tidyTwins(context: SyncContext): Promise<void> {
  const parent = await findProjects(context)
  await unlessRefused(() => tidy(context, PROJECT, parent))
  for (const project of await listCloudFolders(context, PROJECT, parent)) {
    await unlessRefused(() => tidy(context, JOB, jobsOf(project)))
    for (const job of await listCloudFolders(context, JOB, jobsOf(project))) {
      await unlessRefused(() => tidyResults(context, job))
    }
  }
}
