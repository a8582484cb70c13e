import { executeWithTimeout, TimeoutError } from '../ble/timeLimit'
import { BleCentralEvent, bleManagerLib } from '../ble/transport'
import { LogCategory, type ProfileType } from '../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../core/current'
import { appEvents, type Subscription } from '../core/eventBus'
import { logError, logInfo, toJson } from '../core/log'
import type { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { type BlePeripheral, connectLimitMs } from '../platform/bleCentral'
import { disconnectDevice } from './disconnect'
import { forgetTester } from './forgetTester'
import { noteTester } from './knownTesters'
import { rememberedLink } from './rememberedLink'
import { featuresOf } from './testerFeatures'

/** More than the link has: none may come up after the app has given the connect up. */
const STEP_LIMIT_MS = connectLimitMs + 500

/** `share` counts from 0 to 1. What is being done stays on show until it is told anew. */
export type TellProgress = (share: number, step?: string) => void

/** One tester on its way to being connected, and what its stages have found out so far. */
export class ConnectAttempt {
  isLinked = false
  hasGone = false
  /** How far the stage is. */
  tell: TellProgress = () => {}
  features = featuresOf([])
  private readonly lost: Promise<never>
  private subscription!: Subscription

  constructor(readonly peripheral: BlePeripheral) {
    this.lost = new Promise((_, reject) => {
      this.subscription = appEvents.addListener<{ peripheral: string }>(
        BleCentralEvent.DISCONNECT,
        event => {
          if (event.peripheral !== peripheral.id) return
          this.hasGone = true
          reject(new Error('The link was lost'))
        },
      )
    })
    // Between two steps nobody waits for it.
    this.lost.catch(() => {})
  }

  /** Waits for the tester, but not longer than a step may take, and not for one that has gone. */
  step<T>(operation: Promise<T>, timeout?: string): Promise<T> {
    return executeWithTimeout(this.whileLinked(operation), STEP_LIMIT_MS, timeout)
  }

  whileLinked<T>(operation: Promise<T>): Promise<T> {
    return Promise.race([operation, this.lost])
  }

  end(): void {
    this.subscription.remove()
  }
}

export interface ConnectStage {
  /** What the log says when it fails. */
  failure: string
  run(attempt: ConnectAttempt): Promise<unknown>
}

/** Ends a connect that must not go on. The tester is let go, and what follows is no failure. */
export class ConnectStopped extends Error {
  constructor(
    message: string,
    /** Tells the user. */
    readonly follow: () => void = () => {},
  ) {
    super(message)
  }
}

export interface ConnectPlan {
  /** The mark by which the selector finds the manager of the family. */
  family: Pick<DeviceInfoModel, 'CopperTesterON' | 'MPOTesterON'>
  stages: readonly ConnectStage[]
}

/** How one family of testers is connected. */
export interface ConnectSequence extends ConnectPlan {
  /** The kind of job that fits the tester, once it is identified. */
  jobType(): ProfileType
  /** For a tester that has to know the job. */
  startOnJob?: ConnectStage
}

export const openLink = (timeout?: string, tester = DeviceManagerProxy()): ConnectStage => ({
  failure: 'Connection error.',
  async run(attempt) {
    await attempt.step(tester.deviceConnect(attempt.peripheral.id), timeout)
    attempt.isLinked = true
    logInfo('Device connected.')
  },
})

/** From here on the tester is the linked one, and remembered for the next time. */
export const findServices = (timeout?: string): ConnectStage => ({
  failure: 'Retrieve Device Services not completed.',
  async run(attempt) {
    const { id, advertising } = attempt.peripheral
    const services = await attempt.step(DeviceManagerProxy().retrieveDeviceServices(id), timeout)
    logInfo(`Retrieve Device Services.${id}`, LogCategory.BLECOMMUNICATION)
    if (!services) throw new Error('The tester has no services')
    attempt.features = featuresOf(services.characteristics)
    noteTester(id, advertising.localName ?? '')
    store.dispatch({ type: 'SET_BLECONNECT', payload: services })
  },
})

/** And the app's own: references are kept under its id. */
export const learnServices = (timeout?: string): ConnectStage => {
  const stage = findServices(timeout)
  return {
    ...stage,
    async run(attempt) {
      await stage.run(attempt)
      store.dispatch({ type: 'SET_DEVICEID', payload: attempt.peripheral.id })
    },
  }
}

/** True also for a tester that had gone already. */
async function letGo(id: string): Promise<boolean> {
  try {
    await DeviceManagerProxy().deviceDisconnect(id)
    logInfo(`Disconnect Ble Device with Id. ${id}`)
  } catch (error) {
    logError(`Rescan the device. ${toJson(error)}`)
    if (!String(error).includes('Peripheral not found')) return false
  }
  forgetTester()
  return true
}

/** Also a tester that the radio holds on to is forgotten: it would never be connected as it is. */
async function release(id: string): Promise<void> {
  if (await letGo(id)) return
  try {
    await executeWithTimeout(bleManagerLib.removePeripheral(id), STEP_LIMIT_MS)
  } catch (error) {
    logError(`The tester could not be released. ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
  }
  forgetTester()
}

/** For a tester that has to be asked first how it is connected. */
type PlanChoice = (attempt: ConnectAttempt) => Promise<ConnectPlan>
export type PlanOrChoice = ConnectPlan | PlanChoice

/** `stuck`: it failed, and the radio did not let go of the tester either. */
type ConnectOutcome = 'connected' | 'failed' | 'stuck' | ConnectStopped

/** Takes a tester through the stages of its family, in the place of the one connected before. */
export async function runConnect(
  plan: PlanOrChoice,
  peripheral: BlePeripheral,
  onProgress: TellProgress,
): Promise<ConnectOutcome> {
  const { id } = peripheral
  logInfo(`Start periphral. ${toJson(peripheral)}`)
  const previous = rememberedLink()
  if (previous) {
    // Awaited: its late end must not fall into the new tester's beginning. One that is gone already
    // was not let go by the app, and may be connected by itself the next time.
    await (CurrentDeviceInfo.IsConnected ? disconnectDevice() : letGo(previous.id))
  }
  forgetTester({ keepLink: true })

  const attempt = new ConnectAttempt(peripheral)
  let failure = 'Connection error.'
  try {
    const { family, stages } = typeof plan === 'function' ? await plan(attempt) : plan
    setCurrentDeviceInfo({ ...CurrentDeviceInfo, ...family })
    for (const [index, stage] of stages.entries()) {
      attempt.tell = (share, step) => onProgress((index + share) / stages.length, step)
      attempt.tell(0)
      failure = stage.failure
      await stage.run(attempt)
    }
    onProgress(1)
    return 'connected'
  } catch (error) {
    if (error instanceof ConnectStopped) {
      logInfo(`The connect was stopped. ${error.message}`)
      await release(id)
      return error
    }
    logError(`${failure} ${toJson(error)}`)
    // A link that comes up too late would keep the tester from every scan.
    if (!attempt.isLinked && !(error instanceof TimeoutError)) return 'failed'
    const isFree = await letGo(id)
    return isFree || !attempt.isLinked ? 'failed' : 'stuck'
  } finally {
    attempt.end()
  }
}
