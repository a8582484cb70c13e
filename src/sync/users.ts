// The organisation's list of users. Several managers change it; nobody's row may be lost on the way, or
// its owner would be signed out.
import { Name } from '../core/names'
import type { CloudUserEntry } from '../core/records'
import { UsersModel } from '../core/records'
import type { Envelope } from '../storage/envelopes'
import { FileType } from '../storage/paths'
import type { StorageManager } from '../storage/storageManager'
import { readUsers, writeUsers } from '../storage/usersFile'
import type { CloudItem } from './drives/cloudStore'
import { areSame, joinSettings, marksOf, type Settings } from './joinSettings'
import { changePhone, type SyncContext } from './syncContext'

export type UsersFile = UsersModel & { OrganizationName?: unknown; organizationName?: unknown }

const byEmail = (users: readonly CloudUserEntry[]): Settings =>
  Object.fromEntries(users.map(user => [user.email, user]))

async function findUsersFile({ root, tree }: SyncContext): Promise<CloudItem | undefined> {
  const items = await tree.list(root)
  return items.find(({ folder, name }) => !folder && name === Name.UsersFileName)
}

/** Undefined when there is none. A file that cannot be read rejects: nobody may take it for an empty one. */
export async function readCloudUsers(context: SyncContext): Promise<UsersFile | undefined> {
  const file = await findUsersFile(context)
  if (!file) return undefined
  const { Data }: Envelope<UsersFile> = JSON.parse(await context.tree.read(file.id))
  if (!Array.isArray(Data?.Users)) throw new SyntaxError('The list of users cannot be read')
  return Data
}

/** Sends what was changed here, on top of what others have changed. */
export async function sendUsers(
  context: SyncContext,
): Promise<(storage: StorageManager) => Promise<void>> {
  const { records, root, tree } = context
  const mine = await readUsers()
  if (mine.length === 0) return async () => {}
  const theirs = await readCloudUsers(context)
  const { users: common } = await records.organisationNow()
  const joined = joinSettings(common, byEmail(mine), byEmail(theirs?.Users ?? []), true)
  const users = Object.values(joined) as CloudUserEntry[]
  if (!theirs || !areSame(joined, byEmail(theirs.Users))) {
    const Data = { ...theirs, ...new UsersModel(users.length, users) }
    const text = JSON.stringify({ Version: 1, Type: FileType.Users, Data })
    await tree.write(root, Name.UsersFileName, text)
  }
  return async storage => {
    if (!areSame(joined, byEmail(await readUsers()))) await writeUsers(users)
    await records.noteUsers(marksOf(joined), storage)
  }
}

/** Those who are new there come, those who are gone there go; the others stay as they are here. */
export async function takeUsers(
  context: SyncContext,
  theirs: readonly CloudUserEntry[],
): Promise<CloudUserEntry[]> {
  const mine = await readUsers()
  const known = new Set(mine.map(({ email }) => email))
  const there = new Set(theirs.map(({ email }) => email))
  const all = [...mine, ...theirs.filter(({ email }) => !known.has(email))]
  const users = all.filter(({ email }) => there.has(email))
  if (JSON.stringify(users) !== JSON.stringify(mine)) {
    await changePhone(context, async storage => {
      await writeUsers(users)
      await context.records.noteUsers(marksOf(byEmail(users)), storage)
    })
  }
  return users
}
