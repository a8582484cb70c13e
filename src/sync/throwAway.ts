import { Name } from '../core/names'
import {
  type CloudFolder,
  type CloudParent,
  findResultFolders,
  listCloudFolders,
} from './cloudFolders'
import { CloudError, type CloudItem } from './drives/cloudStore'
import type { Level } from './phoneFolders'
import type { SyncContext } from './syncContext'

/**
 * Removes an item from the cloud. One that belongs to another account gets a name by which all phones
 * take it for deleted, and its owner's phone clears it away.
 */
export async function throwAway({ tree }: SyncContext, item: CloudItem): Promise<void> {
  try {
    await tree.remove(item)
  } catch (error) {
    if (!(error instanceof CloudError) || error.kind !== 'refused') throw error
    await tree.rename(item, Name.DeletePrefix + item.name)
  }
}

/** Another phone may have just made a second folder of it. */
export async function throwAwayFolder(
  context: SyncContext,
  level: Level,
  parent: CloudParent,
  { identity, item }: CloudFolder,
): Promise<void> {
  await throwAway(context, item)
  for (const folder of await listCloudFolders(context, level, parent, true)) {
    if (folder.identity === identity) await throwAway(context, folder.item)
  }
}

/** With its copy, which the owner's phone may be making. */
export async function throwAwayResult(
  context: SyncContext,
  job: CloudFolder,
  name: string,
): Promise<void> {
  for (const { id } of await findResultFolders(context, job)) {
    const items = await context.tree.list(id, { name, folder: false })
    for (const item of items) await throwAway(context, item)
  }
}
