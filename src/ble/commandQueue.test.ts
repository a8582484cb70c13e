import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { BLECommandQueue } from './commandQueue'

let log: string[]

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  log = []
})
afterEach(() => void vi.useRealTimers())

/** A task that takes the given time; it logs when it starts and when its caller is settled. */
function add(queue: BLECommandQueue, name: string, task: () => Promise<unknown>) {
  const note = (what: string) => log.push(`${Date.now()} ${name} ${what}`)
  queue
    .enqueue(() => {
      note('starts')
      return task()
    })
    .then(
      value => note(`answers ${value}`),
      error => note(`fails: ${error.message}`),
    )
}
const after = (ms: number, value: string) => () =>
  new Promise(resolve => setTimeout(() => resolve(value), ms))

test('runs one at a time with a pause of 20 ms after each', async () => {
  const queue = new BLECommandQueue()
  add(queue, 'a', after(100, 'A'))
  add(queue, 'b', async () => {
    throw new Error('refused')
  })
  add(queue, 'c', () => {
    throw new Error('invalid')
  })
  add(queue, 'd', after(10, 'D'))
  expect(log).toEqual(['0 a starts'])
  await vi.advanceTimersByTimeAsync(1000)
  expect(log).toEqual([
    '0 a starts',
    '100 a answers A',
    '120 b starts',
    '120 b fails: refused',
    '140 c starts',
    '140 c fails: invalid',
    '160 d starts',
    '170 d answers D',
  ])
})

test('gives a dead operation up at 3000 ms and starts the next 20 ms later', async () => {
  const queue = new BLECommandQueue()
  add(queue, 'dead', after(5000, 'too late'))
  add(queue, 'next', after(10, 'fine'))
  await vi.advanceTimersByTimeAsync(10_000)
  expect(log).toEqual([
    '0 dead starts',
    '3000 dead fails: Timeout Error in Queue',
    '3020 next starts',
    '3030 next answers fine',
  ])
})

test('clearing fails what waits, and leaves what runs and what comes later alone', async () => {
  const queue = new BLECommandQueue()
  add(queue, 'running', after(50, 'done'))
  add(queue, 'waiting', after(10, 'never'))
  await vi.advanceTimersByTimeAsync(10)
  queue.clear()
  add(queue, 'later', after(10, 'done'))
  await vi.advanceTimersByTimeAsync(100)
  expect(log).toEqual([
    '0 running starts',
    '10 waiting fails: The tester was disconnected',
    '50 running answers done',
    '70 later starts',
    '80 later answers done',
  ])
})
