import type { Files } from './files'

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

/** Bytes of a file that are loaded at once. */
const PIECE = 1024 * 1024

export type ReadFiles = Pick<Files, 'readBytes'>

/** By pieces, which the browser keeps outside of the app's memory. */
export async function loadFile(files: ReadFiles, path: string): Promise<File> {
  const name = path.split('/').at(-1)!
  const type = mediaTypes[name.split('.').at(-1)!.toLowerCase()] ?? 'application/octet-stream'
  const pieces: Blob[] = []
  do {
    const bytes = await files.readBytes(path, pieces.length * PIECE, PIECE)
    pieces.push(new Blob([bytes as Uint8Array<ArrayBuffer>]))
  } while (pieces.at(-1)!.size === PIECE)
  return new File(pieces, name, { type })
}
