// The records of jobs: where they lie, also after a rename, and how they are changed.
import { ActionFileType, LogCategory } from '../core/constants'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { logError, toJson } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { compareNames } from '../i18n/nameOrder'
import { oneAtATime } from '../platform/oneAtATime'
import { StorageManager } from '../storage/storageManager'
import { inGroups } from './inGroups'

export interface JobPath {
  ProjectName: string
  ProfileName: string
}

export interface ResultPath extends JobPath {
  TestResultName: string
}

/** Where renamed jobs have gone, by identity and old names: those may be another job's by now. */
const renamed = new Map<string, JobPath>()
let renames = 0

const keyOf = (Id: string | undefined, { ProjectName, ProfileName }: JobPath): string =>
  JSON.stringify([Id, ProjectName, ProfileName])

function follow(Id: string | undefined, path: JobPath): JobPath {
  const next = renamed.get(keyOf(Id, path))
  return next ? follow(Id, next) : path
}

/**
 * Where a job lies now. A record that was taken before the job or its project was renamed, as that of a
 * running test, still has the old names.
 */
export const pathOfJob = ({
  Id,
  Project,
  ProfileName,
}: Pick<ProjectProfileModel, 'Id' | 'Project' | 'ProfileName'>): JobPath =>
  follow(Id, { ProjectName: Project.Name, ProfileName })

export function isCurrentJob({ ProjectName, ProfileName }: JobPath): boolean {
  const current = pathOfJob(CurrentProfile)
  return current.ProjectName === ProjectName && current.ProfileName === ProfileName
}

/**
 * The lock for whatever changes a job or moves it. Its holder asks only then where the job lies,
 * and takes what stays from the job as it is then, or the file would get back what another change has
 * just replaced.
 */
export const changeJobInTurn = oneAtATime()

/** A job's folders say what it is called and to which project it belongs, whatever its record says. */
export const withNamesOf = (
  { ProjectName: Name, ProfileName }: JobPath,
  job: ProjectProfileModel,
): ProjectProfileModel => ({ ...job, ProfileName, Project: { ...job.Project, Name } })

export async function readJob(path: JobPath): Promise<ProjectProfileModel> {
  const before = renames
  const job = await new StorageManager().readFile(ActionFileType.JOBSETTING, path)
  // What is found there has not gone, or has come back; unless it went while it was read.
  if (renames === before) renamed.delete(keyOf(job.Id, path))
  return withNamesOf(path, job)
}

/** Has whatever still comes for a renamed job find it. */
export function noteRename(Id: string | undefined, from: JobPath, to: JobPath): void {
  // The record in use knows what a lost file does not say.
  const known = Id ?? (isCurrentJob(from) ? CurrentProfile.Id : undefined)
  // A new job has no identity yet, and must not be taken for this one.
  if (!known) return
  renames++
  renamed.set(keyOf(known, from), to)
  // It may have come back to a name that it had before.
  renamed.delete(keyOf(known, to))
}

/** For a job that comes from elsewhere: what is there has not gone. */
export function noteArrival(Id: string | undefined, path: JobPath): void {
  renames++
  renamed.delete(keyOf(Id, path))
}

interface ChangeOptions {
  /** The app goes on with the old job until the new one is on disk. */
  isWrittenFirst?: boolean
  /** Writes the job, and may add to its record what a saved job has. */
  write?: (job: ProjectProfileModel) => Promise<unknown>
}

/** Counts the changes: one that is written late is not made again over a later one. */
let changes = 0

const writeJob = (job: ProjectProfileModel): Promise<unknown> =>
  new StorageManager().writeFile(job, ActionFileType.JOBSETTING, pathOfJob(job))

/** Undefined for a job that has no sound file. */
async function findJob(path: JobPath): Promise<ProjectProfileModel | undefined> {
  const isSound = await new StorageManager().readIfSound(ActionFileType.JOBSETTING, path)
  return isSound && readJob(path)
}

