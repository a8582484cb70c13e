// Projects and jobs as they lie on the phone. The sync treats both alike: a folder with settings in it.
import { ActionFileType, UserAction } from '../core/constants'
import { setCurrentProfile } from '../core/currentProfile'
import { Name } from '../core/names'
import { inGroups } from '../repositories/inGroups'
import { isCurrentJob, type JobPath, noteArrival, withNamesOf } from '../repositories/jobFiles'
import { updateLabelFiles } from '../repositories/labelFiles'
import { fileChange } from '../repositories/queuedFiles'
import type { QueuedChange } from '../repositories/queueLog'
import { removeFileExtension } from '../repositories/resultNames'
import { convertJobToProfile, type Envelope } from '../storage/envelopes'
import { MarvexFileManager } from '../storage/fileManager'
import { restoreSanitizedFileName } from '../storage/fileNames'
import { Extension, Path } from '../storage/paths'
import type { StorageManager } from '../storage/storageManager'
import type { Settings } from './joinSettings'

export interface Level {
  /** The file of its settings. */
  file: string
  identity: 'projectId' | 'Id'
  /** When its settings were last changed. */
  time: 'projectModificationTime' | 'jobModificationTime'
}

export const PROJECT: Level = {
  file: Name.Projectsettings,
  identity: 'projectId',
  time: 'projectModificationTime',
}
export const JOB: Level = { file: Name.Jobsettings, identity: 'Id', time: 'jobModificationTime' }

/** A job's begins with that of its project: one that was brought back elsewhere is another one. */
export const joinIdentity = (project: string, job?: string): string =>
  job ? `${project}/${job}` : project

export interface PhoneFolder {
  name: string
  /** Below the app folder. */
  path: string
  identity: string
  envelope: Envelope<Settings>
}

export const parseSettings = (text: string): Envelope<Settings> | undefined => {
  try {
    const envelope = JSON.parse(text)
    return typeof envelope?.Data === 'object' && envelope.Data ? envelope : undefined
  } catch {
    return undefined
  }
}

async function readFolder(
  level: Level,
  path: string,
  project?: string,
): Promise<PhoneFolder | undefined> {
  const file = `${path}/${level.file}`
  if (!(await MarvexFileManager.folderExists(file))) return undefined
  const envelope = parseSettings(await MarvexFileManager.readFile(file))
  const own = envelope?.Data[level.identity]
  if (!envelope || typeof own !== 'string' || !own) return undefined
  const name = path.slice(path.lastIndexOf('/') + 1)
  const identity = project ? joinIdentity(project, own) : own
  return { name, path, identity, envelope }
}

/** Undefined when it is gone, or its settings are lost or broken. */
export async function readPhoneFolder(
  level: Level,
  path: string,
): Promise<PhoneFolder | undefined> {
  if (level === PROJECT) return readFolder(level, path)
  const project = await readFolder(PROJECT, path.slice(0, path.lastIndexOf('/')))
  return project && readFolder(level, path, project.identity)
}

/** How many are read at once. */
const GROUP = 25

async function listPhoneFolders(
  level: Level,
  parent: string,
  project?: string,
): Promise<PhoneFolder[]> {
  if (!(await MarvexFileManager.folderExists(parent))) return []
  const folders = await MarvexFileManager.getFolderList(parent)
  const read = ({ name }: { name: string }) => readFolder(level, `${parent}/${name}`, project)
  const found = await inGroups(folders, GROUP, read)
  return found.filter(folder => folder !== undefined)
}

export const placeOfProject = (name: string): string => `${Path.ProjectBasePath}/${name}`

/** A name that no project can have is that of something else, such as a copy that is being made. */
const isProject = ({ name }: PhoneFolder): boolean =>
  !name.startsWith('.') && name !== Name.DefaultProjectName

/** All that are shared, or could be. */
export const listPhoneProjects = async (): Promise<PhoneFolder[]> =>
  (await listPhoneFolders(PROJECT, Path.ProjectBasePath)).filter(isProject)

export const listPhoneJobs = ({ path, identity }: PhoneFolder): Promise<PhoneFolder[]> =>
  listPhoneFolders(JOB, path, identity)

const isResultFile = (name: string): boolean =>
  name.endsWith(Extension.JSON) && !name.startsWith('.')

/** Names of the files in which a job has its results, live or in the bin. Other things may lie beside them. */
export async function listResultNames(job: string): Promise<string[]> {
  const files = await MarvexFileManager.getFileList(`${job}/${Path.TestResultsPath}`)
  return files.map(({ name }) => name).filter(isResultFile)
}

/** Whether a project belongs to an organisation, or may still get to. */
export const isSharedWith = ({ envelope }: PhoneFolder, organisation: string): boolean => {
  const { doNotSync, organisation: own } = envelope.Data
  return doNotSync !== true && (own === undefined || own === organisation)
}

export const jobPathOf = (folder: string): JobPath => {
  const [, ProjectName = '', ProfileName = ''] = folder.split('/')
  return { ProjectName, ProfileName }
}

/** For the queue: a result by the name of its file. */
export const uploadOf = (job: string, file: string): QueuedChange => {
  const TestResultName = removeFileExtension(restoreSanitizedFileName(file))
  return fileChange(UserAction.UPLOAD_TEST_RESULT, { ...jobPathOf(job), TestResultName })
}

/** In a step; for jobs with all that hangs on their settings. */
export async function writeSettings(
  level: Level,
  folder: string,
  envelope: Envelope<Settings>,
  storage: StorageManager,
): Promise<void> {
  if (level === PROJECT) return storage.changer.writeFile(`${folder}/${level.file}`, envelope)
  const path = jobPathOf(folder)
  const Data = {
    ...envelope.Data,
    JobName: path.ProfileName,
    Project: { ...(envelope.Data.Project as Settings | undefined), Name: path.ProjectName },
  }
  const text = JSON.stringify({ ...envelope, Data })
  const job = withNamesOf(path, convertJobToProfile(text, ActionFileType.JOBSETTING).Data)
  noteArrival(job.Id, path)
  await storage.changer.writeText(`${folder}/${level.file}`, text)
  await updateLabelFiles(storage, job)
  storage.changer.afterwards(() => {
    if (isCurrentJob(path)) setCurrentProfile(job)
  })
}
