/*
 * Answers lists of file names from memory: the first call for a folder reads the disk, and later
 * changes heard through changeListeners are applied to the remembered set.
 */
import type { Files } from '../platform/files'
import { platform } from '../platform/platform'
import { changeListeners, isWithin, MarvexFileManager } from './fileManager'

/** Knows which files a folder has. It is listed once and then followed. */
export class RememberedNames {
  private disk?: Files
  /**
   * Holds promises, not sets, so calls during a listing share it and changes heard meanwhile are
   * applied once it ends.
   */
  private folders = new Map<string, Promise<Set<string>>>()

  constructor() {
    changeListeners.add((path, isThere) => this.follow(path, isThere))
  }

  async list(folder: string, isWanted = (_name: string) => true): Promise<string[]> {
    // Names belong to one disk; another one makes them all void.
    if (this.disk !== platform.files) this.folders.clear()
    this.disk = platform.files
    const names = this.folders.get(folder) ?? this.read(folder)
    this.folders.set(folder, names)
    try {
      return [...(await names)].filter(isWanted).sort()
    } catch (error) {
      // A kept rejection would answer later calls too.
      this.folders.delete(folder)
      throw error
    }
  }

  private async read(folder: string): Promise<Set<string>> {
    const files = await MarvexFileManager.getFileList(folder)
    return new Set(files.map(({ name }) => name))
  }

  private follow(path: string, isThere: boolean): void {
    for (const folder of this.folders.keys()) {
      // The folder itself or one above it came or went, so its names are read anew when next asked
      // for.
      if (isWithin(folder, path)) this.folders.delete(folder)
    }
    const end = path.lastIndexOf('/')
    const name = path.slice(end + 1)
    const change = (names: Set<string>) => (isThere ? names.add(name) : names.delete(name))
    // The caller of `list` hears that a folder cannot be read.
    this.folders.get(path.slice(0, end))?.then(change, () => {})
  }
}
