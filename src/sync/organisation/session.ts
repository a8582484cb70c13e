// Who works for an organisation on this phone, from the sign-in to the sign-out.
import { ActionFileType, LogCategory } from '../../core/constants'
import { CurrentUser, setCurrentUser } from '../../core/current'
import { logError, logInfo } from '../../core/log'
import { Name } from '../../core/names'
import type { UserInfo } from '../../core/records'
import { persistor, store } from '../../core/store'
import { ProjectRoleRepo } from '../../repositories/projectRoles'
import { changeSettingsInTurn } from '../../repositories/projectSettings'
import { TriggerManager } from '../../repositories/syncState'
import { StorageManager } from '../../storage/storageManager'
import { managerOf } from '../drives/driveManagers'
import { driveTrouble, tellOfProjectsAnew } from '../drives/driveTrouble'

const logFailure =
  (text: string) =>
  (error: unknown): void =>
    logError(text, LogCategory.ACTION, error)

async function deleteUsers(): Promise<void> {
  const storage = new StorageManager()
  const files = await storage.getFileList(ActionFileType.USERS, {})
  if (!files.some(({ name }) => name === Name.UsersFileName)) return
  await storage.deleteFileOrFolder(ActionFileType.USERS, {})
}

/** The phone forgets who works for the last organisation. */
export const forgetUsers = (): Promise<void> =>
  changeSettingsInTurn(deleteUsers).catch(logFailure('The list of users is not deleted'))

/** Resolves when the next start will know the user so, whenever that is. */
export async function keepUser(user: UserInfo): Promise<void> {
  setCurrentUser(user)
  await persistor.flush()
}

/** Counts those who have signed in since the start of the app: the same user may come back. */
export let signIns = 0

/** Somebody signs in, all at once. What the phone knew of another user's roles is gone. */
export async function beginSession(user: UserInfo): Promise<void> {
  signIns++
  await ProjectRoleRepo.clear().catch(logFailure('The roles of the last user are not deleted'))
  await tellOfProjectsAnew()
  await keepUser(user)
}

/** For a user who has the organisation's folder. */
export async function startSync(): Promise<void> {
  if (TriggerManager.syncEnabled) return
  await new TriggerManager().startSession()
  logInfo('Background Sync Started')
}

/** The user works alone from now on. All that he has made stays, also what still waits for the cloud. */
export async function endSession(): Promise<void> {
  const user = CurrentUser
  // First of all: what still answers is no longer meant for him.
  setCurrentUser({ isLocal: true })
  driveTrouble.set(undefined)
  store.dispatch({ type: 'SET_USER_LOGIN', payload: false })
  TriggerManager.isActive = false
  if (TriggerManager.syncEnabled) {
    await new TriggerManager().stopSession()
    TriggerManager.callStopBackgroundService()
  }
  TriggerManager.callStopOwnershipBackgroundService()
  await persistor.flush()
  await forgetUsers()
  if (!user.cloudStorageType) return
  await managerOf(user).logOut().catch(logFailure('The drive has not signed the user out'))
}
