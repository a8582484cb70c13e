import type { UserInfo } from './records'

/** What becomes of a field of the signed-in user's record. */
interface FieldRule {
  /** Kept in protected storage, never in the clear. */
  isProtected: boolean
  isLogged: boolean
  /** The next start takes it over. */
  isRestored: boolean
}

const plain: FieldRule = { isProtected: false, isLogged: true, isRestored: true }
const credential: FieldRule = { isProtected: true, isLogged: false, isRestored: true }

const rules = {
  isLocal: plain,
  isSuperUser: plain,
  role: plain,
  Email: plain,
  organizationName: plain,
  cloudStorageType: plain,
  sharedfodlerurl: { ...plain, isLogged: false },
  keyExpiryTime: plain,
  serviceAccountEmail: { ...plain, isLogged: false },
  serviceAccountPrivateKey: credential,
  // It lasts an hour; the drive gives another one.
  token: { ...credential, isRestored: false },
  refreshToken: credential,
  oneDriveRefreshToken: credential,
  driveId: plain,
  sharedURLToken: credential,
  lastSyncTime: plain,
} satisfies Record<keyof UserInfo, FieldRule>

export const listUserFields = (isWanted: (rule: FieldRule) => boolean): (keyof UserInfo)[] =>
  (Object.keys(rules) as (keyof UserInfo)[]).filter(field => isWanted(rules[field]))
