// The order of the folders in src/: each imports only from its own row and those above it, and no
// folders import each other in a circle.
import { readFileSync } from 'node:fs'
import { join, posix } from 'node:path'

const rows = [
  ['platform'],
  ['core', 'i18n'],
  ['packets'],
  ['ui'],
  ['ble', 'drivers', 'storage'],
  ['measurement'],
  ['repositories'],
  ['testRun'],
  [
    'accounts',
    'copper',
    'demo',
    'factory',
    'firmware',
    'inspection',
    'jobs',
    'mpo',
    'projects',
    'reports',
    'results',
    'settings',
    'sync',
    'tester',
    'testing',
  ],
  ['shell'],
]
const rowOf = new Map(rows.flatMap((folders, row) => folders.map(folder => [folder, row] as const)))

/** A folder's imports from other folders, each with one line that shows it. */
type Imports = Map<string, Map<string, string>>

const IMPORT = /(?:\bfrom|\bimport|\bimport\()\s*'(\.[^']+)'/g

function readImports(root: string, files: readonly string[]): Imports {
  const imports: Imports = new Map()
  for (const file of files) {
    const [folder, rest] = file.split('/', 2)
    if (!folder || !rest) continue
    const found = imports.get(folder) ?? new Map<string, string>()
    imports.set(folder, found)
    for (const [, path = ''] of readFileSync(join(root, file), 'utf8').matchAll(IMPORT)) {
      const target = posix.join(posix.dirname(file), path)
      const other = target.split('/')[0]!
      if (other !== folder && other !== '..') found.set(other, `${file} imports ${target}`)
    }
  }
  return imports
}

/** The way from a folder back to itself, as its imports. Only folders of one row can have one. */
function findCircle(imports: Imports, start: string): string[] | undefined {
  const seen = new Set<string>()
  const search = (folder: string): string[] | undefined => {
    for (const [next, line] of imports.get(folder) ?? []) {
      if (next === start) return [line]
      if (seen.has(next) || rowOf.get(next) !== rowOf.get(start)) continue
      seen.add(next)
      const rest = search(next)
      if (rest) return [line, ...rest]
    }
    return undefined
  }
  return search(start)
}

/** What breaks the order, a line each. `files` are paths below `root`. */
export function findDisorder(root: string, files: readonly string[]): string[] {
  const imports = readImports(root, files)
  const faults: string[] = []
  for (const [folder, others] of imports) {
    const row = rowOf.get(folder)
    if (row === undefined) {
      faults.push(`${folder}/ has no place in the order of the folders`)
      continue
    }
    for (const [other, line] of others) {
      if (rowOf.get(other)! > row) faults.push(`${line}, which is below it`)
    }
  }
  const inCircles = new Set<string>()
  for (const folder of imports.keys()) {
    const circle = inCircles.has(folder) ? undefined : findCircle(imports, folder)
    if (!circle) continue
    for (const line of circle) inCircles.add(line.split('/')[0]!)
    faults.push(`A circle: ${circle.join('; ')}`)
  }
  return faults
}
