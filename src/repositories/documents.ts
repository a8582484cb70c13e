// Files that the app makes for its user: reports, tables and logs.
import { LogCategory } from '../core/constants'
import { newIdentity } from '../core/identity'
import { logError } from '../core/log'
import { platform } from '../platform/platform'
import { inApp } from '../storage/fileManager'
import { pathSegment } from '../storage/segments'
import { placeOfExport } from './exports'

/** Bytes that are written at once: each time takes a phone as long as thousands of them. */
const PIECE = 1024 * 1024

type Part = string | Uint8Array<ArrayBuffer>

async function append(
  path: string,
  parts: AsyncIterable<Part>,
  signal?: AbortSignal,
): Promise<void> {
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
    signal?.throwIfAborted()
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
    logError('A part of a document is left', LogCategory.ACTION, error)
  }
}

/**
 * Writes a file as it is made, out of sight, and puts it among the documents when it is whole, in the
 * place of an earlier one. Answers nothing where nothing was made. Of what fails, nothing is left.
 */
export async function writeDocument(
  fileName: string,
  parts: AsyncIterable<Part>,
  signal?: AbortSignal,
): Promise<string | undefined> {
  const { files } = platform
  const path = pathSegment(fileName)
  const unfinished = inApp(placeOfExport(newIdentity(), 'reports'))
  try {
    await files.write(unfinished, '')
    await append(unfinished, parts, signal)
    const { length } = await files.readBytes(unfinished, 0, 1)
    if (length === 0) return undefined
    signal?.throwIfAborted()
    const isReplaced = await files.exists(path)
    await files.apply([...(isReplaced ? [{ remove: path }] : []), { move: unfinished, to: path }])
    return path
  } finally {
    await discard(unfinished)
  }
}
