// A project or a job is renamed in one step: its folder, the names in its files, and what the cloud has
// to follow.
import { ActionFileType, FileFolderType, QueueActionType, UserAction } from '../core/constants'
import { MarvexFileManager } from '../storage/fileManager'
import { itemPlaces } from '../storage/filePlaces'
import { inOneStep, StorageManager } from '../storage/storageManager'
import { renameInBin } from './binPlaces'
import { renameInTurn } from './copying'
import { type JobPath, listJobs, noteRename, readSoundRecords } from './jobFiles'
import { changeSettingsInTurn, readProjectSettings } from './projectSettings'
import { fileChange } from './queuedFiles'
import { type FromCloud, noteRenameFromCloud, queueChange } from './queueLog'

const { JOBSETTING, PROJECTSETTING } = ActionFileType
const { CREATE_CLOUD_JOB, CREATE_CLOUD_PROJECT } = UserAction
const { MODIFIED } = QueueActionType

/** Without a job it is the project's. */
type FolderPath = Pick<JobPath, 'ProjectName'> & Partial<JobPath>

export interface Rename {
  from: FolderPath
  to: FolderPath
}

const kindOf = ({ ProfileName }: FolderPath) => (ProfileName ? JOBSETTING : PROJECTSETTING)

const isThere = (path: FolderPath): Promise<boolean> =>
  new StorageManager().folderExists(kindOf(path), path)

/** Tells the next start of the last rename, should the app end before all that remember names heard of it. */
const LAST_RENAME = '.lastRename.json'

/** Undefined when there was none, or the old name is in use again. */
export async function findLastRename(): Promise<Rename | undefined> {
  if (!(await MarvexFileManager.folderExists(LAST_RENAME))) return undefined
  const rename: Rename = JSON.parse(await MarvexFileManager.readFile(LAST_RENAME))
  return (await isThere(rename.from)) ? undefined : rename
}

/** The cloud hears of the folder first: what follows lies under its new name. */
async function renameFolder(
  storage: StorageManager,
  { from, to }: Rename,
  fromCloud?: FromCloud,
): Promise<void> {
  const kind = kindOf(from)
  const NewFolderName = to.ProfileName ?? to.ProjectName
  await storage.renameFileOrFolder(kind, from, NewFolderName)
  await renameInBin(storage, from, to)
  const change = {
    Type: FileFolderType.FOLDER,
    Action: MODIFIED,
    UserAction: kind === JOBSETTING ? CREATE_CLOUD_JOB : CREATE_CLOUD_PROJECT,
    Path: itemPlaces[kind]!(from),
    NewFolderName,
  }
  if (fromCloud) {
    await fromCloud(storage)
    await noteRenameFromCloud(change.Path, NewFolderName, storage.changer)
  } else {
    await queueChange(change, storage)
  }
  await storage.changer.writeFile(LAST_RENAME, { from, to })
}

interface Move extends Rename {
  from: JobPath
  to: JobPath
}

/**
 * Gives jobs whose folders move their new names; a lost or broken record stays as it is. The answer has
 * whatever still comes for the jobs find them.
 */
async function renameRecords(
  storage: StorageManager,
  moves: readonly Move[],
  fromCloud?: FromCloud,
): Promise<() => void> {
  const jobs = await readSoundRecords(moves.map(({ from }) => from))
  for (const [index, { to }] of moves.entries()) {
    const job = jobs[index]
    if (!job) continue
    const Project = { ...job.Project, Name: to.ProjectName }
    const renamed = { ...job, ProfileName: to.ProfileName, Project }
    await storage.writeFile(renamed, JOBSETTING, to, Boolean(fromCloud))
    if (!fromCloud) await queueChange(fileChange(CREATE_CLOUD_JOB, to, MODIFIED), storage)
  }
  return () => {
    for (const [index, { from, to }] of moves.entries()) noteRename(jobs[index]?.Id, from, to)
  }
}

/** False when there is no job of the old name. */
export const renameJob = (
  newName: string,
  oldName: string,
  ProjectName: string,
  fromCloud?: FromCloud,
): Promise<boolean> =>
  renameInTurn(async () => {
    const from = { ProjectName, ProfileName: oldName }
    const move = { from, to: { ProjectName, ProfileName: newName } }
    if (!(await isThere(from))) return false
    const note = await inOneStep(async storage => {
      await renameFolder(storage, move, fromCloud)
      return renameRecords(storage, [move], fromCloud)
    })
    note()
    return true
  })

/** False when there is no project of the old name. */
export const renameProject = (
  newName: string,
  oldName: string,
  fromCloud?: FromCloud,
): Promise<boolean> =>
  renameInTurn(() =>
    changeSettingsInTurn(async () => {
      const [from, to] = [{ ProjectName: oldName }, { ProjectName: newName }]
      if (!(await isThere(from))) return false
      const settings = await readProjectSettings(oldName)
      const jobs = await listJobs(oldName)
      const note = await inOneStep(async storage => {
        await renameFolder(storage, { from, to }, fromCloud)
        if (!fromCloud) {
          const stamped = { ...settings, projectModificationTime: Date.now() }
          await storage.writeFile(stamped, PROJECTSETTING, to)
          await queueChange(fileChange(CREATE_CLOUD_PROJECT, to, MODIFIED), storage)
        }
        const moves = jobs.map(job => ({ from: job, to: { ...job, ...to } }))
        return renameRecords(storage, moves, fromCloud)
      })
      note()
      return true
    }),
  )
