import type { FileChange, Files } from './files'

export interface FileOperation {
  name: keyof Files
  /** All that it reads or changes. */
  paths: string[]
  isChange: boolean
}

const pathsOf = (change: FileChange): string[] =>
  'write' in change ? [change.write] : 'move' in change ? [change.move, change.to] : [change.remove]

const reading: readonly string[] = ['exists', 'readText', 'readBytes', 'list']

function describe(name: keyof Files, args: unknown[]): FileOperation {
  const [first, second] = args
  const isPair = name === 'move' || name === 'copy'
  const paths =
    name === 'apply' ? (first as FileChange[]).flatMap(pathsOf) : isPair ? [first, second] : [first]
  return { name, paths: paths as string[], isChange: !reading.includes(name) }
}

/** Lets a test see each operation before it begins. What the watcher throws, the operation rejects with. */
export function watchFiles(files: Files, watch: (operation: FileOperation) => void): Files {
  const watched =
    (name: keyof Files) =>
    async (...args: unknown[]) => {
      watch(describe(name, args))
      return (files[name] as (...args: unknown[]) => Promise<unknown>).apply(files, args)
    }
  return new Proxy(files, { get: (_, name) => watched(name as keyof Files) })
}
