import { CurrentUser } from '../../core/current'
import { logError, messageOf } from '../../core/log'
import { pause } from '../../core/pause'
import { CloudError, type CloudStore } from '../drives/cloudStore'
import { findOwnersToken } from '../drives/googleSignIn'
import { openCloudStore } from '../drives/openCloudStore'
import type { OwnersWay } from '../syncContext'
import { isOwnerOfGoogleDrive } from './housekeeping'

/** The phone's own account chooser may never answer. */
const PATIENCE_MS = 10_000

/** Whatever goes wrong: the sync goes on as on any other phone. */
const findToken = (): Promise<string | undefined> =>
  Promise.race([findOwnersToken(CurrentUser), pause(PATIENCE_MS).then(() => undefined)]).catch(
    error => {
      logError(`The owner's own token cannot be had:: ${messageOf(error)}`)
      return undefined
    },
  )

/** Undefined for all but the owner of a Google Drive, and for him when he would have to sign in again first. */
export async function openOwnersWay(signal?: AbortSignal): Promise<OwnersWay | undefined> {
  const { serviceAccountEmail: team } = CurrentUser
  const token = team && isOwnerOfGoogleDrive() ? await findToken() : undefined
  return token && team
    ? { store: openCloudStore({ ...CurrentUser, token }, signal), team }
    : undefined
}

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
