/*
 * The plugin's file calls are played out on a fake disk, where paths start with the directory's
 * name, as in "DATA/a/b". Calls check their paths and then change the disk in small steps, waiting
 * for `beforeStep` before each one. A step that is refused or never answered therefore leaves the
 * disk as an interrupted call would, for instance with a half-filled file. `cutPower` then takes
 * away what `sync` has not kept.
 */
import { fromBase64, toBase64 } from '../base64'
import type { FilesystemCalls } from '../phoneFolder'
import type { PhonePlugin } from '../phonePlugin'
import { createFakeDisk, folderOf } from './fakeDisk'

/**
 * The number has two digits: "08" becomes "OS-PLUG-FILE-0008".
 */
const failure = (number: string, message: string) =>
  Object.assign(new Error(message), { code: `OS-PLUG-FILE-00${number}` })

/**
 * Empty parts and doubled slashes vanish: "DATA" and "/a//b/" give "DATA/a/b". The disk finds
 * entries by their exact path, so paths have to take this form first.
 */
const joined = (...parts: (string | undefined)[]): string =>
  parts.flatMap(part => part?.split('/').filter(Boolean) ?? []).join('/')

/**
 * Behaves as the phone's plugins do, with their error codes, for tests. Few of their calls are one step
 * on the phone: it asks `beforeStep` before each of them, which may refuse the step or never answer.
 */
