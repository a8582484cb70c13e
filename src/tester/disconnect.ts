import { LogCategory } from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { logError, logInfo } from '../core/log'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { forgetTester } from './forgetTester'
import { noteTester } from './knownTesters'
import { rememberedLink } from './rememberedLink'

/**
 * Disconnects the tester at the user's request and forgets it; it is not connected again by itself.
 * It never rejects; the answer tells whether the tester is disconnected. After a failure nothing is
 * forgotten.
 */
export async function disconnectDevice(): Promise<boolean> {
  const link = rememberedLink()
  // Read before the link ends: its end already clears the record.
  const { IsConnected, MacAddress, Name } = CurrentDeviceInfo
  const id = link?.id ?? (IsConnected ? MacAddress : undefined)
  logInfo(`DEVICE DISCONNECT. ${id ?? ''}`, LogCategory.BLECOMMUNICATION)
  try {
    if (!id) throw new Error('No tester is connected')
    await DeviceManagerProxy().deviceDisconnect(id)
  } catch (error) {
    logError(`DEVICE IS NOT DISCONNECT. ${error}`, LogCategory.BLECOMMUNICATION)
    return false
  }
  noteTester(id, link?.advertising?.localName || Name, { isLetGo: true })
  forgetTester()
  return true
}
