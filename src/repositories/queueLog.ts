import { isCloudMember } from '../core/cloudUser'
import {
  ActionFileType,
  FileFolderType,
  QueueActionType,
  type QueueLogFlags,
  type UserAction,
} from '../core/constants'
import { logError, logInfo } from '../core/log'
import { MarvexFileManager } from '../storage/fileManager'
import { Extension, Path } from '../storage/paths'
import { inOneStep, StorageManager } from '../storage/storageManager'
import { TriggerManager } from './syncState'

/** One change that the cloud has yet to follow. */
export interface QueueLogModel {
  Type: FileFolderType
  Action: QueueActionType
  UserAction: UserAction
  /** Relative to the app folder. */
  Path: string
  /** Milliseconds since the epoch, and the name of the entry's file. */
  ActionDate: number
  CloudFileFolderId: string
  /** A folder's new name, or the name of a result before its change. */
  NewFolderName: string
  FLAGS: QueueLogFlags[]
}

/** An entry whose turn has come. `Path` is where its file lies by now, or lay when it was recycled. */
export interface DueChange extends QueueLogModel {
  /** Where the cloud has it: there, folders that were renamed later keep their names until then. */
  CloudPath: string
}

let processQueue: (() => void) | undefined

/** Filled in when the app starts: begins to work off the queue. */
export function setQueueProcessor(process: () => void): void {
  processQueue = process
}

function startQueue(): void {
  if (isCloudMember() && TriggerManager.syncEnabled) processQueue?.()
}

async function listEntries(): Promise<string[]> {
  const files = await new StorageManager().getFileList(ActionFileType.QUEUELOGMANAGERFILE, {})
  return files.map(({ name }) => name).sort()
}

const readNewestTime = async (): Promise<number> =>
  Number.parseInt((await listEntries().catch(() => [])).at(-1) ?? '0', 10) || 0

let newestAtStart: Promise<number> | undefined
let lastTime = 0

/**
 * The time of a new entry. Each has its own, later than all that wait: entries of one millisecond
 * both live, and the order holds when the phone's clock was set back.
 */
async function nextTime(): Promise<number> {
  newestAtStart ??= readNewestTime()
  const newest = await newestAtStart
  lastTime = Math.max(Date.now(), lastTime + 1, newest + 1)
  return lastTime
}

/** A damaged entry must not hold up the others. It stays beside the queue. */
async function setAside(name: string): Promise<undefined> {
  logError(`ERROR IN READING OLDEST QUEUE LOG FILE:: ${name} is no entry`)
  await MarvexFileManager.moveFileOrFolder(
    `${Path.QueueLogBasePath}/${name}`,
    `${Path.QueueLogBasePath}/unreadable/${Date.now()}-${name}`,
  )
}

/** Undefined for a damaged entry. A phone that fails to read for once rejects: the entry is good. */
async function readEntry(name: string): Promise<QueueLogModel | undefined> {
  const context = { QueueLog: name }
  try {
    const data = await new StorageManager().readFile(ActionFileType.QUEUELOGMANAGERFILE, context)
    const entry = data as Partial<QueueLogModel> | undefined
    if (typeof entry?.Path === 'string') return entry as QueueLogModel
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error
  }
  return setAside(name)
}

// Folders that were renamed or thrown away. What waits before that speaks of the old folder; it follows
// when its turn comes, so that a rename costs the same behind thousands of entries.

/** Has a copy of each waiting change of a folder, so that nobody looks for them among all entries. */
const FOLDERS = `${Path.QueueLogBasePath}/folders`
const folderFile = (time: number | string): string => `${FOLDERS}/${time}${Extension.JSON}`

async function readFolderChange(time: number): Promise<QueueLogModel[]> {
  const text = await MarvexFileManager.readFile(folderFile(time))
  try {
    return [JSON.parse(text)]
  } catch (error) {
    logError(`ERROR IN READING FOLDER CHANGE ${time}:: ${error}`)
    return []
  }
}

