// The organisation's list of users. Every phone has a copy; the one in the shared folder is the common one.
import {
  ActionFileType,
  FileFolderType,
  type QueueActionType,
  Role,
  UserAction,
} from '../../core/constants'
import { Name } from '../../core/names'
import type { CloudUserEntry, UsersModel } from '../../core/records'
import { strings } from '../../i18n/strings'
import { changeSettingsInTurn } from '../../repositories/projectSettings'
import { queueChange } from '../../repositories/queueLog'
import type { Envelope } from '../../storage/envelopes'
import { inOneStep } from '../../storage/storageManager'
import { readUsers } from '../../storage/usersFile'
import type { CloudStore } from '../drives/cloudStore'

/** What the file holds as its `Data`. Other writers may name the organisation there. */
export type UsersFileData = Partial<UsersModel> & {
  OrganizationName?: unknown
  organizationName?: unknown
}

export const isSameEmail = (one: string | undefined, other: string | undefined): boolean =>
  one?.toLowerCase() === other?.toLowerCase()

const nameIn = (value: unknown): string => (typeof value === 'string' ? value.trim() : '')

/** What a list of users calls the organisation; empty when it doesn't. The row of `email` comes first. */
export function findOrganizationName(data: UsersFileData | undefined, email?: string): string {
  const rows = Array.isArray(data?.Users) ? data.Users : []
  const owners = rows.filter(({ role }) => role === Role.SUPER_USER)
  const own = email ? owners.find(owner => isSameEmail(owner.email, email)) : undefined
  const names = [data?.OrganizationName, data?.organizationName, own?.organizationName]
  return (
    [...names, ...owners.map(({ organizationName }) => organizationName)]
      .map(nameIn)
      .find(Boolean) ?? ''
  )
}

/** The list with its owner, who is known by his address. */
export function withOwner(
  users: readonly CloudUserEntry[],
  email: string,
  organizationName: string,
): CloudUserEntry[] {
  const known = users.find(user => isSameEmail(user.email, email))
  const owner: CloudUserEntry = known ?? {
    id: crypto.randomUUID(),
    name: strings.UserRoles.SUPERUSER,
    email: email.toLowerCase(),
    role: Role.SUPER_USER,
    CreatedOn: new Date().toLocaleString(),
  }
  const named = { ...owner, role: Role.SUPER_USER, ...(organizationName && { organizationName }) }
  return known ? users.map(user => (user === known ? named : user)) : [...users, named]
}

/** Everybody whom either list has; the common one says who they are. */
export function joinUsers(
  mine: readonly CloudUserEntry[],
  common: readonly CloudUserEntry[],
): CloudUserEntry[] {
  const byEmail = new Map<string, CloudUserEntry>()
  for (const user of [...mine, ...common]) {
    const email = user.email?.toLowerCase()
    if (email) byEmail.set(email, { ...user, email })
  }
  return [...byEmail.values()]
}

/**
 * The common list. Undefined when there is none. One that can't be read rejects: taken for empty, it would
 * sign everybody out.
 */
export async function readCommonUsers(
  store: Pick<CloudStore, 'list' | 'read'>,
  sharedFolder: string,
): Promise<(UsersFileData & Pick<UsersModel, 'Users'>) | undefined> {
  const [file] = await store.list(sharedFolder, { name: Name.UsersFileName, folder: false })
  if (!file) return undefined
  const { Data }: Envelope<UsersModel> = JSON.parse(await store.read(file.id))
  if (!Array.isArray(Data?.Users)) throw new SyntaxError('The list of users cannot be read')
  return Data
}

async function write(users: CloudUserEntry[], Action: QueueActionType): Promise<void> {
  // As the common list it would sign everybody out.
  if (!users.some(({ role }) => role === Role.SUPER_USER)) {
    throw new Error('The list of users has no owner')
  }
  await inOneStep(async storage => {
    await storage.writeFile(users, ActionFileType.USERS, {})
    const { FILE } = FileFolderType
    const change = { Type: FILE, Action, UserAction: UserAction.CREATE_CLOUD_PROJECT }
    await queueChange({ ...change, Path: Name.UsersFileName }, storage)
  })
}

/** Puts another list in the place of this phone's, whatever that holds. The common one follows. */
export const replaceUsers = (users: CloudUserEntry[], action: QueueActionType): Promise<void> =>
  changeSettingsInTurn(() => write(users, action))

/** Changes the list as it is now; the common one follows. */
export const changeUsers = (
  change: (users: CloudUserEntry[]) => CloudUserEntry[],
  action: QueueActionType,
): Promise<void> => changeSettingsInTurn(async () => write(change(await readUsers()), action))
