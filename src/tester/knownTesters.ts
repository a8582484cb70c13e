import { store } from '../core/store'

/**
 * Writes down when a tester was linked last. One that the app itself has let go is not connected again
 * unasked.
 */
export function noteTester(MacAddress: string, DeviceName = '', { isLetGo = false } = {}): void {
  const known = store.getState().devicesInfo.connectedDeviceInfo
  store.dispatch({
    type: known.some(tester => tester.MacAddress === MacAddress)
      ? 'SET_UPDATE_CONNECTED_DEVICE_INFO'
      : 'SET_ADD_CONNECTED_DEVICE_INFO',
    payload: { MacAddress, DeviceName, LastConnectON: Date.now(), ForceDisconnect: isLetGo },
  })
}
