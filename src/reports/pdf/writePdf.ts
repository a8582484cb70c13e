import { platform } from '../../platform/platform'
import type { PageSize } from '../report'
import { writeReport } from '../reportFile'
import { PAPER } from '../styles'
import { type Paper, PdfWriter } from './pdfWriter'

/** So many bytes are written at a time. */
const PIECE = 512 * 1024

/** Adds to a file in large pieces. */
class Appender {
  private waiting: Uint8Array[] = []
  private size = 0

  constructor(private readonly path: string) {}

  readonly add = (bytes: Uint8Array): void => {
    this.waiting.push(bytes)
    this.size += bytes.length
  }

  async flush(leastSize = 1): Promise<void> {
    if (this.size < leastSize) return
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

interface Watch {
  onDocument?: (index: number) => void
  signal?: AbortSignal
}

const write = (
  documents: Documents,
  name: string,
  paper: Paper,
  { onDocument, signal }: Watch = {},
) =>
  writeReport(`${name}.pdf`, async path => {
    const file = new Appender(path)
    const writer = await PdfWriter.open(paper, file.add)
    try {
      let count = 0
      for await (const html of documents) {
        signal?.throwIfAborted()
        await addWithRetry(writer, html, signal)
        await file.flush(PIECE)
        onDocument?.(count++)
      }
      signal?.throwIfAborted()
      if (count === 0) return false
      await writer.finish()
      await file.flush()
      return true
    } finally {
      writer.close()
    }
  })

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
 * a long report needs no more memory than a short one. Answers the path of the file, or nothing
 * when there was no document; rejects with the signal's reason when it was cancelled.
 */
export async function writePdfReport(
  documents: Documents,
  { name, pageSize, count, start = 0, end = 1, onProgress, signal }: PdfReport,
): Promise<string | undefined> {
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
