import { Inflate, inflateSync, ZipPassThrough } from 'fflate'
import { fileError } from './fileErrors'
import type { Files } from './files'
import { splitEntryPath, splitTarget } from './paths'

/** Bytes that are read or written at once. */
export const PIECE = 256 * 1024

/** A longer file, such as an archive in an archive, is read and written in parts of this length. */
export const LONG = 4 * 1024 * 1024

/** An archive that has changed since it was written, or that holds what none may hold. */
export class DamagedZipError extends Error {}

function demandSound(isSound: boolean, reason: string): void {
  if (!isSound) throw new DamagedZipError(reason)
}

/** For what fails only when the archive is damaged. */
function decode<T>(work: () => T): T {
  try {
    return work()
  } catch (error) {
    throw new DamagedZipError(String(error))
  }
}

type ReadPart = (start: number, length: number) => Promise<Uint8Array>

/** The path of one among the app's files, or one that the user has chosen. */
export type Archive = string | Blob

interface OpenArchive {
  size: number
  read: ReadPart
}

async function open(files: Files, archive: Archive): Promise<OpenArchive> {
  if (typeof archive !== 'string') {
    const read: ReadPart = async (start, length) =>
      new Uint8Array(await archive.slice(start, start + length).arrayBuffer())
    return { size: archive.size, read }
  }
  const folder = splitEntryPath(archive).slice(0, -1).join('/')
  const file = (await files.list(folder)).find(({ path }) => path === archive)
  if (!file) throw fileError.missing(archive)
  return { size: file.size, read: (...part) => files.readBytes(archive, ...part) }
}

/** Reads more than it is asked for: what comes next is there then. */
function readAhead({ size, read }: OpenArchive): ReadPart {
  let first = 0
  let ahead: Uint8Array = new Uint8Array()
  return async (start, length) => {
    demandSound(start >= 0 && start + length <= size, 'a part is missing')
    if (start < first || start + length > first + ahead.length) {
      ahead = await read(start, Math.max(length, PIECE))
      first = start
    }
    return ahead.subarray(start - first, start - first + length)
  }
}

/** The lowest byte comes first. */
const numberAt = (bytes: Uint8Array, start: number, length: number): number =>
  bytes.subarray(start, start + length).reduceRight((number, byte) => number * 256 + byte, 0)

const END = { signature: 0x06054b50, length: 22 }
/** Stands before the end and tells what that has no room for. */
const WIDE_END = { length: 76, start: 48, size: 40 }
const NO_ROOM = 0xffffffff

async function readDirectory(read: ReadPart, archiveSize: number): Promise<Uint8Array> {
  const endAt = archiveSize - END.length
  const end = await read(endAt, END.length)
  demandSound(numberAt(end, 0, 4) === END.signature, 'it has no end')
  let [start, size, next] = [numberAt(end, 16, 4), numberAt(end, 12, 4), endAt]
  if (start === NO_ROOM) {
    next -= WIDE_END.length
    const wide = await read(next, WIDE_END.length)
    start = numberAt(wide, WIDE_END.start, 8)
    size = numberAt(wide, WIDE_END.size, 8)
  }
  demandSound(start + size === next, 'its list of files has lost its place')
  return read(start, size)
}

interface DirectoryEntry {
  name: string
  isPacked: boolean
  checksum: number
  packedSize: number
  size: number
  start: number
}

/** Refuses what leads out of the folder, and names that phones do not take. */
function checkName(name: string): void {
  const path = name.replace(/\/$/, '')
  if (splitTarget(path).join('/') !== path) throw new Error(`'${name}' is no name`)
}

const utf8 = new TextDecoder('utf-8', { fatal: true })
const decodeName = (bytes: Uint8Array): string => decode(() => utf8.decode(bytes))

const ENTRY_SIGNATURE = 0x02014b50

