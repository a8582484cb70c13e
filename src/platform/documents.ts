import { Directory, Filesystem } from '@capacitor/filesystem'
import { toBase64 } from './base64'
import type { FilesystemCalls } from './phoneFolder'
import { download } from './share'

/**
 * The documents that other apps can read too and that outlive this one. The documents folder of the app
 * itself is among its `files`.
 */
export interface Documents {
  /** Puts a file there. When that fails or is cancelled, nothing of it stays. */
  save(file: File, cancelled?: AbortSignal): Promise<void>
}

/** A browser asks the user where, or has a folder for it. */
export const createBrowserDocuments = (): Documents => ({
  save: async file => void download(file),
})

/** Bytes that the phone is given at once. */
const PIECE = 1024 * 1024

/** The folder "Documents" that all apps share. */
export function createPhoneDocuments(plugin: FilesystemCalls = Filesystem): Documents {
  const directory = Directory.Documents
  return {
    async save(file, cancelled) {
      // What the app leaves there when it ends half way must not look like the whole.
      const half = { path: `${file.name}.part`, directory }
      try {
        await plugin.writeFile({ ...half, data: '' })
        for (let start = 0; start < file.size; start += PIECE) {
          cancelled?.throwIfAborted()
          const piece = await file.slice(start, start + PIECE).arrayBuffer()
          await plugin.appendFile({ ...half, data: toBase64(new Uint8Array(piece)) })
        }
        await plugin.rename({ from: half.path, directory, to: file.name, toDirectory: directory })
      } catch (error) {
        // It may never have been there.
        await plugin.deleteFile(half).catch(() => {})
        throw error
      }
    },
  }
}
