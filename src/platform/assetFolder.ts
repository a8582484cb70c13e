// Reads the shipped files where they lie in the source tree: for the build and for tests, under Node.
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { shippedPath } from './assetTree'
import { databaseFromScript, loadSqlite } from './sqlite'

export const assetFolder = join(import.meta.dirname, '../../assets/')

/** Databases are kept as readable scripts and shipped as files. */
const databaseScripts: Record<string, string> = { 'fiberTesterDB.db': 'database/schema.sql' }

/** Paths of all shipped files, in order. */
export async function listShippedFiles(): Promise<string[]> {
  const scripts = Object.values(databaseScripts)
  const entries = await readdir(assetFolder, { recursive: true, withFileTypes: true })
  return entries
    .filter(entry => entry.isFile() && !entry.name.startsWith('.'))
    .map(entry => `${entry.parentPath}/${entry.name}`.replaceAll('\\', '/'))
    .map(path => path.slice(assetFolder.length).replace(/^\/+/, ''))
    .filter(path => !scripts.includes(path))
    .concat(Object.keys(databaseScripts))
    .sort()
}

export async function readShippedFile(path: string): Promise<Uint8Array> {
  const script = databaseScripts[path]
  if (script === undefined) return new Uint8Array(await readFile(assetFolder + shippedPath(path)))
  return databaseFromScript(await loadSqlite(), await readFile(assetFolder + script, 'utf8'))
}
