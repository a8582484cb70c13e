// What is thrown away goes to the recycle bin, which is laid out like the projects.
import { ActionFileType, FileFolderType, QueueActionType, UserAction } from '../core/constants'
import { Name } from '../core/names'
import { MarvexFileManager } from '../storage/fileManager'
import { findFreeEnding } from '../storage/fileNames'
import { filePlaces, itemPlaces, recycledFilePlaces } from '../storage/filePlaces'
import type { ParentModal } from '../storage/paths'
import { inOneStep, type StorageManager } from '../storage/storageManager'
import { renameInTurn } from './copying'
import { type ChangeWatch, changeInGroups, type Progress } from './inGroups'
import type { JobPath } from './jobFiles'
import { refuseInUse } from './jobsInUse'
import { changeSettingsInTurn } from './projectSettings'
import { fileChange } from './queuedFiles'
import { type FromCloud, queueChange } from './queueLog'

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

/** Undefined for a text that is no record, as after a phone that died while it wrote. */
export function parseRecord(text: string): { Data: Record<string, unknown> } | undefined {
  try {
    const file = JSON.parse(text)
    return file.Data ? file : undefined
  } catch {
    return undefined
  }
}

const hasRecord = (job: string): Promise<boolean> =>
  MarvexFileManager.folderExists(`${job}/${Name.Jobsettings}`)

/** Rejects when the phone cannot tell. */
const readIdentity = async (job: string): Promise<unknown> =>
  (await hasRecord(job))
    ? parseRecord(await MarvexFileManager.readFile(`${job}/${Name.Jobsettings}`))?.Data.Id
    : undefined

/** False also for a job that has left something in the bin when it came back. */
async function isOtherJob(live: string, recycled: string): Promise<boolean> {
  if (!(await hasRecord(recycled))) return false
  const identity = await readIdentity(recycled)
  return !identity || identity !== (await readIdentity(live))
}

/**
 * Has another job of the name make way in the bin, as "Floor (2)": the newest keeps its name, by which a
 * late result looks for it. True when the place is free then.
 */
async function makeWay(storage: StorageManager, live: string, recycled: string): Promise<boolean> {
  if (!(await isOtherJob(live, recycled))) return false
  // A job that is called so may come along with its project, or be in the way when this one comes back.
  const ending = await findFreeEnding(async ending => {
    const places = [recycled, live].map(place => MarvexFileManager.folderExists(place + ending))
    return (await Promise.all(places)).includes(true)
  })
  await storage.changer.moveFileOrFolder(recycled, recycled + ending)
  return true
}

/** A job joins its results that were thrown away before. */
const recycleJob: Join = async (storage, live, recycled) =>
  (await makeWay(storage, live, recycled))
    ? storage.changer.moveFileOrFolder(live, recycled)
    : joinFolder(storage, live, recycled)

/** A project joins what the bin holds under its name. */
export const recycleProjects = (names: readonly string[], fromCloud?: FromCloud): Promise<void> =>
  moveEach(names, ProjectName =>
    moveInTurn(async storage => {
      refuseInUse({ ProjectName }, !fromCloud)
      const [live, recycled] = placesOf('project', { ProjectName })
      await joinFolder(storage, live, recycled, recycleJob)
      if (fromCloud) await fromCloud(storage)
      else await queueChange(folderDeletion(UserAction.DELETE_CLOUD_PROJECT, live), storage)
    }),
  )

/** Lets a project be made anew for what comes back without it. */
async function keepSettings(storage: StorageManager, ProjectName: string): Promise<void> {
  const live = filePlaces[PROJECTSETTING]!({ ProjectName })
  const recycled = recycledFilePlaces[RESTOREPROJECTSETTING]!({ ProjectName })
  if (await MarvexFileManager.folderExists(recycled)) return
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
      const [live, recycled] = placesOf('job', { ProjectName, ProfileName })
      await keepSettings(storage, ProjectName)
      await recycleJob(storage, live, recycled)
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
          await replaceEach(storage, moves, await makeWay(storage, ...placesOf('job', job)))
          for (const result of fromCloud ? [] : results) {
            const { DELETED } = QueueActionType
            await queueChange(fileChange(UserAction.UPLOAD_TEST_RESULT, result, DELETED), storage)
          }
        }),
      ),
    watch,
  )
