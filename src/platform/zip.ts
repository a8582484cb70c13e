// Zip archives among the app's files. They are written and read by pieces, so that none of their long
// files lies in memory as a whole.
import { deflateSync, Zip, ZipPassThrough } from 'fflate'
import { fileError } from './fileErrors'
import type { FileChange, FileEntry, Files } from './files'
import { type Archive, DamagedZipError, LONG, PIECE, readZip } from './zipReader'

/** A file, or a folder that holds nothing. */
export interface ZipSource extends FileEntry {
  /** Its path in the archive; that of a folder ends in "/". */
  name: string
}

export interface ZipWatch {
  /** `share` of the work is done, from 0 to 1; `name` is the file that has just been packed. */
  onProgress?: (share: number, name?: string) => void
  signal?: AbortSignal
}

/** Undefined for what has gone since it was listed. */
async function unlessGone<T>(
  files: Files,
  { path }: FileEntry,
  reading: Promise<T>,
): Promise<T | undefined> {
  try {
    return await reading
  } catch (error) {
    if (await files.exists(path)) throw error
    return undefined
  }
}

/** What goes into an archive of a folder, below `name`, which is empty or ends in "/". */
export async function listTree(files: Files, folder: string, name = ''): Promise<ZipSource[]> {
  const found = await Promise.all(
    (await files.list(folder)).map(async entry => {
      if (!entry.isFolder) return [{ ...entry, name: name + entry.name }]
      const source = { ...entry, name: `${name}${entry.name}/` }
      const inner = await unlessGone(files, entry, listTree(files, entry.path, source.name))
      return inner?.length === 0 ? [source] : (inner ?? [])
    }),
  )
  return found.flat()
}

/** Deals with small files together: a call for each would take a phone long. */
async function* inPieces<T>(
  items: Iterable<T> | AsyncIterable<T>,
  sizeOf: (item: T) => number,
): AsyncGenerator<T[]> {
  let piece: T[] = []
  let size = 0
  for await (const item of items) {
    piece.push(item)
    size += sizeOf(item)
    if (piece.length < 50 && size < PIECE) continue
    yield piece
    piece = []
    size = 0
  }
  if (piece.length > 0) yield piece
}

function joinBytes(parts: readonly Uint8Array[]): Uint8Array {
  const joined = new Uint8Array(parts.reduce((length, part) => length + part.length, 0))
  let end = 0
  for (const part of parts) {
    joined.set(part, end)
    end += part.length
  }
  return joined
}

/** Keeps nothing of its content: an archive knows all its files until it ends. */
class PackedFile extends ZipPassThrough {
  override compression = 8
  protected override process(content: Uint8Array): void {
    this.ondata(null, deflateSync(content, { level: 1 }), true)
  }
}

/** The earliest time that a zip archive can tell. */
const FIRST_TIME = Date.UTC(1980, 0, 2)

/** Its share of the time that it takes to write an archive and to read it back. */
const WRITING = 0.8

/** A part of a source, or all that follows; undefined for one that is to be left out. */
type Read = (source: ZipSource, start: number, length?: number) => Promise<Uint8Array | undefined>

const readerOf =
  (files: Files): Read =>
  async ({ path, isFolder }, ...part) =>
    isFolder ? new Uint8Array() : files.readBytes(path, ...part)

