// Starting a fiber test on the connected tester, hearing of its end, and noticing its silence.

import {
  ConnectionType,
  DeviceConfigurationType,
  LogCategory,
  type SelectedSetup,
} from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { appEvents, type Subscription } from '../core/eventBus'
import { logError, logInfo, toJson } from '../core/log'
import type { DeviceInfoModel, ProjectProfileModel } from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { onTesterEvent } from '../drivers/testerEvents'
import type { TestData } from '../packets/testData'
import { ErrorCodeRepo, getDeviceErrorMessage } from '../repositories/errorCodeRepo'
import { startTestPosition } from './position'
import {
  awaitAnswer,
  clearPendingAutoTestCompletion,
  expectNothing,
  noteSilence,
  takeAnswer,
} from './whoseAnswer'

/** On `appEvents`; the first two with a `TestData`. */
export const TestRunEvent = {
  COMPLETED: 'AUTO_TEST_COMPLETED',
  REFERENCE_COMPLETED: 'SET_REFERENCE_COMPLETED',
  /** The tester has not answered in time. */
  TIMEOUT: 'AUTO_TEST_TIMEOUT',
} as const

const LIMIT_MS = 15_000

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

type ConfiguredJob = Pick<ProjectProfileModel, 'Configuration'>

const isLoopbackJob = ({ Configuration: configuration }: ConfiguredJob): boolean =>
  configuration === DeviceConfigurationType.LL

function publish({ event }: Source, data: TestData): void {
  const purpose = takeAnswer(data)
  if (!purpose) return
  logBle(`Completion notification received | event:${event} | purpose:${purpose} | ${toJson(data)}`)
  const { COMPLETED, REFERENCE_COMPLETED } = TestRunEvent
  appEvents.emit(purpose === 'test' ? COMPLETED : REFERENCE_COMPLETED, data)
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

/** Rejects when the tester does not take the command. */
const starter =
  (
    command: Command,
    connectionType: ConnectionType,
    name: string,
    category: LogCategory = LogCategory.TEST_COMMAND_SENT,
  ) =>
  async (job: ProjectProfileModel): Promise<void> => {
    startTestPosition(job)
    expectNothing()
    clearPendingAutoTestCompletion()
    await registerTestCompletedNotification(connectionType, job)
    awaitAnswer('test')
    try {
      await DeviceManagerProxy()[command]()
      logInfo(`Start ${name} command sent`, category)
    } catch (error) {
      logBleError(`Failed to start ${name}`, error)
      throw error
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

async function logTesterError(tester = CurrentDeviceInfo): Promise<void> {
  const now = new Date()
  // Best effort: a tester that is gone cannot say what went wrong.
  const error = await DeviceManagerProxy()
    .getError_Code()
    .catch(() => null)
  if (!error) return
  const { SerialNumber, NRFVersion, HardwareVersion } = tester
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

/** Keeps what a tester says of its silence. */
export async function recordTesterError(
  setup: SelectedSetup,
  tester = CurrentDeviceInfo,
): Promise<void> {
  try {
    const error = await DeviceManagerProxy().getError_Code()
    if (error) await ErrorCodeRepo.create(error.error_Code ?? 0, tester, setup)
  } catch (error) {
    logBleError('The error code is not recorded', error)
  }
}

export function stopTestTimeoutClock(): void {
  logInfo('Stop timeout clock')
  clearTimeout(watchdog)
}

/** Gives the tester its time anew. */
export function setTestTimeoutClock(limitMs = LIMIT_MS, tester?: DeviceInfoModel): void {
  logInfo('Set timeout clock')
  clearTimeout(watchdog)
  watchdog = setTimeout(() => {
    logInfo('Timeout reached')
    noteSilence()
    appEvents.emit(TestRunEvent.TIMEOUT)
    void logTesterError(tester)
  }, limitMs)
}
