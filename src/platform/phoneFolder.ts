import type { FilesystemPlugin } from '@capacitor/filesystem'
import { Directory, Encoding, Filesystem } from '@capacitor/filesystem'
import { fromBase64, toBase64 } from './base64'
import { fileError } from './fileErrors'
import type { FileEntry } from './files'
import { Phone, type PhonePlugin } from './phonePlugin'

/** What the app uses of the plugin. */
export type FilesystemCalls = Pick<
  FilesystemPlugin,
  | 'readFile'
  | 'writeFile'
  | 'appendFile'
  | 'mkdir'
  | 'readdir'
  | 'stat'
  | 'rename'
  | 'copy'
  | 'deleteFile'
  | 'rmdir'
>

export type SyncCall = Pick<PhonePlugin, 'sync'>

/** Its parts, without empty ones. */
export type Path = readonly string[]

const textOf = (path: Path): string => path.join('/')

const errorCode = {
  missing: 'OS-PLUG-FILE-0008',
  missingParent: 'OS-PLUG-FILE-0011',
}

const hasCode = (error: unknown, code: string) => (error as { code?: string }).code === code

/**
 * The plugin's calls on the app's own folder. Only a rename to a free place is one step. What is not
 * synced may be lost when the phone's power fails.
 */
export function createPhoneFolder(plugin: FilesystemCalls = Filesystem, phone: SyncCall = Phone) {
  const directory = Directory.Data
  const at = (path: Path) => ({ path: textOf(path), directory })

  /** Gives a missing file the error that the app knows. */
  async function call<T>(path: Path, operation: Promise<T>): Promise<T> {
    try {
      return await operation
    } catch (error) {
      throw hasCode(error, errorCode.missing) ? fileError.missing(textOf(path)) : error
    }
  }

  async function find(path: Path): Promise<'file' | 'directory' | undefined> {
    if (path.length === 0) return 'directory'
    try {
      return (await plugin.stat(at(path))).type
    } catch (error) {
      if (hasCode(error, errorCode.missing)) return undefined
      throw error
    }
  }

  async function makeFolder(path: Path): Promise<void> {
    try {
      if (path.length > 0) await plugin.mkdir({ ...at(path), recursive: true })
    } catch (error) {
      if ((await find(path)) !== 'directory') throw error
    }
  }

  /** False, and nothing done, when the target's folder is missing. */
  async function attempt(kind: 'rename' | 'copy', from: Path, to: Path): Promise<boolean> {
    const target = { to: textOf(to), toDirectory: directory }
    try {
      await call<unknown>(from, plugin[kind]({ from: textOf(from), directory, ...target }))
      return true
    } catch (error) {
      if (hasCode(error, errorCode.missingParent)) return false
      throw error
    }
  }

  /** Makes the target's folder only when it is missing, which saves a call. */
  async function place(kind: 'rename' | 'copy', from: Path, to: Path): Promise<void> {
    if (await attempt(kind, from, to)) return
    await makeFolder(to.slice(0, -1))
    if (!(await attempt(kind, from, to))) throw fileError.missing(textOf(to.slice(0, -1)))
  }

  return {
    find,
    makeFolder,
    renameIfFolderExists: (from: Path, to: Path) => attempt('rename', from, to),
    rename: (from: Path, to: Path) => place('rename', from, to),
    copy: (from: Path, to: Path) => place('copy', from, to),
    async readText(path: Path): Promise<string> {
      const file = { ...at(path), encoding: Encoding.UTF8 }
      return (await call(path, plugin.readFile(file))).data as string
    },
    async readBytes(path: Path, offset = 0, length?: number): Promise<Uint8Array> {
      // To the plugin it would mean all that is left.
      if (length === 0) return new Uint8Array()
      const part = { ...at(path), offset, length }
      return fromBase64((await call(path, plugin.readFile(part))).data as string)
    },
    async write(path: Path, content: string | Uint8Array): Promise<void> {
      const file =
        typeof content === 'string'
          ? { data: content, encoding: Encoding.UTF8 }
          : { data: toBase64(content) }
      await plugin.writeFile({ ...at(path), ...file, recursive: true })
    },
    /** Puts the contents of files on the disk, and all that is in folders. */
    syncContents: (paths: readonly Path[]): Promise<void> =>
      phone.sync({ paths: paths.map(textOf), isDeep: true }),
    /** Puts there that these files and folders exist, or no longer do. */
    async syncNames(entries: readonly Path[]): Promise<void> {
      const paths = [...new Set(entries.map(path => textOf(path.slice(0, -1))))]
      // What is done cannot be told as failed for a passing reason.
      await phone.sync({ paths }).catch(() => phone.sync({ paths }))
    },
    append: (path: Path, content: Uint8Array): Promise<void> =>
      plugin.appendFile({ ...at(path), data: toBase64(content) }),
    async list(path: Path): Promise<FileEntry[]> {
      const { files } = await call(path, plugin.readdir(at(path)))
      return files.map(({ name, type, size, mtime }) => {
        const isFolder = type === 'directory'
        const entryPath = [...path, name].join('/')
        return { name, path: entryPath, size: isFolder ? 0 : size, modifiedAt: mtime, isFolder }
      })
    },
    deleteFile: (path: Path): Promise<void> => plugin.deleteFile(at(path)),
    deleteAll: (path: Path): Promise<void> => plugin.rmdir({ ...at(path), recursive: true }),
  }
}

export type PhoneFolder = ReturnType<typeof createPhoneFolder>
