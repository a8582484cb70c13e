import type { Files } from './files'
import { createSharedLock } from './sharedLock'

/** Adds what needs the files for itself; to the lock, every other change is one of many. */
export function withAlone(files: Omit<Files, 'alone'>): Files {
  const lock = createSharedLock()
  const own: Files = { ...files, alone: work => work(own) }
  return {
    ...files,
    write: (...change) => lock.read(() => files.write(...change)),
    append: (...change) => lock.read(() => files.append(...change)),
    makeFolder: path => lock.read(() => files.makeFolder(path)),
    move: (...change) => lock.read(() => files.move(...change)),
    copy: (...change) => lock.read(() => files.copy(...change)),
    remove: path => lock.read(() => files.remove(path)),
    apply: changes => lock.read(() => files.apply(changes)),
    alone: work => lock.change(() => work(own)),
  }
}
