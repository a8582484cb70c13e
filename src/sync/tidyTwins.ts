// Two phones may do the same thing at the same time. Here folders that have come out double are put right.
import { logError, toJson } from '../core/log'
import { findFreeEnding } from '../storage/fileNames'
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
import { JOB, type Level, PROJECT } from './phoneFolders'
import type { SyncContext } from './syncContext'

async function findFreeName({ tree }: SyncContext, parent: string, name: string): Promise<string> {
  const taken = (await tree.listAfresh(parent)).map(item => item.name)
  return name + (await findFreeEnding(async ending => taken.includes(name + ending)))
}

/** All goes into the older one. What both have under one name is the same, apart from jobs. */
async function moveInto(
  context: SyncContext,
  identity: string,
  from: CloudItem,
  to: CloudItem,
): Promise<void> {
  const { tree } = context
  const there = await tree.listAfresh(to.id)
  for (const item of await tree.listAfresh(from.id)) {
    const other = there.find(({ folder, name }) => folder === item.folder && name === item.name)
    if (!other) {
      await tree.move(item, to.id)
    } else if (!item.folder) {
      await tree.remove(item)
    } else {
      const [left, right] = await Promise.all(
        [item, other].map(folder => describeFolder(context, JOB, folder, { id: to.id, identity })),
      )
      // Folders of results have no identity.
      if (left!.identity === right!.identity) {
        await moveInto(context, identity, item, other)
      } else {
        const name = await findFreeName(context, to.id, item.name)
        await tree.move(await tree.rename(item, name), to.id)
      }
    }
  }
  if ((await tree.listAfresh(from.id)).length === 0) await tree.remove(from)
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
  for (const folder of whole) {
    const older = kept.find(({ identity }) => identity === folder.identity)
    if (older) {
      await moveInto(context, folder.identity!, folder.item, older.item)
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
  const [first, ...others] = await findResultFolders(context, job)
  if (!first) return
  for (const other of others) await moveInto(context, job.identity ?? '', other, first)
  const names = (await tree.list(first.id)).map(({ name }) => name)
  if (new Set(names).size === names.length) return
  const seen = new Set<string>()
  for (const item of await tree.listAfresh(first.id)) {
    if (seen.has(item.name)) await tree.remove(item)
    seen.add(item.name)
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
