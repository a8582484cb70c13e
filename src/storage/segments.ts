/**
 * One part of a path. Names come from users, files and the cloud; none may lead to another folder,
 * and an empty one would mean the folder above.
 */
export function pathSegment(name: string | undefined): string {
  if (!name || name === '.' || name === '..' || /[/\\\0]/.test(name)) {
    throw new Error(`"${name ?? ''}" cannot be the name of a file or folder`)
  }
  return name
}

export function isPathSegment(name: string): boolean {
  try {
    return pathSegment(name) === name
  } catch {
    return false
  }
}
