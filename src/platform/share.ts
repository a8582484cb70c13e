import { Directory, Filesystem } from '@capacitor/filesystem'
import { Share as SharePlugin } from '@capacitor/share'
import type { Files } from './files'
import { Phone, type PhonePlugin } from './phonePlugin'

/**
 * 'shared': another app or the user has the file. 'closed': the sheet was closed, which may have been
 * after a choice. 'cancelled': the user decided against it.
 */
export type ShareOutcome = 'shared' | 'closed' | 'cancelled' | 'failed'

export interface Share {
  /**
   * Browsers hand nothing over long after a tap, and phones nothing while another app is in front: the
   * user has to tap once more then.
   */
  needsTap(): boolean
  /** Whether other apps take such a file. Where none does, `shareFile` puts it among the downloads. */
  canShare(name: string): boolean
  /** Hands a file of the documents folder to another app, with a text where that takes one. */
  shareFile(path: string, title?: string, text?: string): Promise<ShareOutcome>
  /**
   * True where the other app now reads the file itself, and nobody knows until when. One that was made only
   * for that has to stay until the next start.
   */
  mayStillRead(outcome: ShareOutcome): boolean
  /** Shows a file of the documents folder in a viewer; 'shared' once it is there. */
  openFile(path: string): Promise<ShareOutcome>
}

const mediaTypes: Record<string, string> = {
  csv: 'text/csv',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  json: 'application/json',
  pdf: 'application/pdf',
  png: 'image/png',
  txt: 'text/plain',
  zip: 'application/zip',
}

const mediaTypeOf = (name: string): string =>
  mediaTypes[name.split('.').at(-1)!.toLowerCase()] ?? 'application/octet-stream'

/** What a browser shows by itself. Never pages or drawings: their scripts would run as this app. */
const shownTypes = ['application/pdf', 'image/jpeg', 'image/png', 'text/plain']

/** Most phones leave PDFs to another app. What their browser opened would be saved without its name. */
const needsViewer = ({ type }: File): boolean =>
  type === 'application/pdf' && !navigator.pdfViewerEnabled

// Long enough for a slow browser to take the file over.
const ADDRESS_LIFE_MS = 60_000

function addressOf(file: File): string {
  const address = URL.createObjectURL(file)
  setTimeout(() => URL.revokeObjectURL(address), ADDRESS_LIFE_MS)
  return address
}

/** Puts the file among the user's downloads. */
export function download(file: File): ShareOutcome {
  const link = document.createElement('a')
  link.href = addressOf(file)
  link.download = file.name
  link.click()
  return 'shared'
}

/** Bytes of a file that are loaded at once. */
const PIECE = 1024 * 1024

type ReadFiles = Pick<Files, 'readBytes'>

/** By pieces, which the browser keeps outside of the app's memory. */
async function load(files: ReadFiles, path: string): Promise<File> {
  const name = path.split('/').at(-1)!
  const pieces: Blob[] = []
  do {
    const bytes = await files.readBytes(path, pieces.length * PIECE, PIECE)
    pieces.push(new Blob([bytes as Uint8Array<ArrayBuffer>]))
  } while (pieces.at(-1)!.size === PIECE)
  return new File(pieces, name, { type: mediaTypeOf(name) })
}

/** Puts a file of the documents folder among the downloads of a browser. */
export const saveToDownloads = async (files: ReadFiles, path: string): Promise<void> =>
  void download(await load(files, path))

/** Tells a failure as an outcome, with its reason in the console. */
async function told(path: string, work: () => Promise<ShareOutcome>): Promise<ShareOutcome> {
  try {
    return await work()
  } catch (error) {
    const { name, message } = error as Error
    if (name === 'AbortError' || message === 'Share canceled') return 'cancelled'
    console.warn(`The file '${path}' cannot be handed over`, error)
    return 'failed'
  }
}

export function createBrowserShare(files: ReadFiles): Share {
  /** Desktops and some kinds of file have no share sheet. */
  const hasSheet = (data: ShareData): boolean => navigator.canShare?.(data) === true

  async function share(file: File, title?: string, text?: string): Promise<ShareOutcome> {
    const data = { files: [file], title, text }
    if (!hasSheet(data) || !navigator.userActivation.isActive) return download(file)
    await navigator.share(data)
    return 'shared'
  }

  return {
    needsTap: () => !navigator.userActivation.isActive,
    canShare: name => hasSheet({ files: [new File([], name, { type: mediaTypeOf(name) })] }),
    mayStillRead: () => false,
    shareFile: (path, title, text) =>
      told(path, async () => share(await load(files, path), title, text)),
    openFile: path =>
      told(path, async () => {
        const file = await load(files, path)
        if (needsViewer(file)) return share(file)
        const isShown = shownTypes.includes(file.type) && open(addressOf(file)) !== null
        return isShown ? 'shared' : download(file)
      }),
  }
}

/** Where a file of the documents folder lies on the phone. Rejects when there is none. */
export async function findOnPhone(path: string): Promise<string> {
  const file = { path, directory: Directory.Data }
  // A missing file has an address, too.
  await Filesystem.stat(file)
  return (await Filesystem.getUri(file)).uri
}

export function createPhoneShare(phone: Pick<PhonePlugin, 'view'> = Phone): Share {
  async function share(file: string, title?: string, text?: string): Promise<ShareOutcome> {
    const { activityType } = await SharePlugin.share({ files: [file], title, text })
    return activityType ? 'shared' : 'closed'
  }

  return {
    // From the background a phone opens no other app.
    needsTap: () => document.hidden,
    canShare: () => true,
    mayStillRead: outcome => outcome === 'shared' || outcome === 'closed',
    shareFile: (path, title, text) =>
      told(path, async () => share(await findOnPhone(path), title, text)),
    openFile: path =>
      told(path, async () => {
        const file = await findOnPhone(path)
        const { isOpen } = await phone.view({ path, type: mediaTypeOf(path) })
        // Without a viewer some other app may still have a use for it.
        return isOpen ? 'shared' : share(file)
      }),
  }
}
