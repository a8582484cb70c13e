// What is thrown away goes to the recycle bin, which is laid out like the projects.
import { ActionFileType, FileFolderType, QueueActionType, UserAction } from '../core/constants'
import { MarvexFileManager } from '../storage/fileManager'
import { filePlaces, itemPlaces, recycledFilePlaces } from '../storage/filePlaces'
import type { ParentModal } from '../storage/paths'
import { inOneStep, type StorageManager } from '../storage/storageManager'
import { renameInTurn } from './copying'
import { changeJobInTurn, type JobPath } from './jobFiles'
import { changeSettingsInTurn } from './projectSettings'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'

const { JOBSETTING, PROJECTSETTING, TESTRESULT } = ActionFileType
const { RECYCLEDJOBS, RECYCLEDPROJECTS, RECYCLEDTESTRESULT, RESTOREPROJECTSETTING } = ActionFileType

/** Where the items of a level lie, live and in the bin. */
const levels = {
  project: [itemPlaces[PROJECTSETTING]!, itemPlaces[RECYCLEDPROJECTS]!],
  job: [itemPlaces[JOBSETTING]!, itemPlaces[RECYCLEDJOBS]!],
  result: [itemPlaces[TESTRESULT]!, itemPlaces[RECYCLEDTESTRESULT]!],
} as const

export type Level = keyof typeof levels

export const placesOf = (level: Level, path: ParentModal) =>
  levels[level].map(place => place(path)) as [live: string, recycled: string]

/** Whoever saves, copies or renames is done, and all changes are made together. */
export const moveInTurn = (move: (storage: StorageManager) => Promise<void>): Promise<void> =>
  renameInTurn(() => changeSettingsInTurn(() => inOneStep(move)))

/** Takes the place of an older one of the same name. */
export async function replace(storage: StorageManager, from: string, to: string): Promise<void> {
  if (await MarvexFileManager.folderExists(to)) await storage.changer.deleteFileOrFolder(to)
  await storage.changer.moveFileOrFolder(from, to)
}

export const folderDeletion = (UserAction: UserAction, Path: string) => ({
  Type: FileFolderType.FOLDER,
  Action: QueueActionType.DELETED,
  UserAction,
  Path,
})

/** What cannot be moved stays whole where it is; it keeps none of the others back. */
export async function moveEach<T>(
  items: readonly T[],
  move: (item: T) => Promise<void>,
): Promise<void> {
  const failures: unknown[] = []
  for (const item of items) await move(item).catch(error => failures.push(error))
  if (failures.length > 0) throw failures[0]
}

/** How many results move in one step: thousands would take minutes one by one. */
const GROUP = 100

/** What fails in a group is tried one by one. */
export async function moveInGroups(
  names: readonly string[],
  move: (group: readonly string[]) => Promise<void>,
  size = GROUP,
): Promise<void> {
  const groups: string[][] = []
  for (let start = 0; start < names.length; start += size) {
    groups.push(names.slice(start, start + size))
  }
  await moveEach(groups, group =>
    move(group).catch(error => {
      if (group.length === 1) throw error
      return moveInGroups(group, move, 1)
    }),
  )
}

/** A project joins what the bin holds under its name, and replaces the jobs that both have. */
export const recycleProjects = (names: readonly string[]): Promise<void> =>
  moveEach(names, ProjectName =>
    moveInTurn(async storage => {
      const [live, recycled] = placesOf('project', { ProjectName })
      if (await MarvexFileManager.folderExists(recycled)) {
        const folders = await MarvexFileManager.getFolderList(live)
        const files = await MarvexFileManager.getFileList(live)
        for (const { name } of [...folders, ...files]) {
          await replace(storage, `${live}/${name}`, `${recycled}/${name}`)
        }
        await storage.changer.deleteFileOrFolder(live)
      } else {
        await storage.changer.moveFileOrFolder(live, recycled)
      }
      await queueChange(folderDeletion(UserAction.DELETE_CLOUD_PROJECT, live), storage)
    }),
  )

/** Lets a project be made anew for what comes back without it. */
async function keepSettings(storage: StorageManager, ProjectName: string): Promise<void> {
  const live = filePlaces[PROJECTSETTING]!({ ProjectName })
  const recycled = recycledFilePlaces[RESTOREPROJECTSETTING]!({ ProjectName })
  if (await MarvexFileManager.folderExists(recycled)) return
  if (await MarvexFileManager.folderExists(live)) await storage.changer.copyFile(live, recycled)
}

export const recycleJobs = (ProjectName: string, names: readonly string[]): Promise<void> =>
  moveEach(names, ProfileName =>
    moveInTurn(async storage => {
      const [live, recycled] = placesOf('job', { ProjectName, ProfileName })
      await keepSettings(storage, ProjectName)
      await replace(storage, live, recycled)
      await queueChange(folderDeletion(UserAction.DELETE_CLOUD_JOB, live), storage)
    }),
  )

/** `names`: as of their records, without ".json". */
export const recycleResults = (job: JobPath, names: readonly string[]): Promise<void> =>
  moveInGroups(names, group =>
    changeJobInTurn(() =>
      inOneStep(async storage => {
        for (const TestResultName of group) {
          const path = { ...job, TestResultName }
          const deletion = fileChange(UserAction.UPLOAD_TEST_RESULT, path, QueueActionType.DELETED)
          await replace(storage, ...placesOf('result', path))
          await queueChange(deletion, storage)
        }
      }),
    ),
  )
