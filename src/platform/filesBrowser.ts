import type { FileChange, Files } from './files'
import { withAlone } from './filesAlone'
import type { FileTree } from './fileTree'
import type { Ask } from './workerCalls'

/** A view would travel with all of the buffer that it looks at. */
const withoutRest = (change: FileChange): FileChange =>
  'write' in change && typeof change.content !== 'string'
    ? { ...change, content: change.content.slice() }
    : change

/** The browser's files are a tree in the storage worker. */
export function createBrowserFiles(ask: Ask<FileTree>): Files {
  const apply = (changes: readonly FileChange[]) => ask('apply', changes.map(withoutRest))
  return withAlone({
    exists: path => ask('exists', path),
    readText: path => ask('readText', path),
    readBytes: (...part) => ask('readBytes', ...part),
    write: (path, content) => apply([{ write: path, content }]),
    append: (path, content) => ask('append', path, content.slice()),
    makeFolder: path => ask('makeFolder', path),
    list: path => ask('list', path),
    move: (from, to) => apply([{ move: from, to }]),
    copy: (from, to) => ask('copy', from, to),
    remove: path => apply([{ remove: path }]),
    apply,
    keepRoom: () => ask('keepRoom'),
  })
}
