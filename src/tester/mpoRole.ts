// Two MPO testers work together, one as the main and one as the remote end. A new one is neither.
import { DeviceRole, LogCategory } from '../core/constants'
import { logError, toJson } from '../core/log'
import { store } from '../core/store'
import { ToastService } from '../core/toastService'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import { connection, idle, isAwaited } from './connection'
import { type ConnectAttempt, ConnectStopped } from './connectRun'

/**
 * So long a tester with a new role may still be on the air as what it was, or not at all; the user reads
 * meanwhile what comes next.
 */
const MPO_ROLE_RESCAN_DELAY_MS = 5000

const noteRole = (payload: DeviceRole): void =>
  void store.dispatch({ type: 'UPDATE_MPO_DEVICE_ROLE', payload })

/** Nobody is asked who has left the screen. */
const askForRole = (): Promise<DeviceRole | undefined> =>
  new Promise(answer => {
    if (isAwaited()) connection.set({ phase: 'choosingRole', answer })
    else answer(undefined)
  })

/** True when it certainly restarts. */
async function restart(attempt: ConnectAttempt): Promise<boolean> {
  try {
    await attempt.step(DeviceManagerProxy().writePowerState(1), 'MPO Device restart timed out.')
    return true
  } catch (error) {
    const text = 'MPO Device restart command did not confirm after role setup.'
    logError(`${text} ${toJson(error)}`, LogCategory.BLECOMMUNICATION)
    // It may have been too quick to answer.
    return attempt.hasGone
  }
}

function awaitRestart(id: string): void {
  connection.set({ phase: 'restarting', id })
  setTimeout(() => {
    if (connection.read().phase === 'restarting') connection.set(idle)
  }, MPO_ROLE_RESCAN_DELAY_MS)
}

/** The tester takes its role with its next start, so this connect ends here in any case. */
async function defineRole(attempt: ConnectAttempt): Promise<never> {
  const role = await attempt.whileLinked(askForRole())
  if (role === undefined) {
    connection.set({ phase: 'disconnecting' })
    throw new ConnectStopped('No role was chosen for the MPO tester.')
  }
  attempt.tell(0)
  const write = Promise.resolve(DeviceManagerProxy().setMPODeviceRole?.(role))
  await attempt.step(write, 'MPO Device Role write timed out.')
  noteRole(role)
  const isRestarting = await restart(attempt)
  throw new ConnectStopped('The MPO tester restarts with its role.', () => {
    awaitRestart(attempt.peripheral.id)
    const texts = strings.TesterComponent
    const isMain = role === DeviceRole.Main
    const label = isMain ? texts.MPO_ROLE_MAIN_LABEL : texts.MPO_ROLE_REMOTE_LABEL
    const text = isRestarting
      ? texts.MPO_ROLE_SET_RESTARTING
      : texts.MPO_ROLE_SET_RESTART_NOT_CONFIRMED
    ToastService.show(
      formatString(text, label),
      isRestarting ? 'success' : 'warning',
      MPO_ROLE_RESCAN_DELAY_MS,
    )
  })
}

/** Asks the tester for its role, and the user for one where it has none. */
export async function learnRole(attempt: ConnectAttempt): Promise<void> {
  noteRole(DeviceRole.Unknown)
  const read = Promise.resolve(DeviceManagerProxy().getMPODeviceRole?.())
  const role = await attempt.step(read, 'MPO Device Role read timed out.')
  if (!role) await defineRole(attempt)
  else noteRole(role)
}
