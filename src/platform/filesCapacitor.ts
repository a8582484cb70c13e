import { fileError } from './fileErrors'
import type { FileChange, Files } from './files'
import { withAlone } from './filesAlone'
import { isWithin, splitEntryPath, splitPath, splitTarget } from './paths'
import { createStepMaker, HIDDEN, isHidden, type Step } from './phoneChanges'
import { createPhoneFolder, type FilesystemCalls, type Path, type SyncCall } from './phoneFolder'
import { createSharedLock } from './sharedLock'

/** Bytes that the results of some tests need. */
const ROOM = 128 * 1024

type Change = FileChange | { copy: string; to: string }

const targetOf = (change: Change): string =>
  'write' in change ? change.write : 'remove' in change ? change.remove : change.to

/** The app's own folder on the phone. */
export function createCapacitorFiles(plugin?: FilesystemCalls, phone?: SyncCall): Files {
  const folder = createPhoneFolder(plugin, phone)
  const stepMaker = createStepMaker(folder)
  const lock = createSharedLock()
  /** True while steps may be left to make: at first, and after the phone has refused to go on. */
  let isUnsettled = true

  async function settle(): Promise<void> {
    if (!isUnsettled) return
    await stepMaker.finish()
    await stepMaker.discard(await stepMaker.findOldPlaces())
    isUnsettled = false
  }

  async function read<T>(work: () => Promise<T>): Promise<T> {
    if (isUnsettled) await lock.change(settle)
    return lock.read(() => {
      if (isUnsettled) throw new Error('EIO: the phone refuses to finish a change of files')
      return work()
    })
  }

  /** What will be at a path after the first steps, from what is there now. */
  async function findAfter(steps: Step[], count: number, path: Path) {
    let origin = path
    for (let index = count - 1; index >= 0; index--) {
      const [from, to] = steps[index]!
      if (isWithin(origin, to)) origin = [...from, ...origin.slice(to.length)]
      else if (isWithin(origin, from)) return undefined
      else if (isWithin(to, origin)) return 'directory'
    }
    return folder.find(origin)
  }

  /** Rejects a change that cannot be made after the steps before it. True when its target is free. */
  async function check(change: Change, steps: Step[], index: number): Promise<boolean> {
    const [from, to] = steps[index]!
    const [source, existing] = await Promise.all([
      'write' in change ? 'file' : findAfter(steps, index, from),
      'remove' in change ? undefined : findAfter(steps, index, to),
    ])
    if ('remove' in change) {
      if (!source) throw fileError.missing(change.remove)
    } else if ('write' in change) {
      if (existing === 'directory') throw fileError.isFolder(change.write)
    } else {
      const origin = 'move' in change ? change.move : change.copy
      if (!source) throw fileError.missing(origin)
      const mayReplace = 'copy' in change && source === 'file' && existing === 'file'
      if (existing && !mayReplace) throw fileError.exists(change.to)
      if (source === 'directory' && isWithin(to, splitPath(origin))) {
        throw fileError.intoItself(change.to)
      }
    }
    return !existing
  }

  async function checkFolder(path: Path, steps: Step[], index: number): Promise<void> {
    const kind = await findAfter(steps, index, path)
    if (kind === 'file') throw fileError.notFolder(path.join('/'))
    if (!kind) await checkFolder(path.slice(0, -1), steps, index)
  }

  async function make(changes: readonly Change[], steps: Step[]): Promise<void> {
    const isFree = await Promise.all(changes.map((change, index) => check(change, steps, index)))
    // Most changes are a new file, which takes one step.
    if (steps.length === 1 && isFree[0] && (await folder.renameIfFolderExists(...steps[0]!))) {
      return folder.syncNames(steps.flat())
    }
    await Promise.all(
      steps.map(([, to], index) => isFree[index] && checkFolder(to.slice(0, -1), steps, index)),
    )
    try {
      await stepMaker.make(steps)
    } catch (error) {
      // What was refused is tried once more.
      isUnsettled = true
      const isMade = await stepMaker.finish()
      isUnsettled = false
      if (!isMade) throw error
    }
  }

  async function prepare(change: Change, place: Path): Promise<void> {
    if ('write' in change) await folder.write(place, change.content)
    else if ('copy' in change) await read(() => folder.copy(splitEntryPath(change.copy), place))
  }

  async function apply(changes: readonly Change[]): Promise<void> {
    const steps = changes.map((change): Step => {
      // A step that the phone refuses at each try would hold up all others.
      const target = splitTarget(targetOf(change))
      if ('move' in change) return [splitEntryPath(change.move), target]
      if ('remove' in change) return [target, stepMaker.newPlace()]
      return [stepMaker.newPlace(), target]
    })
    if (isUnsettled) await lock.change(settle)
    let left = steps.map(([from]) => from)
    try {
      const preparing = changes.map((change, index) => prepare(change, steps[index]![0]))
      // What is still being written when another one fails could not be discarded.
      await Promise.allSettled(preparing)
      await Promise.all(preparing)
      const prepared = left.filter(isHidden)
      if (prepared.length > 0) await folder.syncContents(prepared)
      await lock.change(async () => {
        await settle()
        await make(changes, steps)
      })
      left = steps.map(([, to]) => to)
    } finally {
      if (!isUnsettled) await stepMaker.discard(left)
    }
  }

  return withAlone({
    async exists(path) {
      const parts = splitPath(path)
      return (await read(() => folder.find(parts))) !== undefined
    },
    async readText(path) {
      const parts = splitPath(path)
      return read(() => folder.readText(parts))
    },
    async readBytes(path, start, length) {
      const parts = splitPath(path)
      return read(() => folder.readBytes(parts, start, length))
    },
    async append(path, content) {
      const parts = splitPath(path)
      await lock.change(async () => {
        await settle()
        const kind = await folder.find(parts)
        if (!kind) throw fileError.missing(path)
        if (kind === 'directory') throw fileError.isFolder(path)
        await folder.append(parts, content)
        await folder.syncContents([parts])
      })
    },
    async makeFolder(path) {
      const parts = splitPath(path)
      await lock.change(async () => {
        await settle()
        await folder.makeFolder(parts)
        await folder.syncNames([parts])
      })
    },
    async list(path) {
      const parts = splitPath(path)
      const entries = await read(() => folder.list(parts))
      return entries
        .filter(entry => entry.path !== HIDDEN)
        .sort((a, b) => (a.name < b.name ? -1 : 1))
    },
    write: (path, content) => apply([{ write: path, content }]),
    move: (from, to) => apply([{ move: from, to }]),
    copy: (from, to) => apply([{ copy: from, to }]),
    remove: path => apply([{ remove: path }]),
    apply,
    async keepRoom() {
      // Phones tell how much is free, but not how much of it an app may have.
      const place = stepMaker.newPlace()
      try {
        await folder.write(place, ' '.repeat(ROOM))
        return true
      } catch {
        return false
      } finally {
        await stepMaker.discard([place])
      }
    },
  })
}
