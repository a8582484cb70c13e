import { Name } from '../core/names'
import { CloudError, type CloudItem } from './drives/cloudStore'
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
