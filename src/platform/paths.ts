import { fileError } from './fileErrors'

/**
 * Parts of a path in the documents folder, without the empty ones. It refuses what could lead out
 * of the folder or mean another file on another system.
 */
export function splitPath(path: string): string[] {
  const parts = path.split('/').filter(part => part !== '')
  for (const part of parts) {
    if (part === '.' || part === '..' || /[\\\0]/.test(part)) {
      throw new Error(`EINVAL: invalid path, '${path}'`)
    }
  }
  return parts
}

/** The same for an operation that the root itself cannot undergo. */
export function splitEntryPath(path: string): string[] {
  const parts = splitPath(path)
  if (parts.length === 0) throw new Error(`EINVAL: the documents folder itself, '${path}'`)
  return parts
}

/** Of phones' file systems, in bytes. */
export const LONGEST_NAME = 255

/** The same for what is to be made; every phone takes its names. */
export function splitTarget(path: string): string[] {
  const parts = splitEntryPath(path)
  const isTooLong = (part: string) => new TextEncoder().encode(part).length > LONGEST_NAME
  if (parts.some(isTooLong)) throw fileError.nameTooLong(path)
  return parts
}

/** True for the folder itself and for all in it. */
export function isWithin(path: readonly string[], folder: readonly string[]): boolean {
  return folder.every((part, index) => path[index] === part)
}
