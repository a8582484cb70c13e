import { LogCategory } from '../core/constants'
import { LoggerManager } from '../core/logger'
import { type CloudUserEntry, UsersModel } from '../core/records'
import type { Envelope } from './envelopes'
import { MarvexFileManager } from './fileManager'
import { FileType, Name } from './paths'

/** Undefined for a file that is missing, no JSON, or cut short. */
async function readList(path: string): Promise<Envelope<UsersModel> | undefined> {
  try {
    const envelope: Envelope<UsersModel> = JSON.parse(await MarvexFileManager.readFile(path))
    const { Users, TotalNumberOfUsers } = envelope.Data
    return Array.isArray(Users) && Users.length === TotalNumberOfUsers ? envelope : undefined
  } catch {
    return undefined
  }
}

/** A damaged list is repaired from its copy; a missing one is empty. */
export async function readUsers(): Promise<CloudUserEntry[]> {
  const current = await readList(Name.UsersFileName)
  if (current) return current.Data.Users
  const copy = await readList(Name.UsersBackupFileName)
  if (copy && (await MarvexFileManager.folderExists(Name.UsersFileName))) {
    await MarvexFileManager.writeFile(Name.UsersFileName, copy)
    return copy.Data.Users
  }
  const text = 'READING USERS FILE BUT NOT FOUND, RETURNING EMPTY USERS ARRAY:::::'
  new LoggerManager().Info(LogCategory.ACTION, `${Date.now()} | ${text}`)
  return []
}

/** The list as it was is copied first, unless it is damaged: the copy may be the only good one. */
export async function writeUsers(users: CloudUserEntry[]): Promise<void> {
  const current = await readList(Name.UsersFileName)
  if (current) await MarvexFileManager.writeFile(Name.UsersBackupFileName, current)
  const Data = new UsersModel(users.length, users)
  await MarvexFileManager.writeFile(Name.UsersFileName, { Version: 1, Type: FileType.Users, Data })
}
