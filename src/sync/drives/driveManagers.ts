import { CloudStorageType } from '../../core/constants'
import { messageOf } from '../../core/log'
import { Name } from '../../core/names'
import type { UserInfo } from '../../core/records'
import { CloudError } from './cloudStore'
import { renewGoogleToken, signInToGoogle, signOutOfGoogle } from './googleSignIn'
import { renewOneDriveToken, signInToOneDrive } from './microsoftSignIn'
import type { DriveAccount } from './signInPage'

/** What differs between the drives above their stores. */
export interface DriveManager {
  /** Call it in a tap: it opens the provider's page. Undefined when the user changes his mind. */
  login(cancelled: AbortSignal): Promise<DriveAccount | undefined>
  logOut(): Promise<void>
  renewToken(user: UserInfo, signal?: AbortSignal): Promise<UserInfo>
  /** A search for a name finds it in other letter case, too. */
  ignoresCase: boolean
  /** Only its owner can delete an item of Google Drive; others give it such a name. */
  isDeleted(name: string): boolean
}

export const GDriveManager: DriveManager = {
  login: signInToGoogle,
  logOut: signOutOfGoogle,
  renewToken: renewGoogleToken,
  ignoresCase: false,
  isDeleted: name => name.startsWith(Name.DeletePrefix),
}

export const OneDriveManager: DriveManager = {
  login: signInToOneDrive,
  // Its tokens lie in the user's record alone.
  logOut: async () => {},
  renewToken: renewOneDriveToken,
  ignoresCase: true,
  isDeleted: () => false,
}

export function managerOf({ cloudStorageType }: UserInfo): DriveManager {
  if (cloudStorageType === CloudStorageType.GOOGLE_DRIVE) return GDriveManager
  if (cloudStorageType === CloudStorageType.ONE_DRIVE) return OneDriveManager
  throw new CloudError('signedOut', 'This user has no cloud drive')
}

/**
 * The same user, with a token that opens his drive for some time. It never asks him for anything: where
 * only he can help, it rejects with "signedOut".
 */
export async function renewToken(user: UserInfo, signal?: AbortSignal): Promise<UserInfo> {
  try {
    return await managerOf(user).renewToken(user, signal)
  } catch (error) {
    // A damaged key.
    throw error instanceof CloudError ? error : new CloudError('signedOut', messageOf(error))
  }
}
