import type { FileChange, Files } from '../files'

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
  const alone: Files['alone'] = work => files.alone(inner => work(watchFiles(inner, watch)))
  const watched =
    (name: keyof Files) =>
    async (...args: unknown[]) => {
      watch(describe(name, args))
      return (files[name] as (...args: unknown[]) => Promise<unknown>).apply(files, args)
    }
  return new Proxy(files, {
    get: (_, name) => (name === 'alone' ? alone : watched(name as keyof Files)),
  })
}

/** All files with their texts. */
export async function readAll(files: Files, folder = ''): Promise<Record<string, string>> {
  const found: Record<string, string> = {}
  for (const { path, isFolder } of await files.list(folder)) {
    if (isFolder) Object.assign(found, await readAll(files, path))
    else found[path] = await files.readText(path)
  }
  return found
}

/**
 * Does the work again and again, each time with its next file operation failing, until it succeeds.
 * Whatever fails must leave all files as they were. Answers how often it failed.
 */
export async function failAtEachOperation(
  phone: { files: Files },
  work: () => Promise<unknown>,
): Promise<number> {
  const { files } = phone
  const before = await readAll(files)
  for (let failing = 0; ; failing++) {
    let count = 0
    phone.files = watchFiles(files, () => {
      if (count++ === failing) throw new Error('EIO')
    })
    try {
      await work()
    } catch {
      const after = await readAll(files)
      if (JSON.stringify(after) === JSON.stringify(before)) continue
      throw new Error(`Operation ${failing} failed and left changes`)
    } finally {
      phone.files = files
    }
    if (count <= failing) return failing
    throw new Error(`The work goes on although operation ${failing} fails`)
  }
}
