/** Where a file lies: the editions share one set, kept under the main one's name. */
export const shippedPath = (path: string): string => path.replace(/^Tarnello(?=\/|$)/, 'Marvex')

/** Names directly in a folder, given the paths of all files. */
export function namesIn(paths: Iterable<string>, folder: string): string[] {
  const prefix = shippedPath(folder).split('/').filter(Boolean).join('/')
  const start = prefix === '' ? 0 : prefix.length + 1
  const names = new Set<string>()
  for (const path of paths) {
    if (prefix === '' || path.startsWith(`${prefix}/`)) names.add(path.slice(start).split('/')[0]!)
  }
  return [...names]
}
