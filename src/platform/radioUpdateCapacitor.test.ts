/*
 * Runs the radio update against a plugin and a file system that live in memory, under fake timers.
 * Mocks and tests share the `phone` object: the mocked `addListener` leaves the callback there and
 * `say` calls it as the plugin would. `install` brings an update to the point where it waits for
 * the plugin, so that a test decides what it hears next. However the update ends, callback and
 * file have to be gone.
 */
import type { DfuUpdate } from '@microbit/capacitor-community-nordic-dfu'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fromBase64 } from './base64'
import { RadioUpdateNotStarted } from './radioUpdate'
import { createCapacitorRadioUpdate } from './radioUpdateCapacitor'

/**
 * Vitest moves `vi.mock` above the imports, so what the factories use has to be hoisted too.
 */
const phone = vi.hoisted(() => ({
  hear: null as ((update: DfuUpdate) => void) | null,
  start: vi.fn(async (_options: { filePath: string }) => {}),
  files: new Map<string, string>(),
}))
vi.mock('@microbit/capacitor-community-nordic-dfu', () => ({
  NordicDfu: {
    startDFU: phone.start,
    addListener: async (_: string, hear: (update: DfuUpdate) => void) => {
      phone.hear = hear
      const remove = async () => {
        phone.hear = null
      }
      return { remove }
    },
  },
}))
vi.mock('@capacitor/filesystem', () => ({
  Directory: { Cache: 'CACHE' },
  Filesystem: {
    writeFile: async ({ path, data }: { path: string; data: string }) => {
      phone.files.set(path, data)
      // The space is encoded here, and the first test expects `startDFU` to get it decoded, as a
      // plain path.
      return { uri: `file:///data/app%20cache/${path}` }
    },
    deleteFile: async ({ path }: { path: string }) => void phone.files.delete(path),
  },
}))

beforeEach(() => {
  vi.useFakeTimers()
  phone.start.mockReset()
})
afterEach(() => void vi.useRealTimers())

const say = (state: string, data: object = {}) => phone.hear?.({ state, data } as DfuUpdate)

async function install() {
  const percents: number[] = []
  // Both endings become a value, so a rejection that comes before the test awaits `done` is not an
  // unhandled one.
  const done = createCapacitorRadioUpdate()
    .install('AA:01', Uint8Array.of(80, 75, 3, 4), percent => percents.push(percent))
    .then(
      () => 'installed',
      (error: Error) => error,
    )
  // Lets the promises up to `startDFU` run without using any of the 120 seconds of allowed
  // silence.
  await vi.advanceTimersByTimeAsync(0)
  return { percents, done }
}

test('the phone gets the package as a file, and the end comes long after the start', async () => {
  const { percents, done } = await install()
  expect(phone.start.mock.lastCall?.[0]).toMatchObject({
    deviceAddress: 'AA:01',
    filePath: '/data/app cache/radioFirmware.zip',
  })
  expect(fromBase64(phone.files.get('radioFirmware.zip')!)).toEqual(Uint8Array.of(80, 75, 3, 4))
  // The waits add up to 180 seconds, more than the limit of 120, but no single gap reaches it,
  // because a progress message starts the timer anew.
  for (const percent of [0, 40, 99]) {
    await vi.advanceTimersByTimeAsync(60_000)
    say('DFU_PROGRESS', { percent })
  }
  say('DFU_COMPLETED')
  expect(await done).toBe('installed')
  expect(percents).toEqual([0, 40, 99])
  expect([phone.hear, phone.files.size]).toEqual([null, 0])
})

test.each<[string, () => unknown]>([
  ['fails', () => say('DFU_FAILED', { message: 'lost' })],
  ['is aborted', () => say('DFU_ABORTED')],
  ['is ended by the phone without a word', () => vi.advanceTimersByTimeAsync(120_000)],
])('an update that %s is over', async (_, end) => {
  const { done } = await install()
  await end()
  const outcome = await done
  expect(outcome).toBeInstanceOf(Error)
  expect(outcome).not.toBeInstanceOf(RadioUpdateNotStarted)
  expect([phone.hear, phone.files.size]).toEqual([null, 0])
})

test('an update that the phone refuses is told from one that breaks off', async () => {
  phone.start.mockRejectedValue(new Error('Invalid Bluetooth address'))
  const { done } = await install()
  expect(await done).toBeInstanceOf(RadioUpdateNotStarted)
  expect([phone.hear, phone.files.size]).toEqual([null, 0])
})
