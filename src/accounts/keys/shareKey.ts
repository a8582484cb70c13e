import { isCloudMember } from '../../core/cloudUser'
import { CloudStorageType, LogCategory } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { logError, logInfo } from '../../core/log'
import type { CloudUserEntry } from '../../core/records'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { placeOfExport } from '../../repositories/exports'
import { inApp, MarvexFileManager } from '../../storage/fileManager'
import { makeKeyFile } from './keyFile'

/** By then the app that was given the key has read it. */
const HANDED_OVER_MS = 600_000

/** Why this user has no key to share. */
export function findKeyObstacle(): string | undefined {
  const { cloudStorageType, isSuperUser } = CurrentUser
  if (!isCloudMember()) {
    const { LoginScreen, UserScreen } = strings
    return isSuperUser ? LoginScreen.LIMITEDACCESSMSG : UserScreen.DESCRIPTIVETEXT1
  }
  // Microsoft renews what is in it only where it was made.
  const isSpentSoon =
    cloudStorageType === CloudStorageType.ONE_DRIVE && platform.device.system === 'web'
  return isSpentSoon ? strings.LoginScreen.KEYSONLYONPHONES : undefined
}

/** Anybody who finds the file later gets in, too. */
const removeKey = (path: string): Promise<void> =>
  MarvexFileManager.deleteFileOrFolder(path).catch(error =>
    logError('A shared key is not deleted', LogCategory.ACTION, error),
  )

/** Hands the key of a member to another app, which brings it to him. Rejects when none takes it. */
export async function shareKey(
  recipient: CloudUserEntry,
  ExpiryTime: number,
  code: string,
): Promise<void> {
  const { name, text } = makeKeyFile({ sharer: CurrentUser, recipient, ExpiryTime, code })
  const path = placeOfExport(name, 'keys')
  let isStillRead = false
  try {
    await MarvexFileManager.writeText(path, text)
    const outcome = await platform.share.shareFile(inApp(path))
    if (outcome === 'failed') throw new Error('No app takes the key')
    isStillRead = platform.share.mayStillRead(outcome)
  } catch (error) {
    logError(`ManageCloudUsersScreen - ShareKey failed: ${error}`)
    throw error
  } finally {
    if (isStillRead) setTimeout(() => void removeKey(path), HANDED_OVER_MS)
    else await removeKey(path)
  }
  const { email, role } = recipient
  logInfo(
    `ManageCloudUsersScreen - ShareKey success | Email: ${email} | Expiry Time: ${ExpiryTime} | Role: ${role} | FileName: ${name}`,
  )
}
