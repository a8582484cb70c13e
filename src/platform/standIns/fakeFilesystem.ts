import { fromBase64, toBase64 } from '../base64'
import type { FileEntry } from '../files'
import type { FilesystemCalls } from '../phoneFolder'
import { createMemoryFiles } from './filesMemory'

const failure = (number: string, message: string) =>
  Object.assign(new Error(message), { code: `OS-PLUG-FILE-00${number}` })

/**
 * Behaves as the phone's plugin does, with its error codes, for tests. Few of its calls are one step
 * on the phone: it asks `beforeStep` before each of them, which may refuse the step or never answer.
 */
export function createFakeFilesystem(
  beforeStep: (kind: 'read' | 'change') => Promise<void> = async () => {},
): FilesystemCalls {
  const files = createMemoryFiles()
  const directories = ['DATA', 'CACHE', 'DOCUMENTS'].map(directory => files.makeFolder(directory))
  const full = (path: string, directory = '') => `${directory}/${path}`
  const parentOf = (path: string) => path.split('/').filter(Boolean).slice(0, -1).join('/')

  async function find(path: string): Promise<FileEntry | undefined> {
    await Promise.all(directories)
    const siblings = await files.list(parentOf(path)).catch(() => [])
    return siblings.find(entry => entry.name === path.split('/').filter(Boolean).at(-1))
  }

  async function demand(path: string): Promise<FileEntry> {
    const entry = await find(path)
    if (!entry) throw failure('08', 'does not exist')
    return entry
  }

  async function demandParent(path: string): Promise<void> {
    const parent = await find(parentOf(path))
    if (!parent?.isFolder) throw failure('11', 'Missing parent directory')
  }

  function checkName(path: string): void {
    const isTooLong = (name: string) => new TextEncoder().encode(name).length > 255
    if (path.split('/').some(isTooLong)) throw failure('13', 'File name too long')
  }

  async function checkTarget(from: string, to: string): Promise<void> {
    checkName(to)
    const source = await demand(from)
    await demandParent(to)
    const target = await find(to)
    if (target && target.isFolder !== source.isFolder) throw failure('09', 'not supported')
    if (target?.isFolder) throw failure('10', 'already exists')
  }

  /** A file is emptied and then filled. */
  async function fill(path: string, content: Uint8Array): Promise<void> {
    for (const end of [0, content.length / 2, content.length]) {
      await beforeStep('change')
      await files.write(path, content.subarray(0, end))
    }
  }

  async function copyTree(from: string, to: string): Promise<void> {
    if (!(await demand(from)).isFolder) return fill(to, await files.readBytes(from))
    await beforeStep('change')
    await files.makeFolder(to)
    for (const { path, name } of await files.list(from)) await copyTree(path, `${to}/${name}`)
  }

  async function removeTree({ path, isFolder }: FileEntry): Promise<void> {
    if (isFolder) for (const entry of await files.list(path)) await removeTree(entry)
    await beforeStep('change')
    await files.remove(path)
  }

  const info = ({ name, isFolder, size, modifiedAt, path }: FileEntry) => ({
    name,
    type: isFolder ? ('directory' as const) : ('file' as const),
    size: isFolder ? 4096 : size,
    mtime: modifiedAt,
    uri: `file:///${path}`,
  })

  return {
    async readFile({ path, directory, encoding, offset = 0, length = 0 }) {
      await beforeStep('read')
      const entry = await demand(full(path, directory))
      if (entry.isFolder) throw failure('09', 'not supported for directories')
      const bytes = await files.readBytes(entry.path, offset, length > 0 ? length : Infinity)
      return { data: encoding ? await files.readText(entry.path) : toBase64(bytes) }
    },
    async writeFile({ path, directory, encoding, data, recursive }) {
      const content = data as string
      checkName(path)
      if (!recursive) await demandParent(full(path, directory))
      await fill(
        full(path, directory),
        encoding ? new TextEncoder().encode(content) : fromBase64(content),
      )
      return { uri: '' }
    },
    async appendFile({ path, directory, data }) {
      const content = fromBase64(data)
      const middle = content.length / 2
      for (const piece of [content.subarray(0, middle), content.subarray(middle)]) {
        await beforeStep('change')
        await files.append(full(path, directory), piece)
      }
    },
    async mkdir({ path, directory, recursive }) {
      checkName(path)
      if (await find(full(path, directory))) throw failure('10', 'already exists')
      if (!recursive) await demandParent(full(path, directory))
      const parts = path.split('/')
      for (const index of parts.keys()) {
        await beforeStep('change')
        await files.makeFolder(full(parts.slice(0, index + 1).join('/'), directory)).catch(() => {
          throw failure('11', 'parent directory creation failed')
        })
      }
    },
    async readdir({ path, directory }) {
      await beforeStep('read')
      const entry = await demand(full(path, directory))
      if (!entry.isFolder) throw failure('09', 'only directories are supported')
      return { files: (await files.list(entry.path)).reverse().map(info) }
    },
    async stat({ path, directory }) {
      await beforeStep('read')
      return info(await demand(full(path, directory)))
    },
    async rename({ from, directory, to, toDirectory }) {
      const [source, target] = [full(from, directory), full(to, toDirectory)]
      await checkTarget(source, target)
      // A file gives way first, so for a moment there is none.
      const old = await find(target)
      if (old) await removeTree(old)
      await beforeStep('change')
      await files.move(source, target)
    },
    async copy({ from, directory, to, toDirectory }) {
      await checkTarget(full(from, directory), full(to, toDirectory))
      await copyTree(full(from, directory), full(to, toDirectory))
      return { uri: '' }
    },
    async deleteFile({ path, directory }) {
      const entry = await demand(full(path, directory))
      if (entry.isFolder && (await files.list(entry.path)).length > 0) {
        throw failure('12', 'Cannot delete directory with children')
      }
      await removeTree(entry)
    },
    async rmdir({ path, directory }) {
      await removeTree(await demand(full(path, directory)))
    },
  }
}
