import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setCurrentDeviceInfo } from '../../core/current'
import { DeviceInfoModel } from '../../core/records'
import { ToastService } from '../../core/toastService'
import { raiseTesterEvent } from '../../drivers/testerEvents'
import type { AdapterSetUp } from './adapterSetUp'
import { CableLearning } from './cableLearning'

const connect = (isMpo: boolean) =>
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), { IsConnected: isMpo, MPOTesterON: isMpo }),
  )

const FIBERS = 4

/** The tester tells of each fiber from the given one on where it arrives. */
function read(remoteOf: (fiber: number) => number, first = 1): void {
  for (let fiber = first; fiber <= FIBERS; fiber++) {
    raiseTesterEvent('MPO_WIREMAP_RAW_STATUS', {
      main: { fiber_count: fiber },
      remote: { fiber_count: remoteOf(fiber) },
    })
  }
}
const straight = (fiber: number) => fiber
const reversed = (fiber: number) => FIBERS + 1 - fiber
const dark = () => 0

const tell = vi.fn()
const learned: AdapterSetUp[] = []
let learning: CableLearning
const isBusy = () => learning.progress.read() !== undefined

beforeEach(() => {
  vi.useFakeTimers()
  ToastService.setToastRef(text => tell(text))
  connect(true)
  tell.mockClear()
  learned.length = 0
  learning = new CableLearning(setUp => learned.push(setUp))
})
afterEach(() => {
  learning.close()
  vi.useRealTimers()
})

test('the first whole round after the press counts, not the rest of the one before', () => {
  read(straight)
  learning.press(FIBERS)
  read(straight, 3)
  read(reversed)
  expect([isBusy(), learned]).toEqual([true, []])
  learning.press(FIBERS)
  read(straight)
  expect(isBusy()).toBe(false)
  expect(learned).toMatchObject([{ adapterType: 8, fiberCount: 4, polarityType: 'POLARITY_B' }])
  expect(tell.mock.calls).toEqual([['Detected Polarity: B']])
})

test.each<[string, () => void, string]>([
  [
    'without a tester',
    () => {
      connect(false)
      learning.press(FIBERS)
    },
    'Please connect the device first.',
  ],
  [
    'at a cable without light',
    () => {
      learning.press(FIBERS)
      read(dark)
      read(dark)
    },
    'Unable to detect cable configuration. Please check the cable connection.',
  ],
  [
    'when the tester goes',
    () => {
      learning.press(FIBERS)
      read(straight)
      connect(false)
    },
    'Please connect the device first.',
  ],
  [
    'when the tester tells nothing',
    () => {
      learning.press(FIBERS)
      vi.advanceTimersByTime(120_000)
    },
    'Unable to detect cable. No wiremap received from device.',
  ],
])('nothing is learned %s, and the user is told why', (_, happen, text) => {
  happen()
  expect(tell.mock.calls).toEqual([[text]])
  expect([isBusy(), learned]).toEqual([false, []])
})

test('after its screen has closed nothing is told any more', () => {
  learning.press(FIBERS)
  read(straight)
  learning.close()
  read(straight)
  vi.advanceTimersByTime(120_000)
  expect([learned, tell.mock.calls]).toEqual([[], []])
})
