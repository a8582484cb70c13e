import { writeDocument } from '../../repositories/documents'
import type { PageSize } from '../report'
import { PAPER } from '../styles'
import type { Paper, PdfWriter } from './pdfWriter'

export interface PdfReport {
  /** Of the file in the documents folder, without ".pdf". An earlier file of the name is replaced. */
  name: string
  pageSize: PageSize
  /** How many documents there will be, which only `onProgress` needs to know. */
  count?: number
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

/** A PDF in the pieces in which it grows; none when there is no document. */
async function* makePdf(documents: Documents, paper: Paper, { onDocument, signal }: Watch = {}) {
  const pieces: Uint8Array<ArrayBuffer>[] = []
  // Larger than all else of the reports, and not needed before.
  const { PdfWriter } = await import('./pdfWriter')
  const writer = await PdfWriter.open(paper, piece => pieces.push(piece))
  try {
    let count = 0
    for await (const html of documents) {
      signal?.throwIfAborted()
      await addWithRetry(writer, html, signal)
      yield* pieces.splice(0)
      onDocument?.(count)
      count++
    }
    signal?.throwIfAborted()
    if (count === 0) return
    await writer.finish()
    yield* pieces
  } finally {
    writer.close()
  }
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
 * a long report needs no more memory than a short one. Answers the path of the file, or nothing
 * when there was no document; rejects with the signal's reason when it was cancelled.
 */
export async function writePdfReport(
  documents: Documents,
  { name, pageSize, count = 1, start = 0, end = 1, onProgress, signal }: PdfReport,
): Promise<string | undefined> {
  const onDocument = (index: number) =>
    onProgress?.(Math.min(0.98, start + ((end - start) * (index + 1)) / count))
  const path = await writeDocument(
    `${name}.pdf`,
    makePdf(documents, PAPER[pageSize], { onDocument, signal }),
    signal,
  )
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
    const filePath = await writeDocument(`${fileName}.pdf`, makePdf([html], paper))
    return { filePath: filePath! }
  },
}
