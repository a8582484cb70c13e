// The files that reports are written to.
import { LogCategory } from '../core/constants'
import { newIdentity } from '../core/identity'
import { logError } from '../core/log'
import { platform } from '../platform/platform'
import { placeOfExport } from '../repositories/archiving'
import { inApp } from '../storage/fileManager'
import { sanitizeFileName } from '../storage/fileNames'
import { pathSegment } from '../storage/segments'
import type { ProjectReportProfile } from './report'

/** The time of now as part of a file name: "07_Mar_2025_14-05-09". */
export const getFormattedDate = (): string =>
  new Date()
    .toLocaleString('en-GB', {
      day: '2-digit',
      month: 'short',
      year: 'numeric',
      hour: '2-digit',
      minute: '2-digit',
      second: '2-digit',
      hourCycle: 'h23',
    })
    .replace(',', '')
    .replaceAll(' ', '_')
    .replaceAll(':', '-')

/** Phones take names of 255 bytes, and add to them when a file is shared twice. */
const MOST_BYTES = 180

/** What is too long for a phone loses letters before its ending, by which reports are told apart. */
function joinNames(names: readonly string[], ending: string): string {
  const text = names.join('_')
  const encoder = new TextEncoder()
  const room = MOST_BYTES - encoder.encode(ending).length
  const { read } = encoder.encodeInto(text, new Uint8Array(Math.max(0, room)))
  return text.slice(0, read) + ending
}

/** What the report of several projects is called, without its extension. */
export const nameOfProjectReport = (projectNames: readonly string[]): string =>
  joinNames(projectNames, '_Report')

/** What the report of results of one job is called; a single result gives it its label. */
export function nameOfJobReport({
  projectName,
  profileName,
  fileList,
}: ProjectReportProfile): string {
  const [only, other] = fileList
  const label = only && !other ? `_${sanitizeFileName(only.LabelName)}` : ''
  return joinNames([projectName, profileName], label)
}

/** Bytes that are written at once: each time takes a phone as long as thousands of them. */
const PIECE = 1024 * 1024

type Part = string | Uint8Array<ArrayBuffer>

async function append(path: string, parts: AsyncIterable<Part>): Promise<void> {
  const encoder = new TextEncoder()
  let waiting: Uint8Array<ArrayBuffer>[] = []
  let size = 0
  const write = async () => {
    const piece = await new Blob(waiting).arrayBuffer()
    await platform.files.append(path, new Uint8Array(piece))
    waiting = []
    size = 0
  }
  for await (const part of parts) {
    const bytes = typeof part === 'string' ? encoder.encode(part) : part
    waiting.push(bytes)
    size += bytes.length
    if (size >= PIECE) await write()
  }
  if (size > 0) await write()
}

async function discard(path: string): Promise<void> {
  try {
    if (await platform.files.exists(path)) await platform.files.remove(path)
  } catch (error) {
    logError('A part of a report is left', LogCategory.ACTION, error)
  }
}

/**
 * Writes a report as it is made, out of sight, and puts it among the documents when it is whole, in the
 * place of an earlier one. Answers nothing where nothing was made. Of what fails, nothing is left.
 */
export async function writeReport(
  fileName: string,
  parts: AsyncIterable<Part>,
  signal?: AbortSignal,
): Promise<string | undefined> {
  const { files } = platform
  const report = pathSegment(fileName)
  const unfinished = inApp(placeOfExport(newIdentity(), 'reports'))
  try {
    await files.write(unfinished, '')
    await append(unfinished, parts)
    const { length } = await files.readBytes(unfinished, 0, 1)
    if (length === 0) return undefined
    signal?.throwIfAborted()
    const isReplaced = await files.exists(report)
    await files.apply([
      ...(isReplaced ? [{ remove: report }] : []),
      { move: unfinished, to: report },
    ])
    return report
  } finally {
    await discard(unfinished)
  }
}
