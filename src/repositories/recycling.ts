// What is thrown away goes to the recycle bin, which is laid out like the projects.
import { ActionFileType, FileFolderType, QueueActionType, UserAction } from '../core/constants'
import type { ProjectProfileModel } from '../core/records'
import { convertJobToProfile } from '../storage/envelopes'
import { MarvexFileManager } from '../storage/fileManager'
import { filePlaces, itemPlaces, recycledFilePlaces } from '../storage/filePlaces'
import { type ParentModal, Path } from '../storage/paths'
import { inOneStep, type StorageManager } from '../storage/storageManager'
import { renameInTurn } from './copying'
import { type ChangeWatch, changeInGroups, type Progress } from './inGroups'
import { changeJobInTurn, type JobPath } from './jobFiles'
import { refuseInUse } from './jobsInUse'
import { changeSettingsInTurn } from './projectSettings'
import { fileChange } from './queuedFiles'
import { queueChange } from './queueLog'

const { JOBSETTING, PROJECTSETTING, TESTRESULT } = ActionFileType
const { RECYCLEDJOBS, RECYCLEDPROJECTS, RECYCLEDTESTRESULT } = ActionFileType
const { RESTOREJOBSETTING, RESTOREPROJECTSETTING } = ActionFileType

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

type Move = readonly [from: string, to: string]

/** Each takes the place of an older one of its name. */
export async function replaceEach(storage: StorageManager, moves: readonly Move[]): Promise<void> {
  const areTaken = await Promise.all(moves.map(([, to]) => MarvexFileManager.folderExists(to)))
  for (const [index, [from, to]] of moves.entries()) {
    if (areTaken[index]) await storage.changer.deleteFileOrFolder(to)
    await storage.changer.moveFileOrFolder(from, to)
  }
}

export const folderDeletion = (UserAction: UserAction, Path: string) => ({
  Type: FileFolderType.FOLDER,
  Action: QueueActionType.DELETED,
  UserAction,
  Path,
})

/** How many results move in one step. */
export const RESULTS_AT_ONCE = 500

export const moveEach = (
  names: readonly string[],
  move: (name: string) => Promise<void>,
  onProgress?: Progress,
): Promise<void> => changeInGroups(names, 1, ([name]) => move(name!), { onProgress })

/** Undefined when the bin has no sound record of it. */
export async function readRecycledJob(job: JobPath): Promise<ProjectProfileModel | undefined> {
  const recycled = recycledFilePlaces[RESTOREJOBSETTING]!(job)
  if (!(await MarvexFileManager.folderExists(recycled))) return undefined
  const text = await MarvexFileManager.readFile(recycled)
  try {
    return convertJobToProfile(text, JOBSETTING).Data
  } catch {
    // It must not keep anything else from being saved or thrown away.
    return undefined
  }
}

/**
 * A job takes the place of an older one of its name. One that had come back for some of its results
 * joins the others, which are still in the bin.
 */
async function recycleJob(storage: StorageManager, job: JobPath): Promise<void> {
  const [live, recycled] = placesOf('job', job)
  const older = await readRecycledJob(job)
  const isSame = older?.Id && older.Id === (await storage.readIfSound(JOBSETTING, job))?.Id
  if (!isSame) return replaceEach(storage, [[live, recycled]])
  const { getFileList } = MarvexFileManager
  const results = (await getFileList(`${live}/${Path.TestResultsPath}`)).map(
    ({ name }) => `${Path.TestResultsPath}/${name}`,
  )
  const parts = [...(await getFileList(live)).map(({ name }) => name), ...results]
  await replaceEach(
    storage,
    parts.map(part => [`${live}/${part}`, `${recycled}/${part}`]),
  )
  await storage.changer.deleteFileOrFolder(live)
}

/** A project joins what the bin holds under its name, and replaces the jobs that both have. */
export const recycleProjects = (names: readonly string[]): Promise<void> =>
  moveEach(names, ProjectName =>
    moveInTurn(async storage => {
      refuseInUse({ ProjectName })
      const [live, recycled] = placesOf('project', { ProjectName })
      if (await MarvexFileManager.folderExists(recycled)) {
        for (const { name } of await MarvexFileManager.getFolderList(live)) {
          await recycleJob(storage, { ProjectName, ProfileName: name })
        }
        const files = await MarvexFileManager.getFileList(live)
        await replaceEach(
          storage,
          files.map(({ name }) => [`${live}/${name}`, `${recycled}/${name}`]),
        )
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
      refuseInUse({ ProjectName, ProfileName })
      const job = { ProjectName, ProfileName }
      await keepSettings(storage, ProjectName)
      await recycleJob(storage, job)
      const [live] = placesOf('job', job)
      await queueChange(folderDeletion(UserAction.DELETE_CLOUD_JOB, live), storage)
    }),
  )

/** `names`: as of their records, without ".json". */
export const recycleResults = (
  job: JobPath,
  names: readonly string[],
  watch?: ChangeWatch,
): Promise<void> =>
  changeInGroups(
    names,
    RESULTS_AT_ONCE,
    group =>
      changeJobInTurn(() =>
        inOneStep(async storage => {
          const results = group.map(TestResultName => ({ ...job, TestResultName }))
          await replaceEach(
            storage,
            results.map(result => placesOf('result', result)),
          )
          for (const result of results) {
            const { DELETED } = QueueActionType
            await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, result, DELETED), storage)
          }
        }),
      ),
    watch,
  )
