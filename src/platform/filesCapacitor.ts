import type { FilesystemPlugin } from '@capacitor/filesystem'
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'
import { fromBase64, toBase64 } from './base64'
import { fileError } from './fileErrors'
import type { FileEntry, Files } from './files'
import { oneAtATime } from './oneAtATime'
import { isWithin, splitEntryPath, splitPath } from './paths'

/** What the app uses of the plugin. */
export type FilesystemCalls = Pick<
  FilesystemPlugin,
  | 'readFile'
  | 'writeFile'
  | 'mkdir'
  | 'readdir'
  | 'stat'
  | 'rename'
  | 'copy'
  | 'deleteFile'
  | 'rmdir'
>

const errorCode = {
  missing: 'OS-PLUG-FILE-0008',
  exists: 'OS-PLUG-FILE-0010',
  missingParent: 'OS-PLUG-FILE-0011',
}

const hasCode = (error: unknown, code: string) => (error as { code?: string }).code === code

/** The app's own folder on the phone. */
export function createCapacitorFiles(plugin: FilesystemCalls = Filesystem): Files {
  const directory = Directory.Data
  /** The phone's rename replaces files, so nothing may take a place between the look and the move. */
  const inTurn = oneAtATime()

  /** Gives a missing file the error that the app knows. */
  async function call<T>(path: string, operation: Promise<T>): Promise<T> {
    try {
      return await operation
    } catch (error) {
      throw hasCode(error, errorCode.missing) ? fileError.missing(path) : error
    }
  }

  async function find(parts: string[]): Promise<'file' | 'directory' | undefined> {
    if (parts.length === 0) return 'directory'
    try {
      return (await plugin.stat({ path: parts.join('/'), directory })).type
    } catch (error) {
      if (hasCode(error, errorCode.missing)) return undefined
      throw error
    }
  }

  async function makeFolder(parts: string[]): Promise<void> {
    if (parts.length === 0) return
    try {
      await plugin.mkdir({ path: parts.join('/'), directory, recursive: true })
    } catch (error) {
      // Two writes may make the same folder at the same time.
      if ((await find(parts)) !== 'directory') throw error
    }
  }

  /** A rename within the app's storage is one step: readers see the old or the new. */
  async function place(from: string, fromDirectory: Directory, to: string[]): Promise<void> {
    const rename = () =>
      plugin.rename({
        from,
        directory: fromDirectory,
        to: to.join('/'),
        toDirectory: directory,
      })
    try {
      await rename()
    } catch (error) {
      if (!hasCode(error, errorCode.missingParent)) throw error
      await makeFolder(to.slice(0, -1))
      await rename()
    }
  }

  /** Fills a temporary place first, which the system may clear after a crash. */
  async function replace(to: string[], fill: (temporary: string) => Promise<unknown>) {
    const temporary = `write-${crypto.randomUUID()}`
    try {
      await fill(temporary)
      await inTurn(() => place(temporary, Directory.Cache, to))
    } catch (error) {
      await plugin
        .rmdir({ path: temporary, directory: Directory.Cache, recursive: true })
        // The first failure is the one to tell.
        .catch(() => {})
      throw error
    }
  }

  return {
    async exists(path) {
      return (await find(splitPath(path))) !== undefined
    },
    async readText(path) {
      const file = { path: splitPath(path).join('/'), directory, encoding: Encoding.UTF8 }
      return (await call(path, plugin.readFile(file))).data as string
    },
    async readBytes(path) {
      const file = { path: splitPath(path).join('/'), directory }
      return fromBase64((await call(path, plugin.readFile(file))).data as string)
    },
    async write(path, content) {
      const parts = splitEntryPath(path)
      const file =
        typeof content === 'string'
          ? { data: content, encoding: Encoding.UTF8 }
          : { data: toBase64(content) }
      await replace(parts, temporary =>
        plugin.writeFile({ path: temporary, directory: Directory.Cache, ...file }),
      )
    },
    async makeFolder(path) {
      await makeFolder(splitPath(path))
    },
    async list(path) {
      const parts = splitPath(path)
      const { files } = await call(path, plugin.readdir({ path: parts.join('/'), directory }))
      return files
        .map(({ name, type, size, mtime }): FileEntry => {
          const isFolder = type === 'directory'
          const entryPath = [...parts, name].join('/')
          return { name, path: entryPath, size: isFolder ? 0 : size, modifiedAt: mtime, isFolder }
        })
        .sort((a, b) => (a.name < b.name ? -1 : 1))
    },
    async move(from, to) {
      const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
      await inTurn(async () => {
        if (!(await find(source))) throw fileError.missing(from)
        if (await find(target)) throw fileError.exists(to)
        if (isWithin(target, source)) throw fileError.intoItself(to)
        await place(source.join('/'), directory, target)
      })
    },
    async copy(from, to) {
      const [source, target] = [splitEntryPath(from), splitEntryPath(to)]
      const [kind, existing] = await Promise.all([find(source), find(target)])
      if (!kind) throw fileError.missing(from)
      if (existing && (kind === 'directory' || existing === 'directory')) throw fileError.exists(to)
      if (isWithin(target, source) && kind === 'directory') throw fileError.intoItself(to)
      await replace(target, temporary =>
        plugin.copy({
          from: source.join('/'),
          directory,
          to: temporary,
          toDirectory: Directory.Cache,
        }),
      )
    },
    async remove(path) {
      const parts = splitEntryPath(path)
      const entry = { path: parts.join('/'), directory }
      const isFolder = (await find(parts)) === 'directory'
      await call(
        path,
        isFolder ? plugin.rmdir({ ...entry, recursive: true }) : plugin.deleteFile(entry),
      )
    },
    async apply(changes) {
      for (const change of changes) {
        if ('write' in change) await this.write(change.write, change.content)
        else if ('move' in change) await this.move(change.move, change.to)
        else await this.remove(change.remove)
      }
    },
  }
}
