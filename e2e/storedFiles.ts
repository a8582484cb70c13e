import { createHash } from 'node:crypto'
import type { App } from './app'

/** A word for each content: some are too long to be shown when they differ. */
const digest = (text: string) => createHash('sha256').update(text).digest('hex')

/** By their paths in the app's folder. */
export const digestAll = (texts: readonly (readonly [path: string, text: string])[]) =>
  Object.fromEntries(texts.map(([path, text]) => [path, digest(text)]))

/** All files of a folder, which may be missing. */
export async function readFiles(app: App, folder: string): Promise<Record<string, string>> {
  const texts = await app.ask(async ({ files }, root) => {
    const found: [string, string][] = []
    const read = async (place: string) => {
      for (const { path, isFolder } of await files.list(place)) {
        if (isFolder) await read(path)
        else found.push([path.slice('Marvex/'.length), await files.readText(path)])
      }
    }
    if (await files.exists(root!)) await read(root!)
    return found
  }, folder)
  return digestAll(texts)
}
