import { logInfo } from '../core/log'
import { Name } from '../core/names'
import { type CloudUserEntry, UsersModel } from '../core/records'
import type { Envelope } from './envelopes'
import { type FileChanger, MarvexFileManager } from './fileManager'
import { FileType } from './paths'

/** Undefined for a file that is missing or holds no list. Any other failure says nothing about it. */
async function readList(path: string): Promise<UsersModel | undefined> {
  if (!(await MarvexFileManager.folderExists(path))) return undefined
  const text = await MarvexFileManager.readFile(path)
  try {
    const { Data }: Envelope<UsersModel> = JSON.parse(text)
    return Array.isArray(Data.Users) ? Data : undefined
  } catch {
    return undefined
  }
}

const writeList = (
  path: string,
  Data: UsersModel,
  changer: FileChanger = MarvexFileManager,
): Promise<void> => changer.writeFile(path, { Version: 1, Type: FileType.Users, Data })

const isComplete = ({ Users, TotalNumberOfUsers }: UsersModel): boolean =>
  Users.length === TotalNumberOfUsers

/** A damaged list is repaired from its copy; a missing one is empty. */
export async function readUsers(): Promise<CloudUserEntry[]> {
  const list = await readList(Name.UsersFileName)
  if (list && isComplete(list)) return list.Users
  if (await MarvexFileManager.folderExists(Name.UsersFileName)) {
    const copy = await readList(Name.UsersBackupFileName)
    if (copy) {
      await writeList(Name.UsersFileName, copy)
      return copy.Users
    }
    // A caller that took the rest for the whole list would write it back.
    if (list) throw new Error('The list of users is incomplete and has no copy.')
  }
  logInfo('READING USERS FILE BUT NOT FOUND, RETURNING EMPTY USERS ARRAY:::::')
  return []
}

/** The list as it was is copied first, unless it is damaged: the copy may be the only good one. */
export async function writeUsers(users: CloudUserEntry[], changer?: FileChanger): Promise<void> {
  const list = await readList(Name.UsersFileName)
  const next = new UsersModel(users.length, users)
  const [isThere, hasCopy] = await Promise.all(
    [Name.UsersFileName, Name.UsersBackupFileName].map(MarvexFileManager.folderExists),
  )
  // What is left of a list that was deleted may be that of another organisation.
  const copy = !isThere && hasCopy ? next : list && isComplete(list) && list
  if (copy) await writeList(Name.UsersBackupFileName, copy, changer)
  await writeList(Name.UsersFileName, next, changer)
}
