// What others have removed from the organisation's folder goes to this phone's recycle bin. It comes last,
// and looks again before each step: nothing is removed because a listing lacked it.
import { CurrentProfile } from '../core/currentProfile'
import { logInfo } from '../core/log'
import { reopenJob } from '../projects/lostJob'
import { type JobPath, pathOfJob } from '../repositories/jobFiles'
import { InUseError } from '../repositories/jobsInUse'
import { listAsidePlaces } from '../repositories/queueLog'
import {
  RESULTS_AT_ONCE,
  recycleJobs,
  recycleProjects,
  recycleResults,
} from '../repositories/recycling'
import {
  isInspectionOnly,
  removeFileExtension,
  withInspectionPrefix,
} from '../repositories/resultNames'
import { MarvexFileManager } from '../storage/fileManager'
import { restoreSanitizedFileName } from '../storage/fileNames'
import { Path } from '../storage/paths'
import {
  type CloudFolder,
  type CloudParent,
  findProjects,
  findResultFolders,
  jobsOf,
  listCloudFolders,
  listCloudResults,
} from './cloudFolders'
import { searchEndFaces } from './endFaces'
import {
  isSharedWith,
  JOB,
  jobPathOf,
  type Level,
  listPhoneJobs,
  listPhoneProjects,
  listResultNames,
  type PhoneFolder,
  PROJECT,
} from './phoneFolders'
import { confirmQuiet } from './quiet'
import { changePhone, type SyncContext } from './syncContext'

/** Rejects what the phone has not settled with the cloud by now. */
const confirm = (context: SyncContext) => async () => {
  context.confirm()
  await confirmQuiet()
}

/** Whether all that a job holds has been in the cloud. */
async function hasArrived(
  { records }: SyncContext,
  { identity, path }: PhoneFolder,
): Promise<boolean> {
  const known = await records.resultsOf(identity)
  return (await listResultNames(path)).every(name => known[name])
}

/** Names of what the owner's phone is moving. */
async function listMoved({ root, tree }: SyncContext): Promise<string[]> {
  const items = await tree.listAfresh(root)
  const area = items.find(({ folder, name }) => folder && name === Path.TransferOwnerShipArea)
  return area ? (await tree.listAfresh(area.id)).map(({ name }) => name) : []
}

/** Asks again, in every way that there is. */
async function isGone(
  context: SyncContext,
  level: Level,
  parent: CloudParent,
  { identity, name }: PhoneFolder,
): Promise<boolean> {
  const { records, tree } = context
  const { arrived } = await records.organisationNow()
  const known = arrived[identity]
  if (known && (await tree.find(known, parent.id))) return false
  const folders = await listCloudFolders(context, level, parent, true)
  if (folders.some(folder => folder.identity === identity)) return false
  return !(await listMoved(context)).includes(name)
}

/** Another phone may be making one of two folders that mean the same: then nothing is missing. */
async function isWhole(
  context: SyncContext,
  level: Level,
  parent: CloudParent,
  { identity, item }: CloudFolder,
): Promise<boolean> {
  const folders = await listCloudFolders(context, level, parent, true)
  const same = folders.filter(folder => folder.identity === identity)
  return same.length === 1 && same[0]!.item.id === item.id
}

/** If the current job goes, another one is opened, and its user is told. */
async function followCurrentJob(remove: () => Promise<void>): Promise<void> {
  const current: JobPath = pathOfJob(CurrentProfile)
  const place = `${Path.ProjectBasePath}/${current.ProjectName}/${current.ProfileName}`
  const wasThere = await MarvexFileManager.folderExists(place)
  await remove().catch(error => {
    // Somebody tests for it; it can go later.
    if (!(error instanceof InUseError)) throw error
  })
  if (wasThere && !(await MarvexFileManager.folderExists(place))) await reopenJob(current)
}

/** Results of a job that have been in the cloud, and of which nothing waits aside. */
async function listSettled(
  { records }: SyncContext,
  { identity, path }: PhoneFolder,
  held: readonly string[],
): Promise<string[]> {
  const known = await records.resultsOf(identity)
  const waiting = new Set(held)
  return (await listResultNames(path)).filter(
    name => known[name] && !waiting.has(`${path}/${Path.TestResultsPath}/${name}`),
  )
}

/**
 * Those that have come back with end faces, and end faces that have gone to the test of their cable, are not
 * lost. Answers the others.
 */
async function removeReplaced(
  context: SyncContext,
  { path }: PhoneFolder,
  files: readonly string[],
): Promise<string[]> {
  const folder = `${path}/${Path.TestResultsPath}`
  const live = new Set(await listResultNames(path))
  const gone = new Set(files)
  const areShown = searchEndFaces(
    folder,
    [...live].filter(name => !gone.has(name)),
  )
  const isReplaced = async (name: string): Promise<boolean> => {
    if (isInspectionOnly(name)) {
      return areShown(name, () => MarvexFileManager.readFile(`${folder}/${name}`))
    }
    return withInspectionPrefix(name) !== name && live.has(withInspectionPrefix(name))
  }
  const left: string[] = []
  // Pictures take their time: a cycle that ends meanwhile has not read all of them for nothing.
  for (let start = 0; start < files.length; start += RESULTS_AT_ONCE) {
    const replaced: string[] = []
    for (const name of files.slice(start, start + RESULTS_AT_ONCE)) {
      const list = (await isReplaced(name)) ? replaced : left
      list.push(name)
    }
    if (replaced.length === 0) continue
    await changePhone(context, async storage => {
      await confirmQuiet()
      for (const name of replaced) await storage.changer.deleteFileOrFolder(`${folder}/${name}`)
    })
  }
  return left
}

