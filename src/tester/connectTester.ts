import { FiberDeviceType, isMPOFeatureEnabled, type ProfileType } from '../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../core/current'
import { logInfo } from '../core/log'
import { store } from '../core/store'
import { ToastService, ToastTime } from '../core/toastService'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { strings } from '../i18n/strings'
import type { BlePeripheral } from '../platform/bleCentral'
import { CommonActions, navigationRef } from '../ui/navigation'
import { SoundManager } from '../ui/soundManager'
import { copperSequence } from './connectCopper'
import { fiberSequence } from './connectFiber'
import { type ConnectState, connection, idle, isAwaited } from './connection'
import {
  type ConnectAttempt,
  type ConnectSequence,
  type ConnectStage,
  ConnectStopped,
  learnServices,
  openLink,
  type PlanOrChoice,
  runConnect,
  type TellProgress,
} from './connectRun'
import { disconnectDevice } from './disconnect'
import {
  canInstall,
  findFirmwareUpdate,
  isUpdateOnlyTester,
  noteAvailableFirmware,
} from './firmwareCheck'
import { selectJobForTester } from './jobSelection'
import { hidesKind, kindOfPeripheral, learnKind, type TesterKind } from './testerKinds'

/** Loaded when it is needed: few have such a tester. */
const loadMpoSequence = async (): Promise<ConnectSequence> =>
  (await import('./connectMpo')).mpoSequence

const sequences: Partial<Record<TesterKind['family'], () => Promise<ConnectSequence>>> = {
  fiber: async () => fiberSequence,
  copper: async () => copperSequence,
  mpo: loadMpoSequence,
}

/** Home, unless nobody waits for it. */
export function openHome(): void {
  if (isAwaited()) {
    logInfo('navigate in Home Screen')
    navigationRef.reset({ index: 0, routes: [{ name: 'NewHomeScreen' }] })
  }
  connection.set(idle)
}

/** What still stands between a connected tester and its use. */
async function stateAfterConnect(
  jobType: ProfileType,
  isJobSwitched: boolean,
): Promise<ConnectState> {
  noteAvailableFirmware()
  const update = findFirmwareUpdate()
  // An update that cannot run must not keep anybody from the tester.
  const isInstallable = update !== undefined && (await canInstall(update))
  if (update && (isInstallable || isUpdateOnlyTester())) {
    return { phase: 'updateFirmware', versions: update.versions, isInstallable }
  }
  if (isUpdateOnlyTester()) return { phase: 'firmwareUpToDate' }
  return isJobSwitched ? { phase: 'jobSwitched', jobType } : idle
}

/** One connect at a time. False when the tester is not connected; the user knows of a failure. */
export async function connectWith(plan: PlanOrChoice, peripheral: BlePeripheral): Promise<boolean> {
  if (connection.read().phase !== 'idle') return false
  const name = peripheral.advertising.localName || peripheral.name || strings.bleText.TESTER
  let step = strings.bleText.PREPARINGCONNECTION
  const showProgress: TellProgress = (progress, next = step) => {
    step = next
    connection.set({ phase: 'connecting', name, progress, step })
  }
  showProgress(0)
  const outcome = await runConnect(plan, peripheral, showProgress)
  const isStopped = outcome instanceof ConnectStopped
  // Nobody has to hear any more that the one before was lost, or that this one was let go.
  if (outcome === 'connected' || isStopped) {
    store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false })
  }
  if (outcome === 'connected') {
    learnKind(CurrentDeviceInfo)
    return true
  }
  if (isStopped) {
    connection.set(idle)
    outcome.follow()
    return false
  }
  connection.set(outcome === 'stuck' ? { phase: 'stuck' } : idle)
  const { DEVICEISNOTCONNCECTEDPLEASETRYAGAIN: text } = strings.Toast
  ToastService.show(text, 'error', ToastTime.LONG)
  return false
}

/** An MPO tester can do what other fiber testers can: only its type tells. */
async function isMpoTester(attempt: ConnectAttempt): Promise<boolean> {
  if (!isMPOFeatureEnabled || !attempt.features.type) return false
  return (await attempt.step(DeviceManagerProxy().getDeviceType())) === FiberDeviceType.MPO
}

/** Links a tester that hides its kind: what it can do tells. The sequence finds the link open. */
async function askFamily(attempt: ConnectAttempt): Promise<ConnectSequence> {
  await openLink().run(attempt)
  await learnServices().run(attempt)
  if (!attempt.features.light) return copperSequence
  return (await isMpoTester(attempt)) ? loadMpoSequence() : fiberSequence
}

/**
 * Connects a tester of the list and makes a job current that fits it; but no job changes under the
 * thumb of somebody who has begun to work with another one.
 */
export async function connectTester(peripheral: BlePeripheral): Promise<void> {
  const load = hidesKind(peripheral) ? undefined : sequences[kindOfPeripheral(peripheral).family]
  let next = idle
  const choose = async (attempt: ConnectAttempt): Promise<ConnectSequence> => {
    // With a tester that the user chooses all begins anew, the label printer too.
    setCurrentDeviceInfo({ ...CurrentDeviceInfo, PrinterInfo: undefined })
    const sequence = await (load ? load() : askFamily(attempt))
    const prepareUse: ConnectStage = {
      failure: 'Connection error from promise',
      async run() {
        const jobType = sequence.jobType()
        const isJobSwitched =
          isAwaited() && (await attempt.whileLinked(selectJobForTester(jobType)))
        next = await attempt.whileLinked(stateAfterConnect(jobType, isJobSwitched))
      },
    }
    const last = sequence.startOnJob ? [prepareUse, sequence.startOnJob] : [prepareUse]
    return { ...sequence, stages: [...sequence.stages, ...last] }
  }
  if (!(await connectWith(choose, peripheral))) return
  new SoundManager().connectedSound()
  if (next === idle) openHome()
  else connection.set(next)
}

export function updateFirmware(): void {
  const params = { liteFirmwareGate: isUpdateOnlyTester() }
  navigationRef.dispatch(
    CommonActions.reset({ index: 0, routes: [{ name: 'UpdateFirmwareScreen', params }] }),
  )
  connection.set(idle)
}

/** False when the tester is still connected. */
export async function disconnectTester(): Promise<boolean> {
  connection.set({ phase: 'disconnecting' })
  const isFree = await disconnectDevice()
  connection.set(idle)
  return isFree
}

/** Goes on with the firmware that the tester has, where it may. */
export async function keepFirmware(): Promise<void> {
  if (!isUpdateOnlyTester()) openHome()
  else if (await disconnectTester()) {
    ToastService.show(strings.Toast.DEVICESTATUS, 'success', ToastTime.LONG)
  }
}

export const dismissNotice = (): void => connection.set(idle)
