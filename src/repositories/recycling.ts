// What is thrown away goes to the recycle bin, which is laid out like the projects.
import { ActionFileType, FileFolderType, QueueActionType, UserAction } from '../core/constants'
import { MarvexFileManager } from '../storage/fileManager'
import { filePlaces, recycledFilePlaces } from '../storage/filePlaces'
import { inOneStep, type StorageManager } from '../storage/storageManager'
import { makeWay, makeWayForJob, placesOf } from './binPlaces'
import { renameInTurn } from './copying'
import { type ChangeWatch, changeInGroups, type Progress } from './inGroups'
import type { JobPath } from './jobFiles'
import { refuseInUse } from './jobsInUse'
import { changeSettingsInTurn } from './projectSettings'
import { fileChange } from './queuedFiles'
import { type FromCloud, queueChange } from './queueLog'

const { PROJECTSETTING, RESTOREPROJECTSETTING } = ActionFileType

/** Saves, copies and renames that run are done before, and all changes are made together. */
export const moveInTurn = (move: (storage: StorageManager) => Promise<void>): Promise<void> =>
  renameInTurn(() => changeSettingsInTurn(() => inOneStep(move)))

type Move = readonly [from: string, to: string]

/** Each takes the place of an older one of its name, unless the step has made their places free. */
export async function replaceEach(
  storage: StorageManager,
  moves: readonly Move[],
  areFree = false,
): Promise<void> {
  const areTaken = areFree
    ? []
    : await Promise.all(moves.map(([, to]) => MarvexFileManager.folderExists(to)))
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

type Join = (storage: StorageManager, from: string, to: string) => Promise<void>

/** What a folder holds joins what the other does, and replaces only files of the same names. */
async function joinFolder(
  storage: StorageManager,
  from: string,
  to: string,
  joinInner: Join = joinFolder,
): Promise<void> {
  if (!(await MarvexFileManager.folderExists(to))) return storage.changer.moveFileOrFolder(from, to)
  for (const { name } of await MarvexFileManager.getFolderList(from)) {
    await joinInner(storage, `${from}/${name}`, `${to}/${name}`)
  }
  const files = await MarvexFileManager.getFileList(from)
  await replaceEach(
    storage,
    files.map(({ name }) => [`${from}/${name}`, `${to}/${name}`]),
  )
  await storage.changer.deleteFileOrFolder(from)
}

/** A job joins its results that were thrown away before. */
const recycleJob: Join = async (storage, live, recycled) =>
  (await makeWay(storage, 'job', live, recycled))
    ? storage.changer.moveFileOrFolder(live, recycled)
    : joinFolder(storage, live, recycled)

/** A project joins what the bin holds of it. */
export const recycleProjects = (names: readonly string[], fromCloud?: FromCloud): Promise<void> =>
  moveEach(names, ProjectName =>
    moveInTurn(async storage => {
      refuseInUse({ ProjectName }, !fromCloud)
      const [live, recycled] = placesOf('project', { ProjectName })
      if (await makeWay(storage, 'project', live, recycled)) {
        await storage.changer.moveFileOrFolder(live, recycled)
      } else {
        await joinFolder(storage, live, recycled, recycleJob)
      }
      if (fromCloud) await fromCloud(storage)
      else await queueChange(folderDeletion(UserAction.DELETE_CLOUD_PROJECT, live), storage)
    }),
  )

/** Lets a project be made anew for what comes back without it. */
async function keepSettings(
  storage: StorageManager,
  ProjectName: string,
  isFree: boolean,
): Promise<void> {
  const live = filePlaces[PROJECTSETTING]!({ ProjectName })
  const recycled = recycledFilePlaces[RESTOREPROJECTSETTING]!({ ProjectName })
  if (!isFree && (await MarvexFileManager.folderExists(recycled))) return
  if (await MarvexFileManager.folderExists(live)) await storage.changer.copyFile(live, recycled)
}

export const recycleJobs = (
  ProjectName: string,
  names: readonly string[],
  fromCloud?: FromCloud,
): Promise<void> =>
  moveEach(names, ProfileName =>
    moveInTurn(async storage => {
      refuseInUse({ ProjectName, ProfileName }, !fromCloud)
      const job = { ProjectName, ProfileName }
      const [live, recycled] = placesOf('job', job)
      const isFree = await makeWay(storage, 'project', ...placesOf('project', job))
      await keepSettings(storage, ProjectName, isFree)
      if (isFree) await storage.changer.moveFileOrFolder(live, recycled)
      else await recycleJob(storage, live, recycled)
      if (fromCloud) await fromCloud(storage)
      else await queueChange(folderDeletion(UserAction.DELETE_CLOUD_JOB, live), storage)
    }),
  )

/** `names`: as of their records, without ".json". */
export const recycleResults = (
  job: JobPath,
  names: readonly string[],
  watch?: ChangeWatch,
  fromCloud?: FromCloud,
): Promise<void> =>
  changeInGroups(
    names,
    RESULTS_AT_ONCE,
    group =>
      renameInTurn(() =>
        inOneStep(async storage => {
          if (fromCloud) await fromCloud(storage)
          const results = group.map(TestResultName => ({ ...job, TestResultName }))
          const moves = results.map(result => placesOf('result', result))
          await replaceEach(storage, moves, await makeWayForJob(storage, job))
          for (const result of fromCloud ? [] : results) {
            const { DELETED } = QueueActionType
            await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, result, DELETED), storage)
          }
        }),
      ),
    watch,
  )
