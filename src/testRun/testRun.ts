// Starting a fiber test on the connected tester, hearing of its end, and noticing its silence.

import { ConnectionType, DeviceConfigurationType, LogCategory } from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { appEvents, type Subscription } from '../core/eventBus'
import { logError, logInfo, toJson } from '../core/log'
import type { ProjectProfileModel } from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { onTesterEvent } from '../drivers/testerEvents'
import type { DualEndedData, LoopbackData } from '../packets/testData'
import { getDeviceErrorMessage } from '../repositories/errorCodeRepo'
import { startTestPosition } from './position'

/** On `appEvents`. */
export const TestRunEvent = {
  /** With a `TestData`. */
  COMPLETED: 'AUTO_TEST_COMPLETED',
  /** The tester has not answered in time. */
  TIMEOUT: 'AUTO_TEST_TIMEOUT',
} as const

export type TestData = LoopbackData | DualEndedData

const LIMIT_MS = 15_000
const KEPT_MS = 30_000
const REPEAT_MS = 1500

const logBle = (text: string): void => logInfo(text, LogCategory.BLECOMMUNICATION)
const logBleError = (text: string, error: unknown): void =>
  logError(`${text} | ${toJson(error)}`, LogCategory.BLECOMMUNICATION)

// The end of a test

interface Source {
  event: 'AUTO_TEST_LOOPBACK_DATA_VALUE' | 'SET_REF_DATA_VALUE'
  characteristic: string
  start(): Promise<unknown>
  stop(): Promise<unknown>
}

const loopback: Source = {
  event: 'AUTO_TEST_LOOPBACK_DATA_VALUE',
  characteristic: '6613',
  start: () => DeviceManagerProxy().startAutoTestLoopbackNotification(),
  stop: () => DeviceManagerProxy().stopAutoTestLoopbackNotification(),
}
const dualEnded: Source = {
  event: 'SET_REF_DATA_VALUE',
  characteristic: '6634',
  start: () => DeviceManagerProxy().startAutoTestDualEndNotification(),
  stop: () => DeviceManagerProxy().stopAutoTestDualEndNotification(),
}

let listener: { source: Source; subscription: Subscription } | undefined
let pending: { data: TestData; at: number; key: string } | undefined
let latest = { key: '', at: 0 }

type ConfiguredJob = Pick<ProjectProfileModel, 'Configuration'>

const isLoopbackJob = ({ Configuration: configuration }: ConfiguredJob): boolean =>
  configuration === DeviceConfigurationType.LL

function publish({ event }: Source, data: TestData): void {
  const key = toJson(data)
  const at = Date.now()
  // Testers repeat a result that they think was not heard. By then another cable may be under test.
  // Old ones don't say when they measured: two dark fibers can give the same.
  if (key === latest.key && (data.timeStamp || at - latest.at < REPEAT_MS)) {
    logBle(`Repeated completion ignored | event:${event}`)
    return
  }
  latest = { key, at }
  logBle(`Completion notification received | event:${event} | ${key}`)
  pending = { data, at, key }
  appEvents.emit(TestRunEvent.COMPLETED, data)
}

/** Changes over at once: two callers that wait for the tester must not leave two listeners. */
async function listenTo(source: Source): Promise<void> {
  const former = listener
  if (former?.source === source) return
  former?.subscription.remove()
  listener = { source, subscription: onTesterEvent(source.event, data => publish(source, data)) }
  try {
    await former?.source.stop()
  } catch (error) {
    logBleError('Failed to stop completion notification', error)
  }
}

/**
 * Makes sure that the end of a test is heard. The job decides which data the tester will send; the
 * listener comes first, so that an answer that arrives at once is not lost.
 */
export async function registerTestCompletedNotification(
  connectionType: ConnectionType,
  job: ConfiguredJob,
): Promise<void> {
  const isLoop = isLoopbackJob(job)
  const source = isLoop ? loopback : dualEnded
  const { event, characteristic } = source
  logBle(
    `Register completion notification | connectionType:${connectionType} | useLoopbackNotification:${isLoop}`,
  )
  await listenTo(source)
  const details = `event:${event} | characteristic:${characteristic}`
  logBle(`Sending BLE start notification command | ${details}`)
  try {
    await source.start()
    logBle(`BLE start notification command acknowledged | ${details}`)
  } catch (error) {
    logBleError('Failed to register completion notification', error)
  }
}

