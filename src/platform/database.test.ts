/*
 * Checks that statements work again after a worker breaks, using a fake worker that records its
 * calls.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createWorkerDatabase } from './database'
import type { DatabaseRequest } from './databaseWorker'

afterEach(() => vi.unstubAllGlobals())

/** Answers each call with its name; the first one breaks at the first statement. */
class FakeWorker extends EventTarget {
  /**
   * Static, so it outlives the single workers: its first entry decides who breaks, and the test
   * reads from it who was asked what.
   */
  static started: FakeWorker[] = []
  readonly calls: string[] = []
  isEnded = false

  constructor() {
    super()
    FakeWorker.started.push(this)
  }
  postMessage({ id, call }: DatabaseRequest): void {
    this.calls.push(call)
    const isBreaking = call === 'run' && this === FakeWorker.started[0]
    const answer = new MessageEvent('message', { data: { id, result: call } })
    // Answers in a microtask because a real worker never answers while postMessage is still
    // running.
    queueMicrotask(() => this.dispatchEvent(isBreaking ? new Event('error') : answer))
  }
  terminate(): void {
    this.isEnded = true
  }
}

test('a worker that breaks gives way to another one with the same file', async () => {
  vi.stubGlobal('Worker', FakeWorker)
  vi.stubGlobal('document', { baseURI: 'https://app.example/' })
  const database = createWorkerDatabase({ url: path => path })
  await database.open('a.db', 'a.db')
  await expect(database.run({ sql: 'SELECT 1' })).rejects.toThrow('cannot be loaded')
  expect(await database.run({ sql: 'SELECT 1' })).toBe('run')
  // The test opens the file once, yet the second worker must get "open" too, before its statement;
  // the broken one must be terminated.
  expect(FakeWorker.started.map(({ calls, isEnded }) => [calls, isEnded])).toEqual([
    [['open', 'run'], true],
    [['open', 'run'], false],
  ])
})
