import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { createBrowserHttp } from './http'
import type { ProbeVideo } from './probe'
import { readVideo } from './probeVideo'

const bytes = (...parts: (string | number[] | Uint8Array)[]) =>
  new Uint8Array(Buffer.concat(parts.map(part => Buffer.from(part as string))))

/** A JPEG file with a small picture of its own, as cameras write them. */
const jpeg = (...dots: number[]) =>
  bytes(
    [0xff, 0xd8],
    [0xff, 0xe1, 0, 8, 0xff, 0xd8, 9, 9, 0xff, 0xd9],
    [0xff, 0xda, 0, 3, 1, ...dots],
    [0xff, 0xd9],
  )

/** Dots may look like marks, and a mark may have bytes before it that only fill up. */
const pictures = [jpeg(1, 2, 0xff, 0, 3), jpeg(0xff, 0xd3, 4, 0xff), jpeg()] as const

const video = { 'content-type': 'multipart/x-mixed-replace; boundary=--cut' }
const part = (picture: Uint8Array) =>
  bytes('\r\n--cut\r\nContent-Type: image/jpeg\r\n\r\n', picture)

/** Goes by a clock of its own, as the others stand still. */
async function until(isTrue: () => boolean): Promise<void> {
  const limit = process.uptime() + 20
  while (!isTrue()) {
    if (process.uptime() > limit) throw new Error('It never comes')
    await new Promise(resolve => setImmediate(resolve))
  }
}

test('whole pictures are found wherever the network cuts the stream', async () => {
  const unfinished = part(pictures[0]).slice(0, -2)
  const stream = bytes(part(pictures[0]), unfinished, part(pictures[1]), part(pictures[2]), '\r\n')
  for (let size = 1; size <= stream.length; size++) {
    const body = new ReadableStream({
      start(controller) {
        for (let at = 0; at < stream.length; at += size)
          controller.enqueue(stream.slice(at, at + size))
      },
    })
    const ended = new AbortController()
    const probe = readVideo(
      'http://probe',
      ended.signal,
      async () => new Response(body, { headers: video }),
    )
    const seen: ProbeVideo['picture'][] = []
    probe.onPicture(() => seen.push(probe.picture))
    await until(() => probe.rate().pictures === 3)
    if (size === 1) expect(seen).toEqual(pictures)
    expect(seen.at(-1)).toEqual(pictures[2])
    ended.abort()
  }
})

describe('a probe in the network', () => {
  /** What the probe has been asked, until the test takes it up. */
  const requests: ServerResponse[] = []
  const server = createServer((_, answer) => void requests.push(answer))
  let address: string
  let ending: AbortController
  let probe: ProbeVideo
  let answer: ServerResponse

  beforeAll(async () => {
    await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
    address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/video`
  })
  afterAll(() => void server.close())

  async function takeRequest(): Promise<void> {
    await until(() => requests.length > 0)
    answer = requests.shift()!
  }

  /** Answers once it is on show. */
  async function send(picture: Uint8Array): Promise<void> {
    if (!answer.headersSent) answer.writeHead(200, video)
    answer.write(part(picture))
    await until(() => probe.picture?.length === picture.length)
  }

  beforeEach(async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance', 'Date'] })
    ending = new AbortController()
    probe = readVideo(address, ending.signal, createBrowserHttp().request)
    await takeRequest()
  })
  afterEach(() => {
    ending.abort()
    vi.useRealTimers()
  })

  test.each<[string, () => void]>([
    ['stalls', () => vi.advanceTimersByTime(5000)],
    ['is cut off', () => answer.destroy()],
    ['ends its video', () => answer.end()],
  ])('shows nothing old when it %s, and is asked again 2 s later', async (_, begin) => {
    await send(pictures[0])
    begin()
    await until(() => !probe.picture)
    vi.advanceTimersByTime(1999)
    expect(requests).toEqual([])
    vi.advanceTimersByTime(1)
    await takeRequest()
    await send(pictures[1])
  })

  test.each<[string, () => void]>([
    ['never answers', () => {}],
    [
      'is a router',
      () => answer.writeHead(200, { 'content-type': 'text/html' }).write(pictures[0]),
    ],
  ])('is asked again when it %s', async (_, begin) => {
    begin()
    await until(() => {
      vi.advanceTimersByTime(100)
      return requests.length > 0
    })
    expect(probe.picture).toBeUndefined()
    await takeRequest()
    await send(pictures[1])
  })

  test('may be slow: a picture stays until the next one is whole', async () => {
    await send(pictures[0])
    const next = jpeg(...Array(4000).fill(1))
    vi.advanceTimersByTime(4000)
    expect(probe.rate()).toEqual({ pictures: 0, kilobytes: 0 })
    answer.write(next.slice(0, 2000))
    await until(() => probe.rate().kilobytes === 2)
    expect([probe.picture, probe.ageOfPicture()]).toEqual([pictures[0], 4000])
    vi.advanceTimersByTime(4000)
    answer.write(next.slice(2000))
    await until(() => probe.rate().pictures === 1)
    // Its first half has come 4 s ago.
    expect([probe.picture, probe.ageOfPicture()]).toEqual([next, 4000])
  })

  test('is left alone in the end', async () => {
    await send(pictures[0])
    const isLeft = new Promise(resolve => answer.on('close', resolve))
    ending.abort()
    await isLeft
    expect(probe.picture).toBeUndefined()
    await vi.advanceTimersByTimeAsync(10_000)
    expect(vi.getTimerCount()).toBe(0)
  })
})
