// Results that others have saved come to this phone.
import { logError, toJson } from '../core/log'
import { isOtherInBin, makeWayForJob } from '../repositories/binPlaces'
import { queueChange } from '../repositories/queueLog'
import { MarvexFileManager } from '../storage/fileManager'
import { Path } from '../storage/paths'
import { pathSegment } from '../storage/segments'
import type { StorageManager } from '../storage/storageManager'
import { type CloudFolder, listCloudResults } from './cloudFolders'
import { CloudError, type CloudItem } from './drives/cloudStore'
import { AT_ONCE } from './drives/driveCall'
import { jobPathOf, listResultNames, uploadOf } from './phoneFolders'
import { confirmQuiet } from './quiet'
import { addInspection } from './resultFiles'
import { changePhone, type SyncContext } from './syncContext'
import type { ResultRecords } from './syncRecords'

/** They go last the next time, or one that never comes would keep others away. */
const failed = new Set<string>()

interface ResultPlaces {
  /** Of the job, on the phone. */
  job: string
  identity: string
  /** Files with changes that could not be sent, which stay as they are. */
  held: readonly string[]
  /** Whether the phone's user may add to them. */
  isTester: boolean
}

const placeIn = (job: string, name: string): string =>
  `${job}/${Path.TestResultsPath}/${pathSegment(name)}`
const inBin = (path: string): string => path.replace(Path.ProjectBasePath, Path.RecycleBin)

/** The tag of a result that both sides have, though perhaps not with the same text. */
const UNKNOWN = '?'

/** What had gone from the cloud, and is there again, comes back by itself. */
async function takeFromBin(
  context: SyncContext,
  { identity, job }: ResultPlaces,
  names: readonly string[],
): Promise<void> {
  if (names.length === 0) return
  await changePhone(context, async storage => {
    await confirmQuiet()
    const areBack = Object.fromEntries(names.map(name => [name, UNKNOWN]))
    await context.records.noteResults(identity, areBack, storage)
    for (const name of names) {
      const live = placeIn(job, name)
      await storage.changer.moveFileOrFolder(inBin(live), live)
    }
  })
}

async function readText(context: SyncContext, { id, name }: CloudItem) {
  try {
    const text = await context.tree.read(id)
    failed.delete(id)
    return { name, text }
  } catch (error) {
    const isItsOwn = error instanceof CloudError && ['gone', 'refused'].includes(error.kind)
    if (!isItsOwn) throw error
    failed.add(id)
    logError(`Error in TEST RESULT DOWNLOAD ::${toJson(error)}, ${name}`)
    return undefined
  }
}

/** Files of which nobody knows whether both sides ever had them are kept in the bin. */
async function keepOthers(
  job: string,
  files: readonly { name: string; text: string }[],
  storage: StorageManager,
): Promise<void> {
  const kept: string[] = []
  for (const { name, text } of files) {
    const path = placeIn(job, name)
    const isThere = await MarvexFileManager.folderExists(path)
    if (isThere && (await MarvexFileManager.readFile(path)) !== text) kept.push(path)
  }
  if (kept.length === 0) return
  const isFree = await makeWayForJob(storage, jobPathOf(job))
  for (const path of kept) {
    if (!isFree && (await MarvexFileManager.folderExists(inBin(path)))) continue
    await storage.changer.copyFile(path, inBin(path))
  }
}

/** Of two who have looked at a cable at the same time, one may have replaced the other's file in the cloud. */
async function keepInspection(path: string, text: string): Promise<string> {
  if (!(await MarvexFileManager.folderExists(path))) return text
  return addInspection(text, await MarvexFileManager.readFile(path))
}

async function fetch(
  context: SyncContext,
  { job, identity, isTester }: ResultPlaces,
  items: readonly CloudItem[],
  records: ResultRecords,
): Promise<void> {
  const texts = await Promise.all(items.map(item => readText(context, item)))
  const tags = new Map(items.map(({ name, tag }) => [name, tag]))
  await changePhone(context, async storage => {
    await confirmQuiet()
    const found = texts.filter(file => file !== undefined)
    const unknown = found.filter(({ name }) => !(name in records))
    await keepOthers(job, unknown, storage)
    for (const { name, text } of found) {
      const path = placeIn(job, name)
      const joined = isTester ? await keepInspection(path, text) : text
      await storage.changer.writeText(path, joined)
      if (joined !== text) await queueChange(uploadOf(job, name), storage)
    }
    const changes = Object.fromEntries(found.map(({ name }) => [name, tags.get(name)]))
    await context.records.noteResults(identity, changes, storage)
  })
}

const isWanted =
  (records: ResultRecords, live: ReadonlySet<string>) =>
  ({ name, tag }: CloudItem): boolean =>
    live.has(name) ? records[name] !== tag : records[name] !== ''

/** `mayFetch`: false where only what is in the recycle bin comes back. */
export async function receiveResults(
  context: SyncContext,
  folder: CloudFolder,
  places: ResultPlaces,
  mayFetch: boolean,
): Promise<void> {
  const before = await context.records.resultsOf(places.identity)
  const live = new Set(await listResultNames(places.job))
  const items = [...(await listCloudResults(context, folder)).values()]
  const missing = items.filter(({ name }) => !live.has(name) && before[name] !== '')
  const isInBin = missing.length > 0 && !(await isOtherInBin(jobPathOf(places.job)))
  const binned = isInBin ? new Set(await listResultNames(inBin(places.job))) : live
  const returned = missing.filter(({ name }) => binned.has(name)).map(({ name }) => name)
  await takeFromBin(context, places, returned)
  for (const name of returned) live.add(name)
  if (!mayFetch) return
  const records = await context.records.resultsOf(places.identity)
  const held = new Set(places.held)
  const wanted = items
    .filter(isWanted(records, live))
    .filter(({ name }) => !held.has(placeIn(places.job, name)))
    .sort((a, b) => Number(failed.has(a.id)) - Number(failed.has(b.id)))
  for (let start = 0; start < wanted.length; start += AT_ONCE) {
    await fetch(context, places, wanted.slice(start, start + AT_ONCE), records)
  }
}
