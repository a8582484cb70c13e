import shippedFiles from 'virtual:shipped-files'
import { namesIn, shippedPath } from './assetTree'
import { fileError } from './fileErrors'

/** Files shipped with the app, read only. Paths are relative to the asset folder. */
export interface Assets {
  /** Names of the files and folders directly in the folder; empty for a missing one. */
  list(folder: string): Promise<string[]>
  /** Rejects with "ENOENT" in the message when the asset is missing. */
  readText(path: string): Promise<string>
  readBytes(path: string): Promise<Uint8Array>
  /** Address for an image, a sound or a link. */
  url(path: string): string
}

/** The asset folder beside the page. */
export function createServedAssets(): Assets {
  const files = new Set(shippedFiles)
  const url = (path: string) =>
    `assets/${shippedPath(path).split('/').map(encodeURIComponent).join('/')}`

  async function load(path: string): Promise<Response> {
    // A server may answer a missing file with the start page.
    if (!files.has(shippedPath(path))) throw fileError.missing(path)
    const response = await fetch(url(path))
    if (!response.ok) throw new Error(`The asset '${path}' cannot be loaded (${response.status})`)
    // Also one that a newer version of the app no longer has, while this page is still open.
    if (response.headers.get('content-type')?.includes('html')) throw fileError.missing(path)
    return response
  }

  return {
    async list(folder) {
      return namesIn(files, folder)
    },
    async readText(path) {
      return (await load(path)).text()
    },
    async readBytes(path) {
      return new Uint8Array(await (await load(path)).arrayBuffer())
    },
    url,
  }
}