/** The record that the app has built in was never stored, and must not replace the job of its name. */
async function adoptStoredJob(): Promise<void> {
  if (CurrentProfile.Id) return
  const stored = await findJob(pathOfJob(CurrentProfile))
  if (stored?.Id && isCurrentJob(pathOfJob(stored))) setCurrentProfile(stored)
}

/**
 * Changes a job in its file, and in the app's record whenever it is the current one. Of a job whose
 * file is gone, `known` is written. A change that is made twice must be the same as once.
 */
export async function changeJob(
  known: ProjectProfileModel,
  change: (job: ProjectProfileModel) => ProjectProfileModel,
  { isWrittenFirst = false, write = writeJob }: ChangeOptions = {},
): Promise<void> {
  const number = ++changes
  const isCurrent = () => isCurrentJob(pathOfJob(known))
  // The app does not wait for its turn to write.
  const isMade = !isWrittenFirst && isCurrent()
  if (isMade) setCurrentProfile(change(CurrentProfile))
  // The job may have been read anew in the meantime, and lack the change.
  const renew = () => (isMade && number < changes ? CurrentProfile : change(CurrentProfile))
  await changeJobInTurn(async () => {
    if (isCurrent()) await adoptStoredJob()
    const path = pathOfJob(known)
    // What was saved before this may have come into the job only now.
    const changed = isCurrent() ? renew() : change((await findJob(path)) ?? known)
    const job = withNamesOf(path, changed)
    await write(job)
    // Another job may have become the current one in the meantime, or this one have been changed again.
    if (!isCurrent()) return
    const { Id, IsLock, createdBy, ModifiedOn, jobModificationTime } = job
    const written = { Id, IsLock, createdBy, ModifiedOn, jobModificationTime }
    setCurrentProfile({ ...renew(), ...written })
  })
}

/** An empty folder is no job. One that has lost its record still has labels or results. */
async function isJob(path: JobPath): Promise<boolean> {
  const storage = new StorageManager()
  if (await storage.folderExists(ActionFileType.JOBSETTINGSFILE, path)) return true
  if (await storage.folderExists(ActionFileType.TESTRESULTFOLDER, path)) return true
  return (await storage.getFileList(ActionFileType.JOBSETTING, path)).length > 0
}

async function listFolders(ProjectName: string): Promise<JobPath[]> {
  const folders = await new StorageManager().getFolderList(ActionFileType.JOBSETTING, {
    ProjectName,
  })
  return folders
    .map(({ name }) => ({ ProjectName, ProfileName: name }))
    .sort((left, right) => compareNames(left.ProfileName, right.ProfileName))
}

/** Where the jobs of a project lie, by name. */
export async function listJobs(ProjectName: string): Promise<JobPath[]> {
  const paths = await listFolders(ProjectName)
  const areJobs = await Promise.all(paths.map(isJob))
  return paths.filter((_, i) => areJobs[i])
}

/** How many jobs are read at once. */
const GROUP = 25

/** What the files of jobs say; undefined for a lost or broken one. */
export const readSoundRecords = (
  paths: readonly JobPath[],
): Promise<(ProjectProfileModel | undefined)[]> =>
  inGroups(paths, GROUP, path => new StorageManager().readIfSound(ActionFileType.JOBSETTING, path))

export interface ListedJob extends JobPath {
  /** Undefined when its file is lost, broken, or cannot be read just now. */
  record?: ProjectProfileModel
}

async function readListedJob(path: JobPath): Promise<ListedJob[]> {
  try {
    return [{ ...path, record: await readJob(path) }]
  } catch (error) {
    if (!(await isJob(path))) return []
    logError(`The job ${toJson(path)} cannot be read`, LogCategory.DATABASE, error)
    return [{ ...path, record: undefined }]
  }
}

/** All jobs of a project; one that cannot be read must not be missing, for its results are there. */
export const readListedJobs = async (projectName: string): Promise<ListedJob[]> =>
  (await Promise.all((await listFolders(projectName)).map(readListedJob))).flat()

/** The records of a project's jobs, without those that cannot be read. */
export const readJobs = async (projectName: string): Promise<ProjectProfileModel[]> =>
  (await readListedJobs(projectName)).flatMap(({ record }) => record ?? [])
