// The recycle bin is laid out like the projects, by names. Here two that had one name are kept apart in it.
import { ActionFileType } from '../core/constants'
import { Name } from '../core/names'
import { MarvexFileManager } from '../storage/fileManager'
import { findFreeEnding } from '../storage/fileNames'
import { itemPlaces } from '../storage/filePlaces'
import type { ParentModal } from '../storage/paths'
import type { StorageManager } from '../storage/storageManager'
import type { JobPath } from './jobFiles'

const { JOBSETTING, PROJECTSETTING, TESTRESULT } = ActionFileType
const { RECYCLEDJOBS, RECYCLEDPROJECTS, RECYCLEDTESTRESULT } = ActionFileType

/** Where the items of a level lie, live and in the bin. */
const levels = {
  project: [itemPlaces[PROJECTSETTING]!, itemPlaces[RECYCLEDPROJECTS]!],
  job: [itemPlaces[JOBSETTING]!, itemPlaces[RECYCLEDJOBS]!],
  result: [itemPlaces[TESTRESULT]!, itemPlaces[RECYCLEDTESTRESULT]!],
} as const

export type Level = keyof typeof levels

export const placesOf = (level: Level, path: ParentModal) =>
  levels[level].map(place => place(path)) as [live: string, recycled: string]

/** Undefined for a text that is no record, as after a phone that died while it wrote. */
export function parseRecord(text: string): { Data: Record<string, unknown> } | undefined {
  try {
    const file = JSON.parse(text)
    return file.Data ? file : undefined
  } catch {
    return undefined
  }
}

const records = {
  project: { file: Name.Projectsettings, identity: 'projectId' },
  job: { file: Name.Jobsettings, identity: 'Id' },
} as const

type FolderLevel = keyof typeof records

/** Undefined for a folder without a record; null where that tells nobody what it is of. Rejects when the phone cannot tell. */
async function readIdentity(level: FolderLevel, folder: string): Promise<unknown> {
  const { file, identity } = records[level]
  const path = `${folder}/${file}`
  if (!(await MarvexFileManager.folderExists(path))) return undefined
  return parseRecord(await MarvexFileManager.readFile(path))?.Data[identity] || null
}

/** False also for what has left something in the bin when it came back. */
async function isOther(level: FolderLevel, live: string, recycled: string): Promise<boolean> {
  const identity = await readIdentity(level, recycled)
  if (identity === undefined) return false
  return identity === null || identity !== (await readIdentity(level, live))
}

/** Whether the bin's folder of a job's name is known to be of another one, or of one in another project. */
export async function isOtherInBin(job: JobPath): Promise<boolean> {
  const [live, recycled] = placesOf('job', job)
  const identity = await readIdentity('job', recycled)
  if (identity) return identity !== (await readIdentity('job', live))
  return (
    (await MarvexFileManager.folderExists(recycled)) &&
    isOther('project', ...placesOf('project', job))
  )
}

/** The newest keeps its name, by which a late result looks for it; the other gets a number: "Floor (2)". */
async function giveNumber(storage: StorageManager, live: string, recycled: string): Promise<void> {
  // What is called so may come along with its project, or be in the way when this one comes back.
  const ending = await findFreeEnding(async ending => {
    const places = [recycled, live].map(place => MarvexFileManager.folderExists(place + ending))
    return (await Promise.all(places)).includes(true)
  })
  await storage.changer.moveFileOrFolder(recycled, recycled + ending)
}

/** Has another project or job of the name make way in the bin. True when the place is free then. */
export async function makeWay(
  storage: StorageManager,
  level: FolderLevel,
  live: string,
  recycled: string,
): Promise<boolean> {
  const isInTheWay = await isOther(level, live, recycled)
  if (isInTheWay) await giveNumber(storage, live, recycled)
  return isInTheWay
}

/** Has the bin's place of a job hold nothing of others. True when it is free then. */
export const makeWayForJob = async (storage: StorageManager, job: JobPath): Promise<boolean> =>
  (await makeWay(storage, 'project', ...placesOf('project', job))) ||
  makeWay(storage, 'job', ...placesOf('job', job))

/** What was thrown away of a project or a job stays with it when that gets another name. */
export async function renameInBin(
  storage: StorageManager,
  from: Partial<JobPath>,
  to: Partial<JobPath>,
): Promise<void> {
  const level = from.ProfileName ? 'job' : 'project'
  const [, recycled] = placesOf(level, from)
  if (!(await MarvexFileManager.folderExists(recycled))) return
  const isOf = (level: FolderLevel) => isOther(level, ...placesOf(level, from))
  if ((await isOf('project')) || (level === 'job' && (await isOf('job')))) return
  const [newLive, newRecycled] = placesOf(level, to)
  if (await MarvexFileManager.folderExists(newRecycled)) {
    await giveNumber(storage, newLive, newRecycled)
  }
  await storage.changer.moveFileOrFolder(recycled, newRecycled)
}

/** What was thrown away of a project or a job stays with it when that takes over another identity. */
export async function changeIdentityInBin(
  storage: StorageManager,
  path: Partial<JobPath>,
  identity: unknown,
): Promise<void> {
  const level = path.ProfileName ? 'job' : 'project'
  const [live, recycled] = placesOf(level, path)
  const known = await readIdentity(level, recycled)
  if (!known || known !== (await readIdentity(level, live))) return
  const file = `${recycled}/${records[level].file}`
  const record = parseRecord(await MarvexFileManager.readFile(file))!
  const Data = { ...record.Data, [records[level].identity]: identity }
  await storage.changer.writeFile(file, { ...record, Data })
}