export function createFakeFilesystem(
  beforeStep: (kind: 'read' | 'change') => Promise<void> = async () => {},
) {
  const disk = createFakeDisk(['DATA', 'CACHE', 'DOCUMENTS'])

  function demand(path: string) {
    const entry = disk.find(path)
    if (!entry) throw failure('08', 'does not exist')
    return entry
  }

  function demandParent(path: string): void {
    if (!disk.find(folderOf(path))?.isFolder) throw failure('11', 'Missing parent directory')
  }

  // The limit counts bytes of UTF-8, not characters: 128 times "ä" makes 256 bytes and is too
  // long.
  function checkName(path: string): void {
    const isTooLong = (name: string) => new TextEncoder().encode(name).length > 255
    if (path.split('/').some(isTooLong)) throw failure('13', 'File name too long')
  }

  // `rename` and `copy` ask this before their first step, so a refusal changes nothing. A file may
  // take the place of a file, but a folder replaces nothing and can't be replaced.
  function checkTarget(from: string, to: string): void {
    checkName(to)
    const source = demand(from)
    demandParent(to)
    const target = disk.find(to)
    if (target && target.isFolder !== source.isFolder) throw failure('09', 'not supported')
    if (target?.isFolder) throw failure('10', 'already exists')
  }

  // Goes up until it meets a folder that exists, then makes the missing ones from the top down:
  // for "DATA/a/b" first "DATA/a". If a step is refused, the folders made so far remain.
  async function makeFolders(path: string): Promise<void> {
    if (disk.find(path)?.isFolder) return
    await makeFolders(folderOf(path))
    await beforeStep('change')
    // Looked up again because a file may stand here, or another call may have made the entry
    // during the wait.
    if (disk.find(path)) throw failure('11', 'parent directory creation failed')
    disk.makeFolder(path)
  }

  /** A file is emptied and then filled. */
  async function fill(path: string, content: Uint8Array): Promise<void> {
    // `subarray` cuts fractions off, so a file of 5 bytes is written with 0, then 2, then 5 bytes.
    for (const end of [0, content.length / 2, content.length]) {
      await beforeStep('change')
      disk.write(path, content.subarray(0, end))
    }
  }

  // The folder is made before its content, and an interrupted copy leaves the part that was done.
  async function copyTree(from: string, to: string): Promise<void> {
    const { isFolder, bytes } = demand(from)
    if (!isFolder) return fill(to, bytes)
    await beforeStep('change')
    disk.makeFolder(to)
    for (const path of disk.list(from)) await copyTree(path, to + path.slice(from.length))
  }

  // Children go first, so a parent is still there when a step in between is refused.
  async function removeTree(path: string): Promise<void> {
    for (const entry of disk.list(path)) await removeTree(entry)
    await beforeStep('change')
    disk.remove(path)
  }

  // Syncing a file keeps its bytes, while its name is kept by syncing the folder that holds it. A
  // deep sync takes a folder before its content.
  async function syncTree(path: string, isDeep: boolean): Promise<void> {
    await beforeStep('change')
    // The entry may have gone during the wait, and the disk's `sync` needs one that exists.
    demand(path)
    disk.sync(path)
    if (isDeep) for (const entry of disk.list(path)) await syncTree(entry, true)
  }

  function info(path: string) {
    const { isFolder, bytes, modifiedAt } = demand(path)
    // Folders report a fixed size, whatever they hold.
    return {
      name: path.slice(folderOf(path).length + 1),
      type: isFolder ? ('directory' as const) : ('file' as const),
      size: isFolder ? 4096 : bytes.length,
      mtime: modifiedAt,
      uri: `file:///${path}`,
    }
  }

  return {
    cutPower: disk.cutPower,
    async readFile({ path, directory, encoding, offset = 0, length = 0 }) {
      await beforeStep('read')
      const { isFolder, bytes } = demand(joined(directory, path))
      if (isFolder) throw failure('09', 'not supported for directories')
      // Text is the whole file, with a byte order mark kept as a character; offset and length
      // count just for base64.
      if (encoding) return { data: new TextDecoder('utf-8', { ignoreBOM: true }).decode(bytes) }
      // A length of 0 reads to the end. Offset 2 with length 3 gives the bytes 2, 3 and 4.
      return { data: toBase64(bytes.slice(offset, length > 0 ? offset + length : undefined)) }
    },
    async writeFile({ path, directory, encoding, data, recursive }) {
      const content = data as string
      const target = joined(directory, path)
      checkName(path)
      if (recursive) await makeFolders(folderOf(target))
      else demandParent(target)
      await fill(target, encoding ? new TextEncoder().encode(content) : fromBase64(content))
      return { uri: '' }
    },
    async appendFile({ path, directory, data }) {
      const target = joined(directory, path)
      const content = fromBase64(data)
      const middle = content.length / 2
      // Appending takes two steps, so a refused second one leaves the first half in the file.
      for (const piece of [content.subarray(0, middle), content.subarray(middle)]) {
        await beforeStep('change')
        // Read again after each wait, so a piece lands behind what is there by then. A missing
        // file is an error; appending doesn't create it.
        const { bytes } = demand(target)
        // The disk's bytes must not be changed in place, because the synced state may share the
        // same array.
        const longer = new Uint8Array(bytes.length + piece.length)
        longer.set(bytes)
        longer.set(piece, bytes.length)
        disk.write(target, longer)
      }
    },
    async mkdir({ path, directory, recursive }) {
      const target = joined(directory, path)
      checkName(path)
      if (disk.find(target)) throw failure('10', 'already exists')
      // With the parent known to exist, `makeFolders` has a single folder to make.
      if (!recursive) demandParent(target)
      await makeFolders(target)
    },
    async readdir({ path, directory }) {
      await beforeStep('read')
      const folder = joined(directory, path)
      if (!demand(folder).isFolder) throw failure('09', 'only directories are supported')
      return { files: disk.list(folder).map(info) }
    },
    async stat({ path, directory }) {
      await beforeStep('read')
      return info(joined(directory, path))
    },
    async rename({ from, directory, to, toDirectory }) {
      const [source, target] = [joined(directory, from), joined(toDirectory, to)]
      checkTarget(source, target)
      // A file gives way first, so for a moment there is none.
      if (disk.find(target)) await removeTree(target)
      await beforeStep('change')
      // A folder moves with all its content in this one step.
      disk.move(source, target)
    },
    async copy({ from, directory, to, toDirectory }) {
      const [source, target] = [joined(directory, from), joined(toDirectory, to)]
      checkTarget(source, target)
      await copyTree(source, target)
      return { uri: '' }
    },
    async deleteFile({ path, directory }) {
      const target = joined(directory, path)
      demand(target)
      // Here a folder has to be empty, whereas `rmdir` removes it with its content.
      if (disk.list(target).length > 0) throw failure('12', 'Cannot delete directory with children')
      await removeTree(target)
    },
    async rmdir({ path, directory }) {
      const target = joined(directory, path)
      demand(target)
      await removeTree(target)
    },
    async sync({ paths, isDeep = false }) {
      // Paths are taken as lying in "DATA" and synced one after another, so a failure leaves the
      // later ones unsynced.
      for (const path of paths) await syncTree(joined('DATA', path), isDeep)
    },
  } satisfies FilesystemCalls & Pick<PhonePlugin, 'sync'> & Record<string, unknown>
}
