import type { SyncContext } from '../syncContext'

const owners = new WeakMap<SyncContext, string | undefined>()

/** Whose drive it is. Undefined where things belong to nobody or to the company, and need no new owner. */
export async function findOwner(context: SyncContext): Promise<string | undefined> {
  if (!owners.has(context)) {
    const { owner, sharedDrive } = await context.tree.store.item(context.root)
    owners.set(context, sharedDrive ? undefined : owner)
  }
  return owners.get(context)
}
