import { CloudStorageType } from '../../core/constants'
import type { UserInfo } from '../../core/records'
import { CloudError, type CloudStore } from './cloudStore'
import { openGoogleStore } from './googleStore'
import { openOneDriveStore } from './oneDriveStore'

/**
 * The drive of a signed-in user, for one piece of work: it keeps to the token that his record holds now.
 * The signal ends all that is asked of it.
 */
export function openCloudStore(user: UserInfo, signal?: AbortSignal): CloudStore {
  if (user.cloudStorageType === CloudStorageType.GOOGLE_DRIVE) return openGoogleStore(user, signal)
  if (user.cloudStorageType === CloudStorageType.ONE_DRIVE) return openOneDriveStore(user, signal)
  throw new CloudError('signedOut', 'This user has no cloud drive')
}
