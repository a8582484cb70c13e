import { Role } from './constants'
import { CurrentUser } from './current'
import type { UserInfo } from './records'
import { isManagerRole } from './roles'
import { listUserFields } from './userFields'

/** Signed in to an organisation; somebody who never signed in is not. */
export const isCloudUser = (): boolean => CurrentUser.isLocal === false

/** A cloud user with the organisation's shared folder. Only what such a user makes is synchronised. */
export const isCloudMember = (): boolean => isCloudUser() && Boolean(CurrentUser.sharedfodlerurl)

/** Whether the key that let this member into the organisation's folder has ended. The owner needs none. */
export const hasKeyEnded = ({ keyExpiryTime, role }: UserInfo): boolean =>
  role !== Role.SUPER_USER && Number(keyExpiryTime) < Date.now()

/** May lock projects and jobs; `mayLock` says which. */
export const isManager = (): boolean => isCloudUser() && isManagerRole(CurrentUser.role)

/** Whether the signed-in user has made a project or a job. */
export const hasCreated = ({ createdBy }: { createdBy?: string }): boolean =>
  Boolean(createdBy) && createdBy?.toLowerCase() === CurrentUser.Email?.toLowerCase()

/**
 * Whether a manager may lock and unlock a project or a job. What is in the cloud keeps the lock that its
 * creator or the organisation's owner gave it.
 */
export const mayLock = (made: { createdBy?: string; IsLocal?: boolean }): boolean =>
  made.IsLocal !== false || CurrentUser.role === Role.SUPER_USER || hasCreated(made)

/** Who makes what is made now, as projects and jobs name their creator. */
export const getCreator = (): string => (isCloudMember() && CurrentUser.Email) || '-'

/** What never reaches the log of the signed-in user's record. */
export const fieldsToExcludeForCurrentUserInfo: readonly string[] = listUserFields(
  ({ isLogged }) => !isLogged,
)

/** The user's record as text for the log, without credentials. */
export const describeUserForLog = (user: UserInfo = CurrentUser): string =>
  JSON.stringify(user, (key, value) =>
    fieldsToExcludeForCurrentUserInfo.includes(key) ? undefined : value,
  )
