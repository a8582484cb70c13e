// What owner and managers change in the organisation's list of users.
import { QueueActionType, Role } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import type { CloudUserEntry } from '../../core/records'
import { ProjectRepo } from '../../repositories/projectRepo'
import { changeUsers, isSameEmail } from '../../sync/organisation/users'
import { changeEach, takeRole } from '../rights/projectRights'

/** Somebody else has this address. */
export class AddressTaken extends Error {}

export type MemberEntry = Pick<CloudUserEntry, 'name' | 'email' | 'role'>

const log = (text: string): void => logInfo(`ManageCloudUsersScreen - ${text}`)

async function orLog(action: string, work: Promise<void>): Promise<void> {
  try {
    await work
  } catch (error) {
    logError(`ManageCloudUsersScreen - ${action} failed: ${error}`)
    throw error
  }
}

export async function addMember(entry: MemberEntry): Promise<void> {
  const add = (users: CloudUserEntry[]) => {
    if (users.some(({ email }) => isSameEmail(email, entry.email))) throw new AddressTaken()
    const { name, email, role } = entry
    const CreatedOn = new Date().toLocaleString()
    return [...users, { id: crypto.randomUUID(), name, email, CreatedOn, role }]
  }
  await orLog('insertNewUser', changeUsers(add, QueueActionType.CREATED))
  log(`insertNewUser success | Email: ${entry.email}`)
}

/** A member who acts on all projects needs no role in any. */
async function takeAllRoles(email: string): Promise<void> {
  log(`removeAllProjectPermissionEntries | User: ${email}`)
  const projects = await ProjectRepo.getAllProjectListwithPermittedUsers()
  const own = projects.filter(({ emailId }) => emailId === email)
  const problem = await changeEach(
    own,
    ({ Project }) => takeRole(Project, email),
    ({ Project }) => Project,
  )
  if (problem) throw new Error(problem)
}

/** `present`: his address until now. */
export async function changeMember(present: string, entry: MemberEntry): Promise<void> {
  const change = (users: CloudUserEntry[]) => {
    if (users.some(({ email }) => isSameEmail(email, entry.email) && email !== present)) {
      throw new AddressTaken()
    }
    return users.map(user => (user.email === present ? { ...user, ...entry } : user))
  }
  await orLog('renameUserBtn', changeUsers(change, QueueActionType.MODIFIED))
  log(`renameUserBtn success | Email: ${entry.email}`)
  // Not before: he would be left without any right if he does not become one.
  if (entry.role === Role.MANAGER) {
    await orLog('removeAllProjectPermissionEntries', takeAllRoles(entry.email))
  }
}

export async function deleteMembers(emails: readonly string[]): Promise<void> {
  log(`deleteUserBtn | Users to delete: ${emails.join(', ')}`)
  const remove = (users: CloudUserEntry[]) => users.filter(({ email }) => !emails.includes(email))
  await orLog('deleteUserBtn', changeUsers(remove, QueueActionType.CREATED))
  log(`deleteUserBtn success | Deleted: ${emails.join(', ')}`)
}
