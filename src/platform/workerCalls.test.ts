/*
 * Joins the page's side and the worker's side of the calls through two event targets, so that a
 * request and its answer run through the real code of both. The functions of the part return,
 * throw an ordinary error or throw a WebAssembly one. The tests compare how the waiting promises
 * settle and how many workers were made.
 */
import { expect, test } from 'vitest'
import { answerCalls, WorkerCalls } from './workerCalls'

interface Parts {
  sums: { add(one: number, other: number): number; fail(): void; crash(): void }
}

/** A worker without a thread: what it is sent reaches the answering side, and back. */
class LocalWorker extends EventTarget {
  isEnded = false

  constructor(makeSums: () => Promise<Parts['sums']>) {
    super()
    const port = Object.assign(new EventTarget(), {
      postMessage: (data: unknown) => this.dispatchEvent(new MessageEvent('message', { data })),
    })
    // The request arrives at once, before its caller is noted as waiting. The answer still comes
    // later, because answerCalls awaits the part first.
    this.postMessage = data => void port.dispatchEvent(new MessageEvent('message', { data }))
    answerCalls<Parts>({ sums: makeSums }, port)
  }
  postMessage: (data: unknown) => void
  terminate(): void {
    this.isEnded = true
  }
}

const sums: Parts['sums'] = {
  add: (one, other) => one + other,
  fail() {
    throw new Error('disk full')
  },
  crash() {
    // This kind of error marks the answer as broken, which the plain one above does not.
    throw new WebAssembly.RuntimeError('out of memory')
  },
}

function startCalls(makeSums = async () => sums) {
  const workers: LocalWorker[] = []
  const calls = new WorkerCalls<Parts>(() => {
    workers.push(new LocalWorker(makeSums))
    return workers.at(-1) as unknown as Worker
  })
  return { ask: calls.to('sums'), workers }
}

test('a failed call is told to its caller, and the worker goes on', async () => {
  const { ask, workers } = startCalls()
  const calls = [ask('add', 1, 2), ask('fail'), ask('add', 3, 4)]
  expect(await Promise.allSettled(calls)).toMatchObject([
    { value: 3 },
    { reason: new Error('disk full') },
    { value: 7 },
  ])
  expect(workers).toHaveLength(1)
})

test('a worker that breaks fails all who wait, and the next call has another one', async () => {
  const { ask, workers } = startCalls()
  await expect(ask('crash')).rejects.toThrow('out of memory')
  expect(await ask('add', 1, 2)).toBe(3)

  const waiting = ask('add', 1, 2)
  // A plain event has no message, so the fallback text is used. The second worker's late answer
  // then finds nobody waiting.
  workers.at(-1)!.dispatchEvent(new Event('error'))
  await expect(waiting).rejects.toThrow('cannot be loaded')
  expect(await ask('add', 1, 2)).toBe(3)
  expect(workers.map(({ isEnded }) => isEnded)).toEqual([true, true, false])
})

test('what could not be opened is tried again by the next call', async () => {
  let attempts = 0
  const { ask } = startCalls(async () => {
    // A part that fails to open costs the worker, so the second call makes another one, which runs
    // this function again.
    if (++attempts === 1) throw new Error('disk error')
    return sums
  })
  await expect(ask('add', 1, 2)).rejects.toThrow('disk error')
  expect(await ask('add', 1, 2)).toBe(3)
})