function parseDirectory(directory: Uint8Array): DirectoryEntry[] {
  const entries = new Map<string, DirectoryEntry>()
  let at = 0
  while (at < directory.length) {
    const number = (start: number, length: number) => numberAt(directory, at + start, length)
    demandSound(number(0, 4) === ENTRY_SIGNATURE, 'its list of files is broken')
    const name = decodeName(directory.subarray(at + 46, at + 46 + number(28, 2)))
    decode(() => checkName(name))
    demandSound(!entries.has(name), `it holds '${name}' twice`)
    entries.set(name, {
      name,
      isPacked: number(10, 2) !== 0,
      checksum: number(16, 4),
      packedSize: number(20, 4),
      size: number(24, 4),
      start: number(42, 4),
    })
    at += 46 + number(28, 2) + number(30, 2) + number(32, 2)
  }
  demandSound(at === directory.length, 'its list of files is broken')
  return [...entries.values()]
}

/** How many times shorter a content can become at most. */
const BEST_PACKING = 1032

/** Unpacks what begins at a place of the archive. */
async function* unpack(
  read: ReadPart,
  start: number,
  { isPacked, packedSize, size }: DirectoryEntry,
): AsyncGenerator<Uint8Array> {
  if (size <= LONG) {
    const packed = await read(start, packedSize)
    yield isPacked
      ? decode(() => inflateSync(packed, { out: new Uint8Array(size) }))
      : packed.slice()
    return
  }
  let unpacked: Uint8Array = new Uint8Array()
  const inflate = new Inflate(part => {
    unpacked = part
  })
  for (let at = 0; at < packedSize; at += LONG) {
    const packed = await read(start + at, Math.min(LONG, packedSize - at))
    if (isPacked) decode(() => inflate.push(packed, at + LONG >= packedSize))
    yield isPacked ? unpacked : packed.slice()
  }
}

export interface ZipEntry {
  /** That of a folder ends in "/". */
  name: string
  content: Uint8Array
  /** Where in its file the content begins: a long one comes in parts. */
  start: number
  /** Comes with the last part. */
  checksum?: number
  /** How much of the archive has been read, from 0 to 1. */
  share: number
}

async function* readEntry(
  read: ReadPart,
  entry: DirectoryEntry,
): AsyncGenerator<Omit<ZipEntry, 'share'>> {
  const { name, checksum, packedSize, size } = entry
  const head = await read(entry.start, 30)
  const [nameAt, nameSize] = [entry.start + 30, numberAt(head, 26, 2)]
  const isNamed = decodeName(await read(nameAt, nameSize)) === name
  demandSound(isNamed, `'${name}' has another name`)
  demandSound(size <= packedSize * BEST_PACKING, `'${name}' has no such size`)

  const sum = new ZipPassThrough('')
  sum.ondata = () => {}
  let start = 0
  for await (const content of unpack(read, nameAt + nameSize + numberAt(head, 28, 2), entry)) {
    const end = start + content.length
    const isLast = end >= size
    sum.push(content, isLast)
    const isSame = !isLast || (end === size && sum.crc >>> 0 === checksum)
    demandSound(isSame, `'${name}' has changed`)
    yield { name, content, start, checksum: isLast ? checksum : undefined }
    start = end
  }
  demandSound(start === size, `'${name}' has no end`)
}

async function openDirectory(files: Files, archive: Archive) {
  const file = await open(files, archive)
  const read = readAhead(file)
  return { read, entries: parseDirectory(await readDirectory(read, file.size)) }
}

/** What an archive says that it holds. */
export async function listZip(files: Files, archive: Archive): Promise<string[]> {
  const { entries } = await openDirectory(files, archive)
  return entries.map(({ name }) => name)
}

/** Gives the files of an archive one after the other. No name leads out of its folder. */
export async function* readZip(files: Files, archive: Archive): AsyncGenerator<ZipEntry> {
  const { read, entries } = await openDirectory(files, archive)
  for (const [index, entry] of entries.entries()) {
    for await (const part of readEntry(read, entry)) {
      const done = entry.size > 0 ? (part.start + part.content.length) / entry.size : 1
      yield { ...part, share: (index + done) / entries.length }
    }
  }
}
