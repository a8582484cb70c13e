import { DeviceManagerProxy } from '../ble/deviceManager'
import { forgetTester } from '../ble/forgetTester'
import { LogCategory } from '../core/constants'
import { CurrentDeviceInfo } from '../core/current'
import { logError, logInfo } from '../core/log'
import { store } from '../core/store'
import { changeSettings } from './changeSettings'

/** From here on every tester is a simulated one, or a real one. */
export function applyDemoModeState(isDemo: boolean): void {
  changeSettings({ demoMode: isDemo })
  store.dispatch({ type: 'SET_DEMOMODE', payload: isDemo })
}

function connectedTesterId(): string | undefined {
  if (!CurrentDeviceInfo.IsConnected) return undefined
  const { bleConnectInfo: link } = store.getState().bleConnectInfo
  return (link !== '' && link.id) || CurrentDeviceInfo.MacAddress
}

/** Must come before the switch: the tester belongs to the side that connected it. */
async function disconnect(id: string): Promise<boolean> {
  const { bleConnectInfo: link } = store.getState().bleConnectInfo
  const tester = DeviceManagerProxy()
  try {
    await tester.deviceDisconnect(id)
    const text = 'DEMO MODE DEVICE DISCONECT CURRENTDEVICE INFO'
    logInfo(text, LogCategory.BLECOMMUNICATION, id)
    store.dispatch({
      type: 'SET_UPDATE_CONNECTED_DEVICE_INFO',
      payload: {
        MacAddress: id,
        DeviceName:
          (link !== '' && link.id && link.advertising?.localName) || CurrentDeviceInfo.Name || '',
        LastConnectON: Date.now(),
        ForceDisconnect: true,
      },
    })
    forgetTester()
    // The radio may be off: finding a tester will ask for it.
    tester.bleStart().catch(() => {})
    return true
  } catch (error) {
    logError('DEVICE IS NOT DISCONNECT', LogCategory.BLECOMMUNICATION, error)
    return false
  }
}

/**
 * Moves the whole app between real and simulated testers. False when the connected tester could not
 * be let go; then nothing has changed.
 */
export async function switchDemoMode(isDemo: boolean): Promise<boolean> {
  const id = connectedTesterId()
  if (id) {
    store.dispatch({ type: 'SET_SUPPRESS_DISCONNECT_UI', payload: true })
    const isFree = await disconnect(id)
    if (isFree) store.dispatch({ type: 'SET_DEVICE_DISCONNECT', payload: false })
    store.dispatch({ type: 'SET_SUPPRESS_DISCONNECT_UI', payload: false })
    if (!isFree) return false
  }
  applyDemoModeState(isDemo)
  return true
}
