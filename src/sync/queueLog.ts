import {
  ActionFileType,
  FileFolderType,
  LogCategory,
  QueueActionType,
  type QueueLogFlags,
  UserAction,
} from '../core/constants'
import { CurrentUser } from '../core/current'
import { LoggerManager } from '../core/logger'
import { oneAtATime } from '../core/oneAtATime'
import { MarvexFileManager } from '../storage/fileManager'
import { FileType, Path } from '../storage/paths'
import { StorageManager } from '../storage/storageManager'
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

const logger = new LoggerManager()
const info = (text: string): void => logger.Info(LogCategory.ACTION, `${Date.now()} | ${text}`)
const failure = (text: string, error: unknown, data?: unknown): void =>
  logger.Error(
    LogCategory.ACTION,
    `${Date.now()} | ${text}${error}${data ? ` , Data:: ${JSON.stringify(data)}` : ''}`,
  )

async function listEntries(): Promise<string[]> {
  const files = await new StorageManager().getFileList(ActionFileType.QUEUELOGMANAGERFILE, {})
  return files.map(({ name }) => name).sort()
}

const readEntry = (name: string): Promise<QueueLogModel> =>
  new StorageManager().readFile(ActionFileType.QUEUELOGMANAGERFILE, {
    QueueLog: name,
  }) as Promise<QueueLogModel>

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

const markers: Partial<Record<UserAction, string>> = {
  [UserAction.CREATE_CLOUD_PROJECT]: FileType.Project,
  [UserAction.CREATE_CLOUD_JOB]: FileType.Job,
}

/** An entry that nobody can read must not hold up the others. It stays beside the queue. */
async function setAside(name: string, error: unknown): Promise<undefined> {
  failure('ERROR IN READING OLDEST QUEUE LOG FILE:: ', error, name)
  const folder = `${Path.QueueLogBasePath}/unreadable`
  await MarvexFileManager.makeFolder(folder)
  await MarvexFileManager.moveFileOrFolder(
    `${Path.QueueLogBasePath}/${name}`,
    `${folder}/${Date.now()}-${name}`,
  )
}

/** Entries that wait follow their renamed folder, and note what it is still called in the cloud. */
async function followRename(renamed: QueueLogModel): Promise<void> {
  const parts = renamed.Path.split('/')
  const oldName = parts.pop() ?? ''
  const newPath = [...parts, renamed.NewFolderName].join('/')
  const marker = [markers[renamed.UserAction], oldName].join(FileType.FileNameSeparator)
  for (const name of await listEntries()) {
    const entry = await readEntry(name).catch(error => setAside(name, error))
    if (!entry?.Path.startsWith(`${renamed.Path}/`)) continue
    const isPendingRename =
      entry.Type === FileFolderType.FOLDER && entry.Action === QueueActionType.MODIFIED
    const keepsName = isPendingRename || entry.NewFolderName.includes(FileType.FileNameSeparator)
    await writeEntry({
      ...entry,
      Path: newPath + entry.Path.slice(renamed.Path.length),
      NewFolderName: keepsName ? entry.NewFolderName : marker,
      FLAGS: entry.FLAGS ?? [],
    })
  }
}

const isSyncWanted = (): boolean =>
  CurrentUser.isLocal === false &&
  Boolean(CurrentUser.sharedfodlerurl) &&
  TriggerManager.syncEnabled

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
      info(`QueueLog Created: ${JSON.stringify(entry).replaceAll(',', ';')}`)
      if (Type === FileFolderType.FOLDER && Action === QueueActionType.MODIFIED) {
        await followRename(entry).catch(error =>
          failure('ERROR IN modifying queueLog File:: ', error, entry),
        )
      }
      try {
        await writeEntry(entry)
      } catch (error) {
        failure('ERROR IN WRITE STORAGE MANAGER QUEUE LOG JSON FILE::', error, entry)
        throw false
      }
      if (isSyncWanted()) processQueue?.()
      return true
    })
  }

  /** The oldest entry; rejects with false when there is none. */
  async getLogFromQueue(): Promise<QueueLogModel> {
    const names = await listEntries()
    info(names.length > 0 ? `Log files count:: ${names.length}` : 'No log files found in queue.')
    for (const name of names) {
      try {
        return await readEntry(name)
      } catch (error) {
        await setAside(name, error)
      }
    }
    throw false
  }

  /** `name`: the entry's `ActionDate`. */
  async deleteLog(name: string): Promise<boolean> {
    try {
      await new StorageManager().deleteFileOrFolder(ActionFileType.QUEUELOGMANAGERFILE, {
        QueueLog: name,
      })
      return true
    } catch {
      // The caller is told, and meets the entry again.
      return false
    }
  }

  async getTotalLogCount(): Promise<number> {
    return (await listEntries()).length
  }
}