/** Where something lies after the folders above it were renamed. */
function follow(path: string, changes: readonly QueueLogModel[]): string {
  let found = path
  for (const { Action, Path: folder, NewFolderName } of changes) {
    if (!found.startsWith(`${folder}/`)) continue
    // By now another folder may have its name.
    if (Action === QueueActionType.DELETED) break
    const above = folder.slice(0, folder.lastIndexOf('/') + 1)
    found = above + NewFolderName + found.slice(folder.length)
  }
  return found
}

async function makeDue(entry: QueueLogModel): Promise<DueChange> {
  const due = { ...entry, CloudPath: entry.Path }
  // Whatever was thrown away stays under the name that it had; a rename speaks of the cloud alone.
  const { FOLDER } = FileFolderType
  if (entry.Type === FOLDER || entry.Action === QueueActionType.DELETED) return due
  const files = await MarvexFileManager.getFileList(FOLDERS)
  const later = files
    .map(({ name }) => Number.parseInt(name, 10))
    .filter(time => time > entry.ActionDate)
    .sort((a, b) => a - b)
  const changes = (await Promise.all(later.map(readFolderChange))).flat()
  return { ...due, Path: follow(entry.Path, changes) }
}

export type QueuedChange = Pick<QueueLogModel, 'Type' | 'Action' | 'UserAction' | 'Path'> &
  Partial<Pick<QueueLogModel, 'NewFolderName' | 'FLAGS'>>

/**
 * Has the cloud follow a change, as part of the step that makes the change on the phone: neither is on
 * the disk without the other.
 */
export async function queueChange(change: QueuedChange, storage: StorageManager): Promise<void> {
  const { Type, Action, UserAction, Path, NewFolderName = '', FLAGS = [] } = change
  const entry: QueueLogModel = {
    Type,
    Action,
    UserAction,
    Path,
    ActionDate: await nextTime(),
    CloudFileFolderId: '',
    NewFolderName,
    FLAGS,
  }
  logInfo(`QueueLog Created: ${JSON.stringify(entry).replaceAll(',', ';')}`)
  const context = { QueueLog: String(entry.ActionDate) }
  await storage.writeFile(entry, ActionFileType.QUEUELOGMANAGERFILE, context)
  if (Type === FileFolderType.FOLDER) {
    await storage.changer.writeFile(folderFile(entry.ActionDate), entry)
  }
  storage.changer.afterwards(startQueue)
}

/** The changes that the organisation's folder has yet to follow, oldest first, one file each. */
export class QueueLogManager {
  /** For a change that is on the disk already. Rejects with false when the entry could not be kept. */
  async createLog(
    Type: FileFolderType,
    Action: QueueActionType,
    UserAction: UserAction,
    Path: string,
    NewFolderName = '',
    FLAGS: QueueLogFlags[] = [],
  ): Promise<true> {
    const change = { Type, Action, UserAction, Path, NewFolderName, FLAGS }
    try {
      await inOneStep(storage => queueChange(change, storage))
    } catch (error) {
      const data = JSON.stringify(change)
      logError(`ERROR IN WRITE STORAGE MANAGER QUEUE LOG JSON FILE::${error} , Data:: ${data}`)
      throw false
    }
    return true
  }

  /** The oldest entry; rejects with false when there is none. */
  async getLogFromQueue(): Promise<DueChange> {
    const names = await listEntries()
    logInfo(names.length > 0 ? `Log files count:: ${names.length}` : 'No log files found in queue.')
    for (const name of names) {
      const entry = await readEntry(name)
      if (entry) return makeDue(entry)
    }
    throw false
  }

  /** `name`: the entry's `ActionDate`. False when it stays; the caller meets it again. */
  deleteLog(name: string): Promise<boolean> {
    return inOneStep(async storage => {
      await storage.deleteFileOrFolder(ActionFileType.QUEUELOGMANAGERFILE, { QueueLog: name })
      const copy = folderFile(name)
      if (await MarvexFileManager.folderExists(copy)) await storage.changer.deleteFileOrFolder(copy)
    }).then(
      () => true,
      () => false,
    )
  }

  async getTotalLogCount(): Promise<number> {
    return (await listEntries()).length
  }
}
