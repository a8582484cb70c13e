// The recycle bin is cleared of what its user deleted there, and of others' results that are gone everywhere,
// unless they have end faces that lie nowhere else.

import { hasCreated } from '../core/cloudUser'
import { Role } from '../core/constants'
import { CurrentUser } from '../core/current'
import { Name } from '../core/names'
import { MarvexFileManager } from '../storage/fileManager'
import { restoreSanitizedFileName, sanitizeFileName } from '../storage/fileNames'
import { Path } from '../storage/paths'
import { findCloudResults } from './cloudFolders'
import { type EndFaceSearch, hasEndFaces, searchEndFaces } from './endFaces'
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
const kept = new Set<string>()

const isOwn = (text: string): boolean => {
  const operator = operatorOf(text)
  return !operator || operator === CurrentUser.Email?.toLowerCase()
}

/** The live results of a job of which the bin has others. */
async function searchLive({ identity }: PhoneFolder, recycled: string): Promise<EndFaceSearch> {
  const live = recycled.replace(Path.RecycleBin, Path.ProjectBasePath)
  const isSame = (await readPhoneFolder(JOB, live))?.identity === identity
  return searchEndFaces(
    `${live}/${Path.TestResultsPath}`,
    isSame ? await listResultNames(live) : [],
  )
}

/** Of results that are gone from the cloud those that others have tested, and keep. */
async function listOthers(
  job: PhoneFolder,
  path: string,
  names: readonly string[],
): Promise<string[]> {
  const others: string[] = []
  let search: EndFaceSearch | undefined
  for (const name of names) {
    const file = `${path}/${Path.TestResultsPath}/${name}`
    if (kept.has(file)) continue
    const text = await MarvexFileManager.readFile(file)
    // Whoever has tested a cable may never have got the end faces that somebody else has looked at.
    const isNeeded = async () => {
      if (!hasEndFaces(name, text)) return false
      search ??= await searchLive(job, path)
      return !(await search(name, async () => text))
    }
    if (isOwn(text) || (await isNeeded())) kept.add(file)
    else others.push(name)
  }
  return others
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
  const isDeleted = (name: string) => isMarked(restoreSanitizedFileName(name))
  const marked = files.filter(isDeleted)
  // The user who answers for the project keeps all that he threw away.
  const isKeeper =
    CurrentUser.role === Role.SUPER_USER ||
    (CurrentUser.role === Role.MANAGER && hasCreated(project.envelope.Data))
  const there = isKeeper ? undefined : await findCloudResults(context, project, job)
  const gone = there ? files.filter(name => !isDeleted(name) && !there.has(name)) : []
  const others = await listOthers(job, path, gone)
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
