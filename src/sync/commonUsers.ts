// The list of users that the phones share. Several managers change it; nobody's row may be lost on the way,
// or its owner would be signed out.
import { isManager } from '../core/cloudUser'
import { Role } from '../core/constants'
import { CurrentUser, setCurrentUser } from '../core/current'
import { logError, logInfo, toJson } from '../core/log'
import { Name } from '../core/names'
import { type CloudUserEntry, UsersModel } from '../core/records'
import { isManagerRole } from '../core/roles'
import { FileType } from '../storage/paths'
import type { StorageManager } from '../storage/storageManager'
import { readUsers, writeUsers } from '../storage/usersFile'
import { CloudError } from './drives/cloudStore'
import { areSame, joinSettings, marksOf, type Settings } from './joinSettings'
import { findOrganizationName, isSameEmail, readCommonUsers } from './organisation/users'
import { confirmQuiet } from './quiet'
import { changePhone, type SyncContext } from './syncContext'

const byEmail = (users: readonly CloudUserEntry[]): Settings =>
  Object.fromEntries(users.map(user => [user.email, user]))

/** Undefined also for one that somebody has damaged: that ends no sync, and is mended like a lost one. */
async function readTheirs({ root, tree }: SyncContext): ReturnType<typeof readCommonUsers> {
  try {
    return await readCommonUsers(tree, root)
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error
    logError(`The common list of users cannot be read:: ${error.message}`)
    return undefined
  }
}

/** Sends what was changed here, on top of what others have changed. */
export async function sendUsers(
  context: SyncContext,
): Promise<(storage: StorageManager) => Promise<void>> {
  const { records, root, tree } = context
  const mine = await readUsers()
  if (mine.length === 0) return async () => {}
  const theirs = await readTheirs(context)
  // Without a common list, nobody has been taken off it.
  const common = theirs && (await records.organisationNow()).users
  const joined = joinSettings(common, byEmail(mine), byEmail(theirs?.Users ?? []), true)
  const users = Object.values(joined) as CloudUserEntry[]
  if (!theirs || !areSame(joined, byEmail(theirs.Users))) {
    const Data = { ...theirs, ...new UsersModel(users.length, users) }
    const text = JSON.stringify({ Version: 1, Type: FileType.Users, Data })
    await tree.write(root, Name.UsersFileName, text)
  }
  return async storage => {
    const now = byEmail(await readUsers())
    // Who was added here meanwhile waits for his own turn.
    const settled = joinSettings(marksOf(byEmail(mine)), now, joined, true)
    if (!areSame(settled, now)) {
      await writeUsers(Object.values(settled) as CloudUserEntry[], storage.changer)
    }
    await records.noteUsers(marksOf(joined), storage)
  }
}

/** Those who are new there come, those who are gone there go; the others stay as they are here. */
function follow(
  mine: readonly CloudUserEntry[],
  theirs: readonly CloudUserEntry[],
): CloudUserEntry[] {
  const known = new Set(mine.map(({ email }) => email))
  const there = new Set(theirs.map(({ email }) => email))
  const all = [...mine, ...theirs.filter(({ email }) => !known.has(email))]
  return all.filter(({ email }) => there.has(email))
}

async function takeUsers(
  context: SyncContext,
  theirs: readonly CloudUserEntry[],
): Promise<CloudUserEntry[]> {
  const mine = await readUsers()
  const users = follow(mine, theirs)
  if (JSON.stringify(users) !== JSON.stringify(mine)) {
    await changePhone(context, async storage => {
      // Or somebody who was added here meanwhile would go.
      await confirmQuiet()
      await writeUsers(users, storage.changer)
      await context.records.noteUsers(marksOf(byEmail(users)), storage)
    })
    logInfo(`Created/Updated Users.json:: ${users.length}`)
  }
  return users
}

/**
 * Who becomes a manager, or is one no longer, need not wait for another key: the list says it. Owners alone
 * come with a key of their own.
 */
export async function receiveOwnRole(context: SyncContext): Promise<void> {
  const common = await readTheirs(context)
  const own = common?.Users.find(({ email }) => isSameEmail(email, CurrentUser.Email))
  context.confirm()
  const isOwner = [own?.role, CurrentUser.role].includes(Role.SUPER_USER)
  if (!own || isOwner || isManagerRole(own.role) === isManagerRole(CurrentUser.role)) return
  setCurrentUser({ ...CurrentUser, role: own.role || Role.VIEWER })
  logInfo(`The user has another role in the organisation:: ${own.role}`)
}

/** The copy of somebody who keeps the list takes the place of a lost one, or nobody new could join. */
async function bringBackUsers(context: SyncContext): Promise<void> {
  const hasOwner = (await readUsers()).some(({ role }) => role === Role.SUPER_USER)
  if (!isManager() || !hasOwner) return
  try {
    await changePhone(context, await sendUsers(context))
    logInfo('The common list of users is back')
  } catch (error) {
    // The rest of the sync does not depend on it.
    if (!(error instanceof CloudError)) throw error
    logError(`The common list of users stays away:: ${toJson(error)}`)
  }
}

/**
 * Takes over who works for the organisation, and what it is called. False when the signed-in user is no
 * longer among them.
 */
export async function receiveUsers(context: SyncContext): Promise<boolean> {
  const common = await readTheirs(context)
  if (!common) {
    await bringBackUsers(context)
    return true
  }
  context.confirm()
  const organizationName = findOrganizationName(common)
  if (organizationName && organizationName !== CurrentUser.organizationName) {
    setCurrentUser({ ...CurrentUser, organizationName })
    logInfo('The organisation has another name')
  }
  const users = await takeUsers(context, common.Users)
  const isOwner = CurrentUser.role === Role.SUPER_USER
  return isOwner || users.some(({ email }) => isSameEmail(email, CurrentUser.Email))
}
