import { isCloudMember } from '../core/cloudUser'
import {
  ActionFileType,
  FileFolderType,
  QueueActionType,
  type QueueLogFlags,
  UserAction,
} from '../core/constants'
import { logError, logInfo } from '../core/log'
import { oneAtATime } from '../platform/oneAtATime'
import { MarvexFileManager } from '../storage/fileManager'
import { FileType, Path } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'
import { inGroups } from './inGroups'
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
  /**
   * A folder's new name; the marked name that a folder still bears in the cloud; or the name of a
   * result before its change.
   */
  NewFolderName: string
  FLAGS: QueueLogFlags[]
}

let processQueue: (() => void) | undefined

/** Filled in when the app starts: begins to work off the queue. */
export function setQueueProcessor(process: () => void): void {
  processQueue = process
}

async function listEntries(): Promise<string[]> {
  const files = await new StorageManager().getFileList(ActionFileType.QUEUELOGMANAGERFILE, {})
  return files.map(({ name }) => name).sort()
}

const writeEntry = (entry: QueueLogModel): Promise<true> =>
  new StorageManager().writeFile(entry, ActionFileType.QUEUELOGMANAGERFILE, {
    QueueLog: String(entry.ActionDate),
  })

const inTurn = oneAtATime()
let lastTime = 0

/**
 * The time of a new entry. Each has its own, later than all that wait: entries of one millisecond
 * both live, and the order holds when the phone's clock was set back.
 */
async function nextTime(): Promise<number> {
  if (lastTime === 0) {
    const newest = (await listEntries().catch(() => [])).at(-1)
    lastTime = Number.parseInt(newest ?? '0', 10) || 0
  }
  lastTime = Math.max(Date.now(), lastTime + 1)
  return lastTime
}

const isFolderRename = ({ Type, Action }: QueueLogModel): boolean =>
  Type === FileFolderType.FOLDER && Action === QueueActionType.MODIFIED

const markers: Partial<Record<UserAction, string>> = {
  [UserAction.CREATE_CLOUD_PROJECT]: FileType.Project,
  [UserAction.CREATE_CLOUD_JOB]: FileType.Job,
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

/** How many entries are rewritten at once. */
const GROUP = 24

/** Entries that wait follow their renamed folder, and note what it is still called in the cloud. */
async function followRename(renamed: QueueLogModel): Promise<void> {
  const parts = renamed.Path.split('/')
  const oldName = parts.pop() ?? ''
  const newPath = [...parts, renamed.NewFolderName].join('/')
  const marker = [markers[renamed.UserAction], oldName].join(FileType.FileNameSeparator)

  async function follow(name: string): Promise<void> {
    const entry = await readEntry(name)
    // An earlier rename speaks of cloud folders alone, and those keep their names until its turn.
    if (!entry?.Path.startsWith(`${renamed.Path}/`) || isFolderRename(entry)) return
    const isMarked = entry.NewFolderName.includes(FileType.FileNameSeparator)
    await writeEntry({
      ...entry,
      Path: newPath + entry.Path.slice(renamed.Path.length),
      NewFolderName: isMarked ? entry.NewFolderName : marker,
      FLAGS: entry.FLAGS ?? [],
    })
  }

  await inGroups(await listEntries(), GROUP, name =>
    follow(name).catch(error => logError(`ERROR:: ${error} , Data:: ${JSON.stringify(renamed)}`)),
  )
}

/** The changes that the organisation's folder has yet to follow, oldest first, one file each. */
export class QueueLogManager {
  /** Rejects with false when the entry could not be kept. */
  createLog(
    Type: FileFolderType,
    Action: QueueActionType,
    userAction: UserAction,
    path: string,
    NewFolderName = '',
    FLAGS: QueueLogFlags[] = [],
  ): Promise<true> {
    return inTurn(async (): Promise<true> => {
      const entry: QueueLogModel = {
        Type,
        Action,
        UserAction: userAction,
        Path: path,
        ActionDate: await nextTime(),
        CloudFileFolderId: '',
        NewFolderName,
        FLAGS,
      }
      logInfo(`QueueLog Created: ${JSON.stringify(entry).replaceAll(',', ';')}`)
      if (isFolderRename(entry)) {
        await followRename(entry).catch(error =>
          logError(`ERROR IN modifying queueLog File:: ${error} , Data:: ${JSON.stringify(entry)}`),
        )
      }
      try {
        await writeEntry(entry)
      } catch (error) {
        const data = JSON.stringify(entry)
        logError(`ERROR IN WRITE STORAGE MANAGER QUEUE LOG JSON FILE::${error} , Data:: ${data}`)
        throw false
      }
      if (isCloudMember() && TriggerManager.syncEnabled) processQueue?.()
      return true
    })
  }

  /** The oldest entry; rejects with false when there is none. */
  async getLogFromQueue(): Promise<QueueLogModel> {
    const names = await listEntries()
    logInfo(names.length > 0 ? `Log files count:: ${names.length}` : 'No log files found in queue.')
    for (const name of names) {
      const entry = await readEntry(name)
      if (entry) return entry
    }
    throw false
  }

  /** `name`: the entry's `ActionDate`. False when it stays; the caller meets it again. */
  deleteLog(name: string): Promise<boolean> {
    const context = { QueueLog: name }
    // In turn, or a folder's rename could write back what has just been deleted.
    return inTurn(() =>
      new StorageManager().deleteFileOrFolder(ActionFileType.QUEUELOGMANAGERFILE, context),
    ).then(
      () => true,
      () => false,
    )
  }

  async getTotalLogCount(): Promise<number> {
    return (await listEntries()).length
  }
}
