import type { FileChange, FileEntry } from '../platform/files'
import { Listeners } from '../platform/listeners'
import { platform } from '../platform/platform'
import { Path } from './paths'

/** The path among the phone's files of what lies below the app's own folder. */
export const inApp = (path: string): string => `${Path.AppFolderName}/${path}`

/** Hear of each file and folder that was written or has come to a path, and of each that is gone. */
export const changeListeners = new Listeners<[path: string, isThere: boolean]>()
const tellThere = (path: string): void => changeListeners.call(path, true)
const tellGone = (path: string): void => changeListeners.call(path, false)

/** The app's own folder has an empty path. */
export const isWithin = (path: string, folder: string): boolean =>
  folder === '' || `${path}/`.startsWith(`${folder}/`)

/** Tells of each change in a folder, also when it comes or goes with one above it. */
export const followFolder = (folder: string, tell: () => void): (() => void) =>
  changeListeners.add(path => {
    if (isWithin(path, folder) || isWithin(folder, path)) tell()
  })

/** Where changes go: to the disk at once, or into a step that is made as a whole. */
export interface FileChanger {
  /** Compact JSON text; replaces the file. */
  writeFile(path: string, value: unknown): Promise<void>
  writeText(path: string, text: string): Promise<void>
  moveFileOrFolder(from: string, to: string): Promise<void>
  /** Replaces a file by a copy of another. */
  copyFile(from: string, to: string): Promise<void>
  deleteFileOrFolder(path: string): Promise<void>
  /** Does what must wait until the changes made so far are on the disk; once, if it is asked twice. */
  afterwards(work: () => void): void
}

/** Gathers changes that belong together. Until they are made, reads answer what was there before. */
export class FileStep implements FileChanger {
  private readonly changes: FileChange[] = []
  private readonly followers = new Set<() => void>()

  async writeFile(path: string, value: unknown): Promise<void> {
    await this.writeText(path, JSON.stringify(value))
  }
  async writeText(path: string, content: string): Promise<void> {
    this.changes.push({ write: inApp(path), content })
    this.afterwards(() => tellThere(path))
  }
  async moveFileOrFolder(from: string, to: string): Promise<void> {
    this.changes.push({ move: inApp(from), to: inApp(to) })
    this.afterwards(() => tellGone(from))
    this.afterwards(() => tellThere(to))
  }
  async copyFile(from: string, to: string): Promise<void> {
    const content = await platform.files.readBytes(inApp(from))
    this.changes.push({ write: inApp(to), content })
    this.afterwards(() => tellThere(to))
  }
  async deleteFileOrFolder(path: string): Promise<void> {
    this.changes.push({ remove: inApp(path) })
    this.afterwards(() => tellGone(path))
  }
  afterwards(work: () => void): void {
    this.followers.add(work)
  }

  /** All changes or none, also when the app ends in between. */
  async make(): Promise<void> {
    if (this.changes.length > 0) await platform.files.apply(this.changes)
    for (const work of this.followers) work()
  }
}

/** Files and folders below the app's own folder. */
export const MarvexFileManager = {
  writeFile: (path: string, value: unknown): Promise<void> =>
    MarvexFileManager.writeText(path, JSON.stringify(value)),
  async writeText(path: string, text: string): Promise<void> {
    await platform.files.write(inApp(path), text)
    tellThere(path)
  },
  readFile: (path: string): Promise<string> => platform.files.readText(inApp(path)),
  makeFolder: (path: string): Promise<void> => platform.files.makeFolder(inApp(path)),
  /** Rejects when the folder is missing. */
  async getFolderList(path: string): Promise<FileEntry[]> {
    return (await platform.files.list(inApp(path))).filter(({ isFolder }) => isFolder)
  },
  /** Empty when the folder is missing. */
  async getFileList(path: string): Promise<FileEntry[]> {
    if (!(await platform.files.exists(inApp(path)))) return []
    return (await platform.files.list(inApp(path))).filter(({ isFolder }) => !isFolder)
  },
  folderExists: (path: string): Promise<boolean> => platform.files.exists(inApp(path)),
  async moveFileOrFolder(from: string, to: string): Promise<void> {
    await platform.files.move(inApp(from), inApp(to))
    tellGone(from)
    tellThere(to)
  },
  async copyFile(from: string, to: string): Promise<void> {
    await platform.files.copy(inApp(from), inApp(to))
    tellThere(to)
  },
  async deleteFileOrFolder(path: string): Promise<void> {
    await platform.files.remove(inApp(path))
    tellGone(path)
  },
  afterwards: (work: () => void): void => work(),
}
