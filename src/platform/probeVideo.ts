import type { SendRequest } from './http'
import { Listeners } from './listeners'
import type { ProbeVideo } from './probe'

const RETRY_MS = 2000

/** A probe that sends nothing for so long is gone. Some take seconds to start. */
const SILENCE_MS = 5000

type Bytes = Uint8Array<ArrayBuffer>

/** Each mark in a JPEG file is this byte and another, which tells its kind. */
const MARK = 0xff
const FIRST = 0xd8
const LAST = 0xd9

/** These stand among the dots. Others begin a part of the file, and its length follows. */
const isAmongDots = (kind: number): boolean =>
  kind === 0 || kind === MARK || (kind >= 0xd0 && kind <= 0xd7)

interface FoundPicture {
  bytes: Bytes
  /** When it began to come. */
  since: number
}

/**
 * Finds the whole JPEG files in a stream that comes in pieces. It goes by the files alone, because probes
 * differ in what they write between them.
 */
function createPictureFinder(): (piece: Uint8Array) => FoundPicture[] {
  let rest: Bytes = new Uint8Array()
  /** Where the unfinished picture begins, -1 between pictures. */
  let first = -1
  let since = 0
  /** Where the next mark can be: after a part of the file, which may have a small picture of its own. */
  let next = 0

  return piece => {
    const bytes = new Uint8Array(rest.length + piece.length)
    bytes.set(rest)
    bytes.set(piece, rest.length)
    const found: FoundPicture[] = []
    for (;;) {
      const mark = bytes.indexOf(MARK, next)
      if (mark === -1) {
        next = Math.max(next, bytes.length)
        break
      }
      const [, kind, high, low] = bytes.subarray(mark, mark + 4)
      if (kind === undefined) break
      if (kind === FIRST) [first, since] = [mark, Date.now()]
      if (kind === LAST && first !== -1) {
        found.push({ bytes: bytes.slice(first, mark + 2), since })
        first = -1
      }
      const hasLength = first !== -1 && kind !== FIRST && !isAmongDots(kind)
      if (hasLength && low === undefined) break
      next = mark + (kind === MARK ? 1 : 2) + (hasLength ? high! * 256 + low! : 0)
    }
    const read = first === -1 ? next : first
    rest = bytes.subarray(read)
    next -= read
    first = Math.min(first, 0)
    return found
  }
}

/** Reads MJPEG over HTTP, the most common way of cameras in a network. */
export function readVideo(address: string, ended: AbortSignal, request: SendRequest): ProbeVideo {
  const changes = new Listeners<[]>()
  let picture: FoundPicture | undefined
  let received: { at: number; pictures: number; bytes: number }[] = []

  const show = (next: FoundPicture | undefined) => {
    if (next === picture) return
    picture = next
    changes.call()
  }
  const ofLastSecond = () => received.filter(({ at }) => at > performance.now() - 1000)

  async function read(): Promise<void> {
    const connection = new AbortController()
    const cut = () => connection.abort()
    ended.addEventListener('abort', cut)
    let silence = setTimeout(cut, SILENCE_MS)
    try {
      const answer = await request(address, { signal: connection.signal })
      // Many a router has the same address as a probe, and a page to show.
      if (!/^multipart\/x-mixed-replace/i.test(answer.headers.get('content-type') ?? '')) return
      const reader = answer.body!.getReader()
      const findPictures = createPictureFinder()
      for (;;) {
        const { value } = await reader.read()
        if (!value) return
        clearTimeout(silence)
        silence = setTimeout(cut, SILENCE_MS)
        const pictures = findPictures(value)
        received = ofLastSecond()
        received.push({ at: performance.now(), pictures: pictures.length, bytes: value.length })
        show(pictures.at(-1) ?? picture)
      }
    } finally {
      clearTimeout(silence)
      ended.removeEventListener('abort', cut)
      cut()
      show(undefined)
    }
  }

  async function keepReading(): Promise<void> {
    while (!ended.aborted) {
      // Whatever the reason: the probe may be switched on, or the phone join its network, at any time.
      await read().catch(() => {})
      await new Promise(resolve => setTimeout(resolve, RETRY_MS))
    }
  }
  void keepReading()

  return {
    get picture() {
      return picture?.bytes
    },
    ageOfPicture: () => (picture ? Date.now() - picture.since : 0),
    rate() {
      const last = ofLastSecond()
      const bytes = last.reduce((sum, each) => sum + each.bytes, 0)
      const pictures = last.reduce((sum, each) => sum + each.pictures, 0)
      return { pictures, kilobytes: Math.round(bytes / 1000) }
    },
    onPicture: listener => changes.add(listener),
  }
}
