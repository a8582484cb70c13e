// The recycle bin is cleared of what its user deleted there, and of others' results that are gone everywhere.

import { hasCreated } from '../core/cloudUser'
import { Role } from '../core/constants'
import { CurrentUser } from '../core/current'
import { Name } from '../core/names'
import { MarvexFileManager } from '../storage/fileManager'
import { restoreSanitizedFileName, sanitizeFileName } from '../storage/fileNames'
import { Path } from '../storage/paths'
import { findCloudResults } from './cloudFolders'
import {
  JOB,
  type Level,
  listResultNames,
  type PhoneFolder,
  PROJECT,
  readPhoneFolder,
} from './phoneFolders'
import { confirmQuiet } from './quiet'
import { operatorOf } from './resultFiles'
import { changePhone, type SyncContext } from './syncContext'

const isMarked = (name: string): boolean => name.startsWith(Name.LocalPDeleted)
const withoutMark = (name: string): string => name.replace(Name.LocalPDeleted, '')

const listFolders = async (folder: string): Promise<string[]> =>
  (await MarvexFileManager.folderExists(folder))
    ? (await MarvexFileManager.getFolderList(folder)).map(({ name }) => name)
    : []

/** As it was thrown away; or as it is, where only something in it was. */
const findFolder = async (level: Level, path: string): Promise<PhoneFolder | undefined> =>
  (await readPhoneFolder(level, path)) ??
  readPhoneFolder(level, path.replace(Path.RecycleBin, Path.ProjectBasePath))

/** It is gone for good, and must not come again from the cloud. */
async function deleteFolder(context: SyncContext, level: Level, path: string): Promise<void> {
  const folder = await readPhoneFolder(level, path)
  const live = withoutMark(path).replace(Path.RecycleBin, Path.ProjectBasePath)
  const isBack = folder && (await readPhoneFolder(level, live))?.identity === folder.identity
  await changePhone(context, async storage => {
    await confirmQuiet()
    await storage.changer.deleteFileOrFolder(path)
    if (folder && !isBack) await context.records.hide([folder.identity], storage)
  })
}

/** Those that are kept, so that they are read only once. */
const own = new Set<string>()

async function isOwn(path: string): Promise<boolean> {
  if (own.has(path)) return true
  const operator = operatorOf(await MarvexFileManager.readFile(path))
  const isKept = !operator || operator === CurrentUser.Email?.toLowerCase()
  if (isKept) own.add(path)
  return isKept
}

const markAs = (mark: string | undefined, names: readonly string[]) =>
  Object.fromEntries(names.map(name => [name, mark]))

async function purgeResults(
  context: SyncContext,
  project: PhoneFolder,
  path: string,
): Promise<void> {
  const folder = `${path}/${Path.TestResultsPath}`
  const files = await listResultNames(path)
  const job = files.length > 0 && (await findFolder(JOB, path))
  if (!job) return
  const marked = files.filter(name => isMarked(restoreSanitizedFileName(name)))
  // The user who answers for the project keeps all that he threw away.
  const isKeeper =
    CurrentUser.role === Role.SUPER_USER ||
    (CurrentUser.role === Role.MANAGER && hasCreated(project.envelope.Data))
  const there = isKeeper ? undefined : await findCloudResults(context, project, job)
  const others: string[] = []
  for (const name of there ? files : []) {
    if (marked.includes(name) || there?.has(name)) continue
    if (!(await isOwn(`${folder}/${name}`))) others.push(name)
  }
  if (marked.length + others.length === 0) return
  await changePhone(context, async storage => {
    await confirmQuiet()
    for (const name of [...marked, ...others]) {
      await storage.changer.deleteFileOrFolder(`${folder}/${name}`)
    }
    const names = marked.map(name => sanitizeFileName(withoutMark(restoreSanitizedFileName(name))))
    // The colleagues who have tested the others may bring them back for everybody.
    const changes = { ...markAs('', names), ...markAs(undefined, others) }
    await context.records.noteResults(job.identity, changes, storage)
  })
}

export async function purgeBin(context: SyncContext): Promise<void> {
  for (const projectName of await listFolders(Path.RecycleBin)) {
    const path = `${Path.RecycleBin}/${projectName}`
    if (isMarked(projectName)) {
      await deleteFolder(context, PROJECT, path)
      continue
    }
    const project = await findFolder(PROJECT, path)
    for (const jobName of await listFolders(path)) {
      if (isMarked(jobName)) await deleteFolder(context, JOB, `${path}/${jobName}`)
      else if (project) await purgeResults(context, project, `${path}/${jobName}`)
    }
  }
}
