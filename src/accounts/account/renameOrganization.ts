import { buildSettings } from '../../core/buildSettings'
import { QueueActionType, Role } from '../../core/constants'
import { CurrentUser } from '../../core/current'
import { logError, logInfo } from '../../core/log'
import { updateOrganization } from '../../sync/organisation/registration'
import { keepUser } from '../../sync/organisation/session'
import { changeUsers } from '../../sync/organisation/users'

/** Gives the organisation another name, for all its members. When it rejects, it keeps the old one. */
export async function renameOrganization(name: string): Promise<void> {
  const { Email = '', sharedfodlerurl = '', organizationName } = CurrentUser
  logInfo(`renameOrganization: initiated | Old Name: ${organizationName} | NewName: ${name}`)
  try {
    // First: it may refuse the name, or not be reached.
    if (buildSettings.organizationService) {
      await updateOrganization({ organizationEmail: Email, name, shareFolderId: sharedfodlerurl })
    }
    await changeUsers(
      users =>
        users.map(user =>
          user.role === Role.SUPER_USER ? { ...user, organizationName: name } : user,
        ),
      QueueActionType.MODIFIED,
    )
  } catch (error) {
    logError(`renameOrganization: failed: ${error}`)
    throw error
  }
  await keepUser({ ...CurrentUser, organizationName: name })
  logInfo('renameOrganization: completed successfully')
}
