import { Directory, Filesystem } from '@capacitor/filesystem'
import { toBase64 } from './base64'
import type { FilesystemCalls } from './phoneFolder'
import { type HandedOver, Phone, type PhonePlugin } from './phonePlugin'
import { download } from './share'

/**
 * The documents that other apps can read too and that outlive this one. The documents folder of the app
 * itself is among its `files`. When a file cannot be put there, nothing of it stays.
 */
export interface Documents {
  save(file: File, cancelled?: AbortSignal): Promise<void>
  /** Lets the user choose place and name. False when he decides against it. */
  saveAs(file: File): Promise<boolean>
  /** Among his downloads. A phone replaces what this app has put there under the same name. */
  download(file: File): Promise<void>
}

/** A browser asks the user where, or has a folder for it. */
export const createBrowserDocuments = (): Documents => ({
  save: async file => void download(file),
  async saveAs(file) {
    download(file)
    return true
  },
  download: async file => void download(file),
})

/** Bytes that the phone is given at once. */
const PIECE = 1024 * 1024

interface Place {
  path: string
  directory: Directory
}

export function createPhoneDocuments(
  filesystem: FilesystemCalls = Filesystem,
  phone: Pick<PhonePlugin, 'saveAs' | 'download'> = Phone,
): Documents {
  async function write(place: Place, file: File, cancelled?: AbortSignal): Promise<void> {
    await filesystem.writeFile({ ...place, data: '' })
    for (let start = 0; start < file.size; start += PIECE) {
      cancelled?.throwIfAborted()
      const piece = await file.slice(start, start + PIECE).arrayBuffer()
      await filesystem.appendFile({ ...place, data: toBase64(new Uint8Array(piece)) })
    }
  }

  // It may never have been there.
  const discard = (place: Place) => filesystem.deleteFile(place).catch(() => {})

  /** The phone takes it from a file in the cache folder. */
  async function handOver<T>(file: File, take: (from: HandedOver) => Promise<T>): Promise<T> {
    const path = `${crypto.randomUUID()}.part`
    const place = { path, directory: Directory.Cache }
    try {
      await write(place, file)
      return await take({ path, name: file.name, type: file.type })
    } finally {
      await discard(place)
    }
  }

  return {
    /** Into the folder "Documents" that all apps share. */
    async save(file, cancelled) {
      const directory = Directory.Documents
      // What the app leaves there when it ends half way must not look like the whole.
      const half = { path: `${file.name}.part`, directory }
      try {
        await write(half, file, cancelled)
        await filesystem.rename({
          from: half.path,
          directory,
          to: file.name,
          toDirectory: directory,
        })
      } catch (error) {
        await discard(half)
        throw error
      }
    },
    saveAs: async file => (await handOver(file, phone.saveAs)).isSaved,
    download: file => handOver(file, phone.download),
  }
}
