import type { ProfileType } from '../core/constants'
import { CurrentDeviceInfo, setCurrentDeviceInfo } from '../core/current'
import { LiveValue } from '../core/liveValue'
import { logInfo } from '../core/log'
import { store } from '../core/store'
import { ToastService, ToastTime } from '../core/toastService'
import type { FirmwareVersions } from '../firmware/FirmwareUpdateModelComponent'
import { strings } from '../i18n/strings'
import type { BlePeripheral } from '../platform/bleCentral'
import { CommonActions, getActiveRouteName, hasRoute, navigationRef } from '../ui/navigation'
import { SoundManager } from '../ui/soundManager'
import { copperSequence } from './connectCopper'
import { fiberSequence } from './connectFiber'
import {
  type ConnectAttempt,
  type ConnectSequence,
  type ConnectStage,
  learnServices,
  openLink,
  runConnect,
  type SequenceOrChoice,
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

const UPDATE_ROUTE = 'UpdateFirmwareScreen'

type ConnectState =
  | { phase: 'idle' }
  | { phase: 'connecting'; name: string; progress: number }
  /** The connect failed, and the radio did not let go of the tester. */
  | { phase: 'stuck' }
  | { phase: 'disconnecting' }
  // What the user has to know or to decide before the tester is used.
  | { phase: 'updateFirmware'; versions: FirmwareVersions; isInstallable: boolean }
  | { phase: 'firmwareUpToDate' }
  | { phase: 'jobSwitched'; jobType: ProfileType }

const idle: ConnectState = { phase: 'idle' }

/** The connect under way, and how it ended. It goes on without its screen. */
export const connection = new LiveValue<ConnectState>(idle)

const sequences: Partial<Record<TesterKind['family'], ConnectSequence>> = {
  fiber: fiberSequence,
  copper: copperSequence,
}

/** The user may have gone elsewhere meanwhile, as when a tester began a test. */
const isAwaited = (): boolean => getActiveRouteName() === 'BleScan'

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
  const isInstallable = update !== undefined && hasRoute(UPDATE_ROUTE) && (await canInstall(update))
  if (update && (isInstallable || isUpdateOnlyTester())) {
    return { phase: 'updateFirmware', versions: update.versions, isInstallable }
  }
  if (isUpdateOnlyTester()) return { phase: 'firmwareUpToDate' }
  return isJobSwitched ? { phase: 'jobSwitched', jobType } : idle
}

/** One connect at a time. False when the tester is not connected; the user knows of a failure. */
export async function connectWith(
  sequence: SequenceOrChoice,
  peripheral: BlePeripheral,
): Promise<boolean> {
  if (connection.read().phase !== 'idle') return false
  const name = peripheral.advertising.localName || peripheral.name || strings.bleText.TESTER
  const showProgress = (progress: number) => connection.set({ phase: 'connecting', name, progress })
  showProgress(0)
  const outcome = await runConnect(sequence, peripheral, showProgress)
  if (outcome === 'connected') {
    // Nobody has to hear any more that the one before was lost.
    store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false })
    learnKind(CurrentDeviceInfo)
    return true
  }
  connection.set(outcome === 'stuck' ? { phase: 'stuck' } : idle)
  const { DEVICEISNOTCONNCECTEDPLEASETRYAGAIN: text } = strings.Toast
  ToastService.show(text, 'error', ToastTime.LONG)
  return false
}

/** Links a tester that hides its kind: what it can do tells. The sequence finds the link open. */
async function askFamily(attempt: ConnectAttempt): Promise<ConnectSequence> {
  await openLink().run(attempt)
  await learnServices().run(attempt)
  return attempt.features.light ? fiberSequence : copperSequence
}

/**
 * Connects a tester of the list and makes a job current that fits it; but no job changes under the
 * thumb of somebody who has begun to work with another one.
 */
export async function connectTester(peripheral: BlePeripheral): Promise<void> {
  const known = hidesKind(peripheral) ? undefined : sequences[kindOfPeripheral(peripheral).family]
  let next = idle
  const choose = async (attempt: ConnectAttempt): Promise<ConnectSequence> => {
    // With a tester that the user chooses all begins anew, the label printer too.
    setCurrentDeviceInfo({ ...CurrentDeviceInfo, PrinterInfo: undefined })
    const sequence = known ?? (await askFamily(attempt))
    const prepareUse: ConnectStage = {
      failure: 'Connection error from promise',
      async run() {
        const jobType = sequence.jobType()
        const isJobSwitched =
          isAwaited() && (await attempt.whileLinked(selectJobForTester(jobType)))
        next = await attempt.whileLinked(stateAfterConnect(jobType, isJobSwitched))
      },
    }
    return { ...sequence, stages: [...sequence.stages, prepareUse] }
  }
  if (!(await connectWith(choose, peripheral))) return
  new SoundManager().connectedSound()
  if (next === idle) openHome()
  else connection.set(next)
}

export function updateFirmware(): void {
  const params = { liteFirmwareGate: isUpdateOnlyTester() }
  navigationRef.dispatch(
    CommonActions.reset({ index: 0, routes: [{ name: UPDATE_ROUTE, params }] }),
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
