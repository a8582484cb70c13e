import type { Files } from '../platform/files'
import { platform } from '../platform/platform'
import { changeListeners, isWithin, MarvexFileManager } from './fileManager'

/**
 * Knows which files of a folder have a name that begins in some way. A folder is listed once and then
 * followed, so that the answer takes no longer beside thousands of other files.
 */
export class RememberedNames {
  private disk?: Files
  private folders = new Map<string, Promise<Set<string>>>()

  constructor(private readonly beginning: string) {
    changeListeners.add((path, isThere) => this.follow(path, isThere))
  }

  async list(folder: string): Promise<string[]> {
    if (this.disk !== platform.files) this.folders.clear()
    this.disk = platform.files
    const names = this.folders.get(folder) ?? this.read(folder)
    this.folders.set(folder, names)
    try {
      return [...(await names)].sort()
    } catch (error) {
      this.folders.delete(folder)
      throw error
    }
  }

  private async read(folder: string): Promise<Set<string>> {
    const files = await MarvexFileManager.getFileList(folder)
    return new Set(files.map(({ name }) => name).filter(name => name.startsWith(this.beginning)))
  }

  private follow(path: string, isThere: boolean): void {
    for (const folder of this.folders.keys()) {
      if (isWithin(folder, path)) this.folders.delete(folder)
    }
    const end = path.lastIndexOf('/')
    const name = path.slice(end + 1)
    if (!name.startsWith(this.beginning)) return
    const change = (names: Set<string>) => (isThere ? names.add(name) : names.delete(name))
    // Whoever waits for a list that cannot be read hears of it.
    this.folders.get(path.slice(0, end))?.then(change, () => {})
  }
}
