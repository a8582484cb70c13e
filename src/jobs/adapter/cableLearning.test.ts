import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { DeviceRole } from '../../core/constants'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../../core/current'
import { DeviceInfoModel } from '../../core/records'
import { store } from '../../core/store'
import { ToastService } from '../../core/toastService'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import { raiseTesterEvent } from '../../drivers/testerEvents'
import { mpoVflFrame, mpoVflOff } from '../../packets/mpo'
import type { ScriptedCentral } from '../../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../../platform/standIns/memory'
import type { AdapterSetUp } from './adapterSetUp'
import { CableLearning } from './cableLearning'

const connect = (isMpo: boolean) =>
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), { IsConnected: isMpo, MPOTesterON: isMpo }),
  )

const POSITIONS = 32
const FIBERS = 4

type Wiring = (fiber: number) => number
const straight: Wiring = fiber => fiber
const reversed: Wiring = fiber => FIBERS + 1 - fiber
const dark: Wiring = () => 0

const look = (fiber: number, remoteOf: Wiring) => ({
  main: { fiber_count: fiber },
  remote: { fiber_count: fiber > FIBERS ? 0 : remoteOf(fiber) },
})

/** The tester tells of each position from the given one on where its fiber arrives. */
function read(remoteOf: Wiring, first = 1): void {
  for (let fiber = first; fiber <= POSITIONS; fiber++) {
    raiseTesterEvent('MPO_WIREMAP_RAW_STATUS', look(fiber, remoteOf))
  }
}

const tell = vi.fn()
const learned: AdapterSetUp[] = []
let learning: CableLearning
let central: ScriptedCentral
const isBusy = () => learning.progress.read() !== undefined

beforeEach(async () => {
  vi.useFakeTimers()
  central = useMemoryPlatform().ble
  setCurrentSettingsInfo({ demoMode: false })
  ToastService.setToastRef(text => tell(text))
  connect(true)
  await DeviceManagerProxy().deviceConnect('A')
  tell.mockClear()
  learned.length = 0
  learning = new CableLearning(setUp => learned.push(setUp))
})
afterEach(async () => {
  learning.close()
  // What the tester was asked last has its answer.
  await vi.runAllTimersAsync()
  vi.useRealTimers()
})

test('the first whole round after the press counts, not the rest of the one before', () => {
  read(straight)
  learning.press()
  read(straight, 3)
  read(reversed)
  expect([isBusy(), learned]).toEqual([true, []])
  learning.press()
  read(straight)
  expect(isBusy()).toBe(false)
  expect(learned).toMatchObject([{ adapterType: 8, fiberCount: 4, polarityType: 'POLARITY_B' }])
  expect(tell.mock.calls).toEqual([['Detected Polarity: B']])
})

test('a fault locator that was left on does not keep the tester from reading', async () => {
  const locator = '180A/770B'
  central.respond(`read ${locator}`, mpoVflFrame.encode({ ...mpoVflOff, vflON: 1 }))
  learning.press()
  await vi.advanceTimersByTimeAsync(100)
  expect(central.written(locator)).toEqual([mpoVflFrame.encode(mpoVflOff)])
})

test('a far tester knows of no fiber without light, and its cable is learned at once', () => {
  const wiremapStatus = [undefined, ...[2, 3].map(fiber => ({ rawData: look(fiber, straight) }))]
  store.dispatch({ type: 'UPDATE_MPO_DEVICE_ROLE', payload: DeviceRole.Remote })
  store.dispatch({ type: 'UPDATE_MPO_WIREMAP_STATUS', payload: { wiremapStatus } })
  onTestFinished(() => void store.dispatch({ type: 'RESET_APP_STATE' }))
  learning.press()
  const wiremapConfiguration = [2, 3].map(main => ({ main, remote: main }))
  expect(learned).toMatchObject([{ polarityType: 'POLARITY_A', wiremapConfiguration }])
})

test.each<[string, () => void, string]>([
  [
    'without a tester',
    () => {
      connect(false)
      learning.press()
    },
    'Please connect the device first.',
  ],
  [
    'at a cable without light',
    () => {
      learning.press()
      read(dark)
      read(dark)
    },
    'Unable to detect cable configuration. Please check the cable connection.',
  ],
  [
    'when the tester goes',
    () => {
      learning.press()
      read(straight)
      connect(false)
    },
    'Please connect the device first.',
  ],
  [
    'when the tester tells nothing',
    () => {
      learning.press()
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
  learning.press()
  read(straight)
  learning.close()
  read(straight)
  vi.advanceTimersByTime(120_000)
  expect([learned, tell.mock.calls]).toEqual([[], []])
})
