// A project or a job is renamed in one step: its folder, the names in its files, and what the cloud has
// to follow.
import { ActionFileType, FileFolderType, QueueActionType, UserAction } from '../core/constants'
import { itemPlaces } from '../storage/filePlaces'
import { inOneStep, StorageManager } from '../storage/storageManager'
import { renameInTurn } from './copying'
import { inGroups } from './inGroups'
import { type JobPath, listJobs, noteRename } from './jobFiles'
import { changeSettingsInTurn, readProjectSettings } from './projectSettings'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'

const { JOBSETTING, PROJECTSETTING } = ActionFileType
const { CREATE_CLOUD_JOB, CREATE_CLOUD_PROJECT } = UserAction
const { MODIFIED } = QueueActionType

/** False when there is no such folder. */
const isThere = (kind: ActionFileType, path: Partial<JobPath>): Promise<boolean> =>
  new StorageManager().folderExists(kind, path)

/** The cloud hears of the folder first: what follows lies under its new name. */
async function renameFolder(
  storage: StorageManager,
  kind: typeof JOBSETTING | typeof PROJECTSETTING,
  path: Partial<JobPath>,
  NewFolderName: string,
): Promise<void> {
  await storage.renameFileOrFolder(kind, path, NewFolderName)
  const change = {
    Type: FileFolderType.FOLDER,
    Action: MODIFIED,
    UserAction: kind === JOBSETTING ? CREATE_CLOUD_JOB : CREATE_CLOUD_PROJECT,
    Path: itemPlaces[kind]!(path),
    NewFolderName,
  }
  await queueChange(change, storage)
}

interface Move {
  from: JobPath
  to: JobPath
}

/** How many jobs are read at once. */
const GROUP = 25

/**
 * Gives jobs whose folders move their new names; a lost or broken record stays as it is. The answer has
 * whatever still comes for the jobs find them.
 */
async function renameRecords(storage: StorageManager, moves: readonly Move[]): Promise<() => void> {
  const jobs = await inGroups(moves, GROUP, ({ from }) => storage.readIfSound(JOBSETTING, from))
  for (const [index, { to }] of moves.entries()) {
    const job = jobs[index]
    if (!job) continue
    const Project = { ...job.Project, Name: to.ProjectName }
    await storage.writeFile({ ...job, ProfileName: to.ProfileName, Project }, JOBSETTING, to)
    await queueChange(fileChange(CREATE_CLOUD_JOB, to, MODIFIED), storage)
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
): Promise<boolean> =>
  renameInTurn(async () => {
    const from = { ProjectName, ProfileName: oldName }
    if (!(await isThere(JOBSETTING, from))) return false
    const note = await inOneStep(async storage => {
      await renameFolder(storage, JOBSETTING, from, newName)
      return renameRecords(storage, [{ from, to: { ProjectName, ProfileName: newName } }])
    })
    note()
    return true
  })

/** False when there is no project of the old name. */
export const renameProject = (newName: string, oldName: string): Promise<boolean> =>
  renameInTurn(() =>
    changeSettingsInTurn(async () => {
      const [from, to] = [{ ProjectName: oldName }, { ProjectName: newName }]
      if (!(await isThere(PROJECTSETTING, from))) return false
      const settings = await readProjectSettings(oldName)
      const jobs = await listJobs(oldName)
      const note = await inOneStep(async storage => {
        await renameFolder(storage, PROJECTSETTING, from, newName)
        const stamped = { ...settings, projectModificationTime: Date.now() }
        await storage.writeFile(stamped, PROJECTSETTING, to)
        await queueChange(fileChange(CREATE_CLOUD_PROJECT, to, MODIFIED), storage)
        const moves = jobs.map(job => ({ from: job, to: { ...job, ...to } }))
        return renameRecords(storage, moves)
      })
      note()
      return true
    }),
  )