async function recycleFiles(
  context: SyncContext,
  job: PhoneFolder,
  files: readonly string[],
): Promise<void> {
  if (files.length === 0) return
  const results = files.map(name => removeFileExtension(restoreSanitizedFileName(name)))
  await recycleResults(jobPathOf(job.path), results, {}, confirm(context))
  logInfo(`Deleted TestResults Due To Non Existance in Cloud:: ${job.path} ${files.length}`)
}

async function pruneResults(
  context: SyncContext,
  project: CloudFolder,
  folder: CloudFolder,
  job: PhoneFolder,
  held: readonly string[],
): Promise<void> {
  if ((await findResultFolders(context, folder)).length === 0) return
  const names = await listSettled(context, job, held)
  const there = await listCloudResults(context, folder)
  if (names.every(name => there.has(name))) return
  const thereNow = await listCloudResults(context, folder, true)
  const moved = await listMoved(context)
  const isMoved = moved.includes(Path.TestResultsPath) || moved.includes(job.name)
  const gone = names.filter(name => !thereNow.has(name) && !moved.includes(name))
  if (gone.length === 0 || isMoved) return
  const isSettled =
    (await isWhole(context, JOB, jobsOf(project), folder)) &&
    (await isWhole(context, PROJECT, await findProjects(context), project))
  if (isSettled) await recycleFiles(context, job, await removeReplaced(context, job, gone))
}

const isHeld = ({ path }: PhoneFolder, held: readonly string[]): boolean =>
  held.some(place => place.startsWith(`${path}/`))

/** Whether a job that is gone from the cloud has anything that may go here, too. */
const mayGo = async (
  context: SyncContext,
  job: PhoneFolder,
  held: readonly string[],
): Promise<boolean> =>
  isHeld(job, held) ? (await listSettled(context, job, held)).length > 0 : hasArrived(context, job)

/** What could not be sent stays in its job, and brings that back once it can; the other results go. */
async function removeJob(
  context: SyncContext,
  job: PhoneFolder,
  held: readonly string[],
): Promise<void> {
  if (isHeld(job, held)) {
    await recycleFiles(context, job, await listSettled(context, job, held))
    return
  }
  const { ProjectName, ProfileName } = jobPathOf(job.path)
  await followCurrentJob(() => recycleJobs(ProjectName, [ProfileName], confirm(context)))
  logInfo(`Deleted Job Due To Non Existance in Cloud:: ${job.path}`)
}

async function pruneJobs(
  context: SyncContext,
  folder: CloudFolder,
  project: PhoneFolder,
  held: readonly string[],
): Promise<void> {
  const { arrived } = await context.records.organisationNow()
  const folders = await listCloudFolders(context, JOB, jobsOf(folder))
  for (const job of await listPhoneJobs(project)) {
    const found = folders.find(({ identity }) => identity === job.identity)
    if (found) {
      await pruneResults(context, folder, found, job, held)
      continue
    }
    if (!(job.identity in arrived) || !(await mayGo(context, job, held))) continue
    if (!(await isGone(context, JOB, jobsOf(folder), job))) continue
    if (!(await isWhole(context, PROJECT, await findProjects(context), folder))) continue
    await removeJob(context, job, held)
  }
}

/** Of a project that is gone from the cloud, and in which something could not be sent. */
async function pruneHeldProject(
  context: SyncContext,
  parent: CloudParent,
  project: PhoneFolder,
  held: readonly string[],
): Promise<void> {
  const { arrived } = await context.records.organisationNow()
  const jobs: PhoneFolder[] = []
  for (const job of await listPhoneJobs(project)) {
    if (job.identity in arrived && (await mayGo(context, job, held))) jobs.push(job)
  }
  if (jobs.length === 0 || !(await isGone(context, PROJECT, parent, project))) return
  for (const job of jobs) await removeJob(context, job, held)
}

/** It rejects as soon as a change of the phone waits: that one goes first. */
export async function prune(context: SyncContext): Promise<void> {
  await confirmQuiet()
  const held = await listAsidePlaces()
  const { arrived } = await context.records.organisationNow()
  const parent = await findProjects(context)
  const folders = await listCloudFolders(context, PROJECT, parent)
  for (const project of await listPhoneProjects()) {
    if (!isSharedWith(project, context.organisation) || !(project.identity in arrived)) continue
    const found = folders.find(({ identity }) => identity === project.identity)
    if (found) {
      await pruneJobs(context, found, project, held)
      continue
    }
    if (isHeld(project, held)) {
      await pruneHeldProject(context, parent, project, held)
      continue
    }
    const jobs = await listPhoneJobs(project)
    const areSettled = await Promise.all(jobs.map(job => hasArrived(context, job)))
    if (areSettled.includes(false)) continue
    if (!(await isGone(context, PROJECT, parent, project))) continue
    await followCurrentJob(() => recycleProjects([project.name], confirm(context)))
    logInfo(`Deleted Project Due To Non Existance in Cloud:: ${project.name}`)
  }
}
