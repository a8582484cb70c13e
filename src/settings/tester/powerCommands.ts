// Commands after which a tester goes by itself: the app forgets it and returns home.
import { DeviceRole, LogCategory } from '../../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo } from '../../core/current'
import { LiveValue } from '../../core/liveValue'
import { logError, logInfo } from '../../core/log'
import { ToastService, ToastTime } from '../../core/toastService'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import { strings } from '../../i18n/strings'
import { generateWiremapStatusPacketData } from '../../packets/mpo'
import { disconnectDevice } from '../../tester/disconnect'
import { expectDisconnect } from '../../tester/expectDisconnect'
import { forgetRealTester } from '../../tester/leavingTester'
import { resumeStream } from '../../tester/mpoStream'
import { navigationRef } from '../../ui/navigation'

const { BLECOMMUNICATION } = LogCategory

const tellFailure = (text: string) => ToastService.show(text, 'error', ToastTime.LONG)

const powerCommands = {
  restart: {
    state: 1,
    done: 'POWER RESTART SUCCESSFULLY',
    failed: 'ERROR WRITE 1 : POWER RESTART:',
  },
  powerOff: {
    state: 2,
    done: 'POWER OFF SUCCESSFULLY',
    failed: 'ERROR WRITE 2 : POWER OFF, HANDLING AS EXPECTED DEVICE SHUTDOWN:',
  },
} as const

export type PowerCommand = keyof typeof powerCommands
type RunningCommand = PowerCommand | 'switchRole'

/** Null while the tester is told nothing. It goes on without its screen. */
export const runningCommand = new LiveValue<RunningCommand | null>(null)

/** One command at a time. It answers whether the tester has gone. */
async function sendAway(command: RunningCommand, work: () => Promise<boolean>): Promise<void> {
  if (runningCommand.read()) return
  runningCommand.set(command)
  try {
    if (await expectDisconnect(work)) navigationRef.navigate('NewHomeScreen')
  } finally {
    runningCommand.set(null)
  }
}

async function write(command: PowerCommand): Promise<boolean> {
  const { state, done, failed } = powerCommands[command]
  try {
    await DeviceManagerProxy().writePowerState(state)
    logInfo(done, BLECOMMUNICATION)
    return true
  } catch (error) {
    logError(failed, BLECOMMUNICATION, error)
    // A tester may be off before it could answer.
    if (command === 'powerOff') return true
    tellFailure(strings.Toast.FAILEDDEVICERESTART)
    return false
  }
}

async function letGo(): Promise<boolean> {
  if (!CurrentSettingsInfo.demoMode) {
    forgetRealTester()
    return true
  }
  if (await disconnectDevice()) return true
  tellFailure(strings.Toast.FAILEDTODEVICEDISCONNECT)
  return false
}

/** Restarts the connected tester, or switches it off. */
export async function changePowerState(command: PowerCommand): Promise<void> {
  if (!CurrentDeviceInfo.IsConnected) return
  await sendAway(command, async () => (await write(command)) && letGo())
}

export const otherRole = (role: DeviceRole): DeviceRole =>
  role === DeviceRole.Main ? DeviceRole.Remote : DeviceRole.Main

/** Gives the connected MPO tester another role, which it takes with its next start. */
export const switchMPORole = (role: DeviceRole): Promise<void> =>
  sendAway('switchRole', async () => {
    const tester = DeviceManagerProxy()
    let isWritten = false
    try {
      await tester.writeWireMapCommand(
        generateWiremapStatusPacketData({ status: 0, number_of_fiber: 16 }),
      )
      if (!tester.setMPODeviceRole) throw new Error('This tester has no role')
      await tester.setMPODeviceRole(role)
      isWritten = true
      await tester.writePowerState(1)
      ToastService.show(strings.Toast.ROLECHANGE, 'success', ToastTime.SHORT)
    } catch (error) {
      logError('MPO Device Role switch error', BLECOMMUNICATION, error)
      tellFailure(strings.Toast.FAILEDDEVICERESTART)
    }
    if (isWritten) forgetRealTester()
    // It stays connected as what it was.
    else if (role === DeviceRole.Remote) await resumeStream()
    return isWritten
  })
