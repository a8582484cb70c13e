import { CloudStorageType, Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { LiveValue } from '../../core/liveValue'

/**
 * The owner's phone keeps his Google Drive in order, unless he stops it. The next start begins again.
 * The work itself is in `transferOwnership.ts`.
 */
export const isHousekeeping = new LiveValue(true)

/** On OneDrive all belongs to him anyway. */
export const isOwnerOfGoogleDrive = (): boolean =>
  CurrentUser.role === Role.SUPER_USER &&
  CurrentUser.cloudStorageType === CloudStorageType.GOOGLE_DRIVE