/** Hands over, once, an answer that came while nobody listened; null when it is too old. */
export function consumePendingAutoTestCompletion(maxAgeMs = KEPT_MS): TestData | null {
  const kept = pending
  pending = undefined
  return kept && Date.now() - kept.at <= maxAgeMs ? kept.data : null
}

/** Forgets the kept answer; given one, only if it is the same. */
export function clearPendingAutoTestCompletion(data?: TestData): void {
  if (data === undefined || pending?.key === toJson(data)) pending = undefined
}

// The start

/** A loop in a job for loops. */
export function isLocalLoop(connectionType: ConnectionType, job: ConfiguredJob): boolean {
  const isForLoops = isLoopbackJob(job)
  const isLoop = connectionType === ConnectionType.LOCAL_LOOP_CONNECTED
  logInfo(`Resolve local loop | isConfigLL:${isForLoops} | isConnLL:${isLoop}`)
  return isForLoops && isLoop
}

type Command =
  'writeAutoTestLoopBack' | 'writeAutoTestDual' | 'writeTRCLoopBack' | 'writeTRCTestDual'

/** A command that does not reach the tester is logged; the watchdog then ends the test. */
const starter =
  (
    command: Command,
    connectionType: ConnectionType,
    name: string,
    category: LogCategory = LogCategory.TEST_COMMAND_SENT,
  ) =>
  async (job: ProjectProfileModel): Promise<void> => {
    startTestPosition(job)
    await registerTestCompletedNotification(connectionType, job)
    try {
      await DeviceManagerProxy()[command]()
      logInfo(`Start ${name} command sent`, category)
    } catch (error) {
      logBleError(`Failed to start ${name}`, error)
    }
  }

const { LOCAL_LOOP_CONNECTED, DUAL_END_CONNECTED } = ConnectionType
const { BLECOMMUNICATION } = LogCategory

export const startLocalLoopTest = starter(
  'writeAutoTestLoopBack',
  LOCAL_LOOP_CONNECTED,
  'local loop test',
)
export const startDualEndTest = starter('writeAutoTestDual', DUAL_END_CONNECTED, 'dual end test')
export const startTRCLoopBackTest = starter(
  'writeTRCLoopBack',
  LOCAL_LOOP_CONNECTED,
  'TRC local loop test',
  BLECOMMUNICATION,
)
export const startTRCDuelEndTest = starter(
  'writeTRCTestDual',
  DUAL_END_CONNECTED,
  'TRC Dual End Test',
  BLECOMMUNICATION,
)

// Silence

let watchdog: ReturnType<typeof setTimeout> | undefined

async function logTesterError(): Promise<void> {
  const now = new Date()
  // Best effort: a tester that is gone cannot say what went wrong.
  const error = await DeviceManagerProxy()
    .getError_Code()
    .catch(() => null)
  if (!error) return
  const { SerialNumber, NRFVersion, HardwareVersion } = CurrentDeviceInfo
  const details = [
    `Error Code Details | DateTime: ${now.toLocaleString()}.${String(now.getMilliseconds()).padStart(3, '0')}`,
    `ErrorCode: ${error.error_Code}`,
    `ErrorMessage: ${getDeviceErrorMessage(error.error_Code ?? 0)}`,
    `SerialNumber: ${SerialNumber}`,
    `NRFVersion: ${NRFVersion}`,
    `HardwareVersion: ${HardwareVersion}`,
  ]
  logInfo(details.join(',\n        '), LogCategory.TEST)
}

export function stopTestTimeoutClock(): void {
  logInfo('Stop timeout clock')
  clearTimeout(watchdog)
}

/** Gives the tester its time anew. */
export function setTestTimeoutClock(): void {
  logInfo('Set timeout clock')
  clearTimeout(watchdog)
  watchdog = setTimeout(() => {
    logInfo('Timeout reached')
    appEvents.emit(TestRunEvent.TIMEOUT)
    void logTesterError()
  }, LIMIT_MS)
}
