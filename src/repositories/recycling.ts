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

const placesOf = (level: keyof typeof levels, path: ParentModal) =>
  levels[level].map(place => place(path)) as [live: string, recycled: string]

/** Takes the place of an older one of the same name. */
async function replace(storage: StorageManager, from: string, to: string): Promise<void> {
  if (await MarvexFileManager.folderExists(to)) await storage.changer.deleteFileOrFolder(to)
  await storage.changer.moveFileOrFolder(from, to)
}

const folderDeletion = (UserAction: UserAction, Path: string) => ({
  Type: FileFolderType.FOLDER,
  Action: QueueActionType.DELETED,
  UserAction,
  Path,
})

/** What cannot be moved stays whole where it is; it keeps none of the others back. */
async function moveEach<T>(items: readonly T[], move: (item: T) => Promise<void>): Promise<void> {
  const failures: unknown[] = []
  for (const item of items) await move(item).catch(error => failures.push(error))
  if (failures.length > 0) throw failures[0]
}

/** How many results move in one step: thousands would take minutes one by one. */
const GROUP = 100

/** A project joins what the bin holds under its name, and replaces the jobs that both have. */
export const recycleProjects = (names: readonly string[]): Promise<void> =>
  moveEach(names, ProjectName =>
    renameInTurn(() =>
      changeSettingsInTurn(() =>
        inOneStep(async storage => {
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
      ),
    ),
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
    renameInTurn(() =>
      inOneStep(async storage => {
        const [live, recycled] = placesOf('job', { ProjectName, ProfileName })
        await keepSettings(storage, ProjectName)
        await replace(storage, live, recycled)
        await queueChange(folderDeletion(UserAction.DELETE_CLOUD_JOB, live), storage)
      }),
    ),
  )

const recycleTogether = (job: JobPath, names: readonly string[]): Promise<void> =>
  changeJobInTurn(() =>
    inOneStep(async storage => {
      for (const TestResultName of names) {
        const path = { ...job, TestResultName }
        const deletion = fileChange(UserAction.UPLOAD_TEST_RESULT, path, QueueActionType.DELETED)
        await replace(storage, ...placesOf('result', path))
        await queueChange(deletion, storage)
      }
    }),
  )

/** `names`: as of their records, without ".json". */
export async function recycleResults(
  job: JobPath,
  names: readonly string[],
  groupSize = GROUP,
): Promise<void> {
  const groups: string[][] = []
  for (let start = 0; start < names.length; start += groupSize) {
    groups.push(names.slice(start, start + groupSize))
  }
  await moveEach(groups, group =>
    recycleTogether(job, group).catch(error => {
      if (group.length === 1) throw error
      return recycleResults(job, group, 1)
    }),
  )
}
