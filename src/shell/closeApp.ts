import { executeWithTimeout } from '../ble/timeLimit'
import { persistor, store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { platform } from '../platform/platform'
import { forgetTester } from '../tester/forgetTester'
import { logLink, logLinkError } from '../tester/linkLog'
import { rememberedLink } from '../tester/rememberedLink'

const DISCONNECT_LIMIT_MS = 5000

let isClosing = false
export const isAppClosing = (): boolean => isClosing

async function disconnect(id: string): Promise<boolean> {
  logLink('Disconnect before app exit.', id)
  try {
    await executeWithTimeout(
      DeviceManagerProxy().deviceDisconnect(id),
      DISCONNECT_LIMIT_MS,
      `Device disconnect timed out after ${DISCONNECT_LIMIT_MS} ms`,
    )
    logLink('Disconnect before app exit completed.', id)
    return true
  } catch (error) {
    logLinkError('Disconnect before app exit failed. State preserved.', id, error)
    return false
  }
}

/** Lets the tester go and ends the app. A tester that does not answer is checked at the next start. */
export async function closeApp(): Promise<void> {
  if (isClosing) return
  isClosing = true
  const id = rememberedLink()?.id
  if (!id || (await disconnect(id))) {
    store.dispatch({ type: 'SET_DEFAULT_PROJECT', payload: '1' })
    store.dispatch({ type: 'START_AUTOTEST', payload: false })
    forgetTester()
  }
  await persistor.flush()
  await platform.lifecycle.exitApp?.()
  isClosing = false
}
