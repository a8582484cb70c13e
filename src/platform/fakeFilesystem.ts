/*
 * Backs the plugin interface FilesystemCalls with the in-memory files, so that the phone's file
 * code can be tested. Calls join directory and path into one path in that memory tree, such as
 * "DATA/a.json". Preconditions are checked first, through demand, find and checkTarget, and broken
 * ones throw the plugin's numbered error. Only then does a call hand the work to the memory files,
 * and info turns their entries into the plugin's form.
 */
import { fromBase64, toBase64 } from './base64'
import type { FileEntry } from './files'
import type { FilesystemCalls } from './filesCapacitor'
import { createMemoryFiles } from './filesMemory'

/**
 * The number needs both its digits: '08' gives the code OS-PLUG-FILE-0008.
 */
const failure = (number: string, message: string) =>
  Object.assign(new Error(message), { code: `OS-PLUG-FILE-00${number}` })

/** Behaves as the phone's plugin does, with its error codes, for tests. */
export function createFakeFilesystem(): FilesystemCalls {
  const files = createMemoryFiles()
  // The two roots are plain folders at the top of the tree. Without them checkTarget would find no
  // parent for a target such as "DATA/new.json".
  for (const directory of ['DATA', 'CACHE']) void files.makeFolder(directory)
  const full = (path: string, directory = '') => `${directory}/${path}`

  // Looks the name up in the listing of its parent. A parent that cannot be listed counts as
  // empty, so the answer is undefined and not an error. Empty parts drop out: "DATA/" finds the
  // folder DATA itself.
  async function find(path: string): Promise<FileEntry | undefined> {
    const parts = path.split('/').filter(Boolean)
    const siblings = await files.list(parts.slice(0, -1).join('/')).catch(() => [])
    return siblings.find(entry => entry.name === parts.at(-1))
  }

  async function demand(path: string): Promise<FileEntry> {
    const entry = await find(path)
    if (!entry) throw failure('08', 'does not exist')
    return entry
  }

  // The order decides which code is told: a missing source, then a missing parent, then a file
  // against a folder, then a folder that is already there. A file over a file passes.
  async function checkTarget(from: string, to: string): Promise<void> {
    const source = await demand(from)
    const parent = await find(to.split('/').slice(0, -1).join('/'))
    if (!parent?.isFolder) throw failure('11', 'Missing parent directory')
    const target = await find(to)
    if (target && target.isFolder !== source.isFolder) throw failure('09', 'not supported')
    if (target?.isFolder) throw failure('10', 'already exists')
  }

  const info = ({ name, isFolder, size, modifiedAt, path }: FileEntry) => ({
    name,
    type: isFolder ? ('directory' as const) : ('file' as const),
    size: isFolder ? 4096 : size,
    mtime: modifiedAt,
    uri: `file:///${path}`,
  })

  return {
    async readFile({ path, directory, encoding }) {
      const entry = await demand(full(path, directory))
      if (entry.isFolder) throw failure('09', 'not supported for directories')
      const bytes = await files.readBytes(entry.path)
      return { data: encoding ? await files.readText(entry.path) : toBase64(bytes) }
    },
    async writeFile({ path, directory, encoding, data }) {
      const content = data as string
      await files.write(full(path, directory), encoding ? content : fromBase64(content))
      return { uri: '' }
    },
    async mkdir({ path, directory }) {
      if (await find(full(path, directory))) throw failure('10', 'already exists')
      await files.makeFolder(full(path, directory)).catch(() => {
        throw failure('11', 'parent directory creation failed')
      })
    },
    async readdir({ path, directory }) {
      const entry = await demand(full(path, directory))
      if (!entry.isFolder) throw failure('09', 'only directories are supported')
      // The order of the memory files is turned round, so a caller that needs the names sorted has
      // to do it itself.
      return { files: (await files.list(entry.path)).reverse().map(info) }
    },
    async stat({ path, directory }) {
      return info(await demand(full(path, directory)))
    },
    async rename({ from, directory, to, toDirectory }) {
      await checkTarget(full(from, directory), full(to, toDirectory))
      // In one step with the move: a file gives way, also one that came a moment ago.
      files.remove(full(to, toDirectory)).catch(() => {})
      // The memory files refuse to move onto something that exists, so the removal has to be under
      // way first. Its failure is dropped, as often nothing is there to remove.
      await files.move(full(from, directory), full(to, toDirectory))
    },
    async copy({ from, directory, to, toDirectory }) {
      await checkTarget(full(from, directory), full(to, toDirectory))
      // Nothing is removed beforehand, unlike in rename: a copy replaces a file by itself.
      await files.copy(full(from, directory), full(to, toDirectory))
      return { uri: '' }
    },
    async deleteFile({ path, directory }) {
      await demand(full(path, directory))
      await files.remove(full(path, directory))
    },
    async rmdir({ path, directory }) {
      await demand(full(path, directory))
      await files.remove(full(path, directory))
    },
  }
}
