import { platform } from '../../platform/platform'
import { inApp } from '../../storage/fileManager'
import { pathSegment } from '../../storage/segments'
import type { PageSize } from '../report'
import { PAPER } from '../styles'
import { type Paper, PdfWriter } from './pdfWriter'

/** Unfinished files, which hold a customer's data. What a killed app has left there goes at the next start. */
const WORKSHOP = inApp('UnfinishedReports')

/** So many bytes are written at a time. */
const PIECE = 512 * 1024

let emptied: Promise<void> | undefined

async function emptyWorkshop(): Promise<void> {
  if (await platform.files.exists(WORKSHOP)) await platform.files.remove(WORKSHOP)
}

/** A file that grows out of sight and takes its name when it is whole. */
class GrowingFile {
  private waiting: Uint8Array[] = []
  private size = 0

  private constructor(private readonly path: string) {}

  static async create(name: string): Promise<GrowingFile> {
    emptied ??= emptyWorkshop()
    await emptied
    const path = `${WORKSHOP}/${crypto.randomUUID()}-${name}`
    await platform.files.write(path, '')
    return new GrowingFile(path)
  }

  readonly write = (bytes: Uint8Array): void => {
    this.waiting.push(bytes)
    this.size += bytes.length
  }

  async flush(leastSize = 0): Promise<void> {
    if (this.size <= leastSize) return
    const piece = new Uint8Array(this.size)
    let end = 0
    for (const bytes of this.waiting) {
      piece.set(bytes, end)
      end += bytes.length
    }
    this.waiting = []
    this.size = 0
    await platform.files.append(this.path, piece)
  }

  async moveTo(path: string): Promise<void> {
    await this.flush()
    const isThere = await platform.files.exists(path)
    const move = { move: this.path, to: path }
    await platform.files.apply(isThere ? [{ remove: path }, move] : [move])
  }

  remove(): Promise<void> {
    return platform.files.remove(this.path)
  }
}

export interface PdfReport {
  /** Of the file in the documents folder, without ".pdf". An earlier file of the name is replaced. */
  name: string
  pageSize: PageSize
  /** How many documents there will be. */
  count: number
  /** What `onProgress` says at the start and the end of the writing; 0 and 1 unless given. */
  start?: number
  end?: number
  onProgress?: (fraction: number) => void
  signal?: AbortSignal
}

type Documents = AsyncIterable<string> | Iterable<string>

async function write(
  documents: Documents,
  name: string,
  paper: Paper,
  { onDocument, signal }: { onDocument?: (index: number) => void; signal?: AbortSignal } = {},
): Promise<string | null> {
  const path = `${pathSegment(name)}.pdf`
  const file = await GrowingFile.create(path)
  let writer: PdfWriter | undefined
  try {
    writer = await PdfWriter.open(paper, file.write)
    let index = 0
    for await (const html of documents) {
      signal?.throwIfAborted()
      await addWithRetry(writer, html, signal)
      await file.flush(PIECE)
      onDocument?.(index++)
    }
    signal?.throwIfAborted()
    if (index > 0) {
      await writer.finish()
      await file.moveTo(path)
      return path
    }
  } catch (error) {
    // What went wrong first is what the user has to hear.
    await file.remove().catch(() => {})
    throw error
  } finally {
    writer?.close()
  }
  await file.remove()
  return null
}

/** A phone that is short of memory may manage it the second time. */
async function addWithRetry(writer: PdfWriter, html: string, signal?: AbortSignal): Promise<void> {
  try {
    await writer.add(html, signal)
  } catch {
    signal?.throwIfAborted()
    await writer.add(html, signal)
  }
}

/**
 * Writes complete HTML documents into one PDF. They are asked for one after another and not kept, so
 * a long report needs no more memory than a short one. Answers the path of the file, or null when
 * there was no document; rejects with the signal's reason when it was cancelled.
 */
export async function writePdfReport(
  documents: Documents,
  { name, pageSize, count, start = 0, end = 1, onProgress, signal }: PdfReport,
): Promise<string | null> {
  const onDocument = (index: number) =>
    onProgress?.(Math.min(0.98, start + ((end - start) * (index + 1)) / count))
  const path = await write(documents, name, PAPER[pageSize], { onDocument, signal })
  onProgress?.(end)
  return path
}

export interface PdfOptions {
  /** One complete HTML document. */
  html: string
  /** Of the file in the documents folder, without ".pdf". */
  fileName: string
  /** Of the page in points; A4 unless given. */
  width?: number
  height?: number
}

export const PdfConverter = {
  /** Writes one document as a PDF. */
  async convert({ html, fileName, width, height }: PdfOptions): Promise<{ filePath: string }> {
    const paper = { width: width ?? PAPER.A4.width, height: height ?? PAPER.A4.height }
    const filePath = await write([html], fileName, paper)
    return { filePath: filePath! }
  },
}
