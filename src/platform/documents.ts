import { Directory, Filesystem } from '@capacitor/filesystem'
import type { ReadFiles } from './loadFile'
import type { FilesystemCalls } from './phoneFolder'
import { saveToDownloads } from './share'

/** The user's own documents, which other apps can read and which outlive this one. */
export interface Documents {
  /** Puts a copy of one of the app's files there. When that fails, nothing of it stays. */
  save(path: string): Promise<void>
}

/** A browser asks the user where, or has a folder for it. */
export const createBrowserDocuments = (files: ReadFiles): Documents => ({
  save: path => saveToDownloads(files, path),
})

/** The folder "Documents" that all apps share. */
export function createPhoneDocuments(plugin: FilesystemCalls = Filesystem): Documents {
  const directory = Directory.Documents
  return {
    async save(path) {
      const name = path.split('/').at(-1)!
      // What the app leaves there when it ends half way must not look like the whole.
      const half = `${name}.part`
      const from = { from: path, directory: Directory.Data }
      try {
        await plugin.copy({ ...from, to: half, toDirectory: directory })
        await plugin.rename({ from: half, directory, to: name, toDirectory: directory })
      } catch (error) {
        // It may never have been there.
        await plugin.deleteFile({ path: half, directory }).catch(() => {})
        throw error
      }
    },
  }
}
