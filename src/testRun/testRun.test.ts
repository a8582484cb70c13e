import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { ConnectionType, DeviceConfigurationType } from '../core/constants'
import { setCurrentDeviceInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { appEvents, type Subscription } from '../core/eventBus'
import { LoggerManager } from '../core/logger'
import { DeviceInfoModel } from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import type { TestData } from '../packets/testData'
import type { ScriptedCentral } from '../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../platform/standIns/memory'
import {
  isLocalLoop,
  registerTestCompletedNotification,
  setTestTimeoutClock,
  startDualEndTest,
  startLocalLoopTest,
  startTRCDuelEndTest,
  startTRCLoopBackTest,
  stopTestTimeoutClock,
  TestRunEvent,
} from './testRun'
import {
  awaitAnswer,
  clearPendingAutoTestCompletion,
  consumePendingAutoTestCompletion,
  forgetAnswers,
} from './whoseAnswer'

const { LOCAL_LOOP_CONNECTED, DUAL_END_CONNECTED } = ConnectionType

/** A loop of 100 ns, 10,000 counts at both wavelengths. */
const answer = [0, 0, 0xc8, 0x42, 0x10, 0x27, 1, 1, 0x10, 0x27, 1, 1]
const warm = [...answer, 44, 1]

let central: ScriptedCentral
let heard: TestData[]
let timeouts: number
let subscriptions: Subscription[]

const openJob = (Configuration: DeviceConfigurationType) =>
  setCurrentProfile({ ...CurrentProfile, Configuration })

const notifications = () =>
  central.calls
    .filter(({ operation }) => operation.endsWith('Notification'))
    .map(({ operation, target }) => `${operation} ${target}`)

beforeAll(() => void vi.useFakeTimers())
afterAll(() => void vi.useRealTimers())

beforeEach(async () => {
  forgetAnswers()
  central = useMemoryPlatform().ble
  setCurrentDeviceInfo(new DeviceInfoModel())
  const connected = DeviceManagerProxy().deviceConnect('AA:10:0B:FC:7A:9E')
  await vi.runAllTimersAsync()
  await connected
  central.calls.length = 0
  clearPendingAutoTestCompletion()
  heard = []
  timeouts = 0
  subscriptions = [
    appEvents.addListener<TestData>(TestRunEvent.COMPLETED, data => heard.push(data)),
    appEvents.addListener(TestRunEvent.TIMEOUT, () => timeouts++),
  ]
  openJob(DeviceConfigurationType.LL)
})

afterEach(() => {
  for (const subscription of subscriptions) subscription.remove()
  vi.restoreAllMocks()
})

async function settle<T>(operation: Promise<T>): Promise<T> {
  await vi.runAllTimersAsync()
  return operation
}

test.each([
  [startLocalLoopTest, [2, 1]],
  [startDualEndTest, [2, 2]],
  [startTRCLoopBackTest, [3, 1]],
  [startTRCDuelEndTest, [3, 2]],
])('the command leaves once the answer would be heard', async (start, command) => {
  await settle(start(CurrentProfile))
  expect(central.written('6600/6601')).toEqual([command])
  const order = central.calls.map(({ operation }) => operation)
  expect(order.indexOf('startNotification')).toBeLessThan(order.indexOf('write'))
})

test('the job decides which answer is awaited, and one listener hears it', async () => {
  await settle(registerTestCompletedNotification(LOCAL_LOOP_CONNECTED, CurrentProfile))
  await settle(registerTestCompletedNotification(LOCAL_LOOP_CONNECTED, CurrentProfile))
  central.notify('6600', '6613', answer)
  expect(heard).toHaveLength(1)
  expect(heard[0]).toMatchObject({ adc_Count_LongWL: 10_000, delay: 100 * 0.9915 })

  openJob(DeviceConfigurationType.DEUD)
  central.calls.length = 0
  await settle(registerTestCompletedNotification(LOCAL_LOOP_CONNECTED, CurrentProfile))
  expect(notifications()).toEqual(['stopNotification 6600/6613', 'startNotification 6600/6634'])
  central.notify('6600', '6613', answer)
  expect(heard).toHaveLength(1)

  openJob(DeviceConfigurationType.LL)
  const register = () => registerTestCompletedNotification(LOCAL_LOOP_CONNECTED, CurrentProfile)
  await settle(Promise.all([register(), register()]))
  central.notify('6600', '6613', warm)
  expect(heard).toHaveLength(2)
})

test('an answer that nobody heard is kept for 30 seconds and handed over once', async () => {
  await settle(registerTestCompletedNotification(LOCAL_LOOP_CONNECTED, CurrentProfile))
  central.notify('6600', '6613', answer)
  vi.advanceTimersByTime(29_999)
  expect(consumePendingAutoTestCompletion()).toEqual(heard[0])
  expect(consumePendingAutoTestCompletion()).toBeNull()

  vi.advanceTimersByTime(1500)
  central.notify('6600', '6613', answer)
  clearPendingAutoTestCompletion({ ...heard[0]!, delay: 1 })
  vi.advanceTimersByTime(30_001)
  expect(consumePendingAutoTestCompletion()).toBeNull()

  central.notify('6600', '6613', answer)
  clearPendingAutoTestCompletion(heard[0])
  expect(consumePendingAutoTestCompletion()).toBeNull()
})

const timed = [...warm, 0x80, 0x9f, 0xb7, 0x69]

test.each([
  ['at once', answer, 1499, 1],
  ['at once, with a temperature', warm, 1499, 1],
  ['much later, without a time', answer, 1500, 2],
  ['much later, with its time', timed, 20_000, 1],
])(
  'an answer that comes again %s, to the next command',
  async (_, bytes, milliseconds, answers) => {
    await settle(startLocalLoopTest(CurrentProfile))
    central.notify('6600', '6613', bytes)
    vi.advanceTimersByTime(milliseconds)
    // The network corrects the phone's clock.
    vi.setSystemTime(Date.now() - 60_000)
    awaitAnswer('test')
    central.notify('6600', '6613', bytes)
    expect(heard).toHaveLength(answers)
  },
)

test('a silent tester ends the test after 15 seconds and is asked why', async () => {
  const logged = vi.spyOn(LoggerManager.prototype, 'Info')
  central.respond('read 8800/880B', [0, 0, 4])
  setTestTimeoutClock()
  vi.advanceTimersByTime(10_000)
  setTestTimeoutClock()
  vi.advanceTimersByTime(14_999)
  expect(timeouts).toBe(0)
  await vi.runAllTimersAsync()
  expect(timeouts).toBe(1)
  const texts = logged.mock.calls.map(([, text]) => String(text))
  expect(texts.some(text => text.includes('Fail after length measurement complete'))).toBe(true)

  setTestTimeoutClock()
  stopTestTimeoutClock()
  await vi.runAllTimersAsync()
  expect(timeouts).toBe(1)
})

test('a loop counts as one in a job for loops only', () => {
  expect(isLocalLoop(LOCAL_LOOP_CONNECTED, CurrentProfile)).toBe(true)
  expect(isLocalLoop(DUAL_END_CONNECTED, CurrentProfile)).toBe(false)
  openJob(DeviceConfigurationType.DEBD)
  expect(isLocalLoop(LOCAL_LOOP_CONNECTED, CurrentProfile)).toBe(false)
})