/** What is written into an archive, a piece at a time. */
function startArchive(
  read: Read,
  append: (bytes: Uint8Array) => Promise<void>,
  { onProgress, signal }: ZipWatch,
) {
  /** Of each file as it was read. */
  const checksums = new Map<string, number>()
  let written: Uint8Array[] = []
  const zip = new Zip((error, bytes) => {
    if (error) throw error
    written.push(bytes)
  })
  const flush = async () => {
    const bytes = joinBytes(written)
    written = []
    await append(bytes)
  }
  async function writeFile(source: ZipSource, begin: Uint8Array): Promise<void> {
    const { name, size, isFolder, modifiedAt } = source
    const isLong = size > LONG
    const entry = isFolder || isLong ? new ZipPassThrough(name) : new PackedFile(name)
    entry.mtime = Math.max(modifiedAt, FIRST_TIME)
    zip.add(entry)
    entry.push(begin, !isLong)
    for (let start = LONG; start < size; start += LONG) {
      signal?.throwIfAborted()
      await flush()
      const part = await read(source, start, LONG)
      if (!part) throw fileError.missing(source.path)
      entry.push(part, start + LONG >= size)
    }
    checksums.set(name, entry.crc >>> 0)
  }
  return {
    checksums,
    /** What the archive has already stays as it is. */
    async add(sources: readonly ZipSource[]): Promise<void> {
      const missing = sources.filter(({ name }) => !checksums.has(name))
      for await (const piece of inPieces(missing, ({ size }) => size)) {
        signal?.throwIfAborted()
        const contents = await Promise.all(
          // A short file may have grown since it was listed.
          piece.map(source => read(source, 0, source.size > LONG ? LONG : undefined)),
        )
        for (const [index, source] of piece.entries()) {
          const content = contents[index]
          if (content) await writeFile(source, content)
        }
        await flush()
        onProgress?.((WRITING * checksums.size) / sources.length, piece.at(-1)!.name)
      }
    },
    async end(): Promise<void> {
      zip.end()
      await flush()
    },
  }
}

async function checkArchive(
  files: Files,
  archive: Archive,
  checksums: Map<string, number>,
  { onProgress, signal }: ZipWatch,
): Promise<void> {
  for await (const piece of inPieces(readZip(files, archive), ({ content }) => content.length)) {
    signal?.throwIfAborted()
    for (const { name, checksum } of piece) {
      if (checksum === undefined) continue
      if (checksums.get(name) !== checksum) throw new DamagedZipError(`'${name}' is another file`)
      checksums.delete(name)
    }
    onProgress?.(WRITING + piece.at(-1)!.share * (1 - WRITING))
  }
  if (checksums.size > 0) throw new DamagedZipError('files are missing')
}

/**
 * Packs files into a new archive and reads it back: what it resolves for can be unpacked again. An app
 * that ends meanwhile leaves a part of the archive.
 */
export async function packZip(
  files: Files,
  sources: readonly ZipSource[],
  archive: string,
  watch: ZipWatch = {},
): Promise<void> {
  await files.write(archive, '')
  const append = (bytes: Uint8Array) => files.append(archive, bytes)
  const { add, end, checksums } = startArchive(readerOf(files), append, watch)
  await add(sources)
  await end()
  await checkArchive(files, archive, checksums, watch)
}

/** Adds files in as many goes as it takes. What the archive has by then stays as it is. */
export type Fill = (add: (sources: readonly ZipSource[]) => Promise<void>) => Promise<void>

/**
 * The same for an archive that leaves the app. The browser keeps it outside of the app's memory. Files may
 * come and go meanwhile: what has gone is left out.
 */
export async function packFile(
  files: Files,
  name: string,
  fill: Fill,
  watch: ZipWatch = {},
): Promise<File> {
  const pieces: Blob[] = []
  const append = async (bytes: Uint8Array) =>
    void pieces.push(new Blob([bytes as Uint8Array<ArrayBuffer>]))
  const read = readerOf(files)
  const readIfThere: Read = (source, ...part) => unlessGone(files, source, read(source, ...part))
  const { add, end, checksums } = startArchive(readIfThere, append, watch)
  await fill(add)
  await end()
  const archive = new File(pieces, name, { type: 'application/zip' })
  await checkArchive(files, archive, checksums, watch)
  return archive
}

/** Puts the files of an archive into a folder. One that is damaged may leave some of them there. */
export async function unpackZip(
  files: Files,
  archive: Archive,
  folder: string,
  { onProgress, signal }: ZipWatch = {},
): Promise<void> {
  await files.makeFolder(folder)
  for await (const piece of inPieces(readZip(files, archive), ({ content }) => content.length)) {
    signal?.throwIfAborted()
    const changes: FileChange[] = []
    for (const { name, content, start } of piece) {
      const path = `${folder}/${name}`
      if (name.endsWith('/')) await files.makeFolder(path)
      else if (start === 0) changes.push({ write: path, content })
      else {
        await files.apply(changes.splice(0))
        await files.append(path, content)
      }
    }
    await files.apply(changes)
    onProgress?.(piece.at(-1)!.share)
  }
}
