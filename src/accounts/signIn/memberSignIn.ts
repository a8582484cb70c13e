import { Role } from '../../core/constants'
import { store } from '../../core/store'
import { beginSession, forgetUsers } from '../../sync/organisation/session'
import type { Drive } from './ownerSignIn'
import { stampCreators } from './stampCreators'

/** Somebody works for an organisation, whose folder opens with the key that he loads next. */
export async function signInMember(drive: Drive, address: string): Promise<void> {
  const Email = address.toLowerCase()
  // An owner's sign-in may have been cut short here. His row must not get into another list.
  await forgetUsers()
  await beginSession({
    isLocal: false,
    isSuperUser: false,
    role: Role.VIEWER,
    Email,
    cloudStorageType: drive,
    sharedfodlerurl: '',
    organizationName: '',
    lastSyncTime: 0,
  })
  // The account screen then explains the key.
  store.dispatch({ type: 'SET_USER_LOGIN', payload: true })
  void stampCreators(Email)
}
