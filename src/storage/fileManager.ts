import type { FileEntry } from '../platform/files'
import { platform } from '../platform/platform'
import { Path } from './paths'

const inApp = (path: string): string => `${Path.AppFolderName}/${path}`

/** Files and folders below the app's own folder. */
export const MarvexFileManager = {
  /** Compact JSON text; replaces the file. */
  writeFile: (path: string, value: unknown): Promise<void> =>
    platform.files.write(inApp(path), JSON.stringify(value)),
  writeText: (path: string, text: string): Promise<void> => platform.files.write(inApp(path), text),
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
  moveFileOrFolder: (from: string, to: string): Promise<void> =>
    platform.files.move(inApp(from), inApp(to)),
  copyFileOrFolder: (from: string, to: string): Promise<void> =>
    platform.files.copy(inApp(from), inApp(to)),
  deleteFileOrFolder: (path: string): Promise<void> => platform.files.remove(inApp(path)),
}
