import { CloudError, type CloudStore } from '../drives/cloudStore'

/** Only an owner can delete or move his things: what the phones' common account may not do, he does himself. */
export function withOwner(store: CloudStore, owner: CloudStore): CloudStore {
  const orOwner =
    <A extends unknown[], R>(verb: (...args: A) => Promise<R>, own: (...args: A) => Promise<R>) =>
    (...args: A): Promise<R> =>
      verb(...args).catch(error => {
        if (error instanceof CloudError && error.kind === 'refused') return own(...args)
        throw error
      })
  return {
    ...store,
    move: orOwner(store.move, owner.move),
    remove: orOwner(store.remove, owner.remove),
  }
}
