import { LogCategory } from '../core/constants'
import { CurrentDeviceInfo, CurrentSettingsInfo, setCurrentDeviceInfo } from '../core/current'
import { logError, logInfo } from '../core/log'
import { DeviceInfoModel, type SettingInfoModel } from '../core/records'
import { type AppAction, type RootState, store } from '../core/store'
import { DeviceManagerProxy } from './deviceManager'

interface DisconnectInputs {
  bleConnectInfo: RootState['bleConnectInfo']['bleConnectInfo']
  toneGenerator: RootState['toneGenerator']['toneGenerator']
  CurrentSettingsInfo: Pick<SettingInfoModel, 'demoMode'>
  CurrentDeviceInfo: Pick<DeviceInfoModel, 'PrinterInfo'>
  stopNotificationWireMapStatus?: () => Promise<unknown>
  dispatch: (action: AppAction) => unknown
  setConnectionStatus: (isConnected: boolean) => void
  setCurrentDeviceInfo: (device: DeviceInfoModel) => void
  setConnectedDeviceName: (name: string) => void
  /** Hides the caller's question whether to disconnect. */
  setEnableModal?: (isVisible: boolean) => void
}

/**
 * Disconnects the tester at the user's request and forgets it. It never rejects; the answer tells
 * whether the tester is disconnected. After a failure nothing is forgotten.
 */
export async function disconnectDevice(inputs: DisconnectInputs): Promise<boolean> {
  const { toneGenerator, dispatch } = inputs
  const peripheral = inputs.bleConnectInfo || {}
  logInfo(`DEVICE DISCONNECT. ${peripheral.id ?? ''}`, LogCategory.BLECOMMUNICATION)
  try {
    if (!peripheral.id) throw new Error('No tester is connected')
    await DeviceManagerProxy().deviceDisconnect(peripheral.id)
  } catch (error) {
    logError(`DEVICE IS NOT DISCONNECT. ${error}`, LogCategory.BLECOMMUNICATION)
    inputs.setEnableModal?.(false)
    return false
  }
  if (toneGenerator.status === 1) {
    dispatch({ type: 'UPDATE_TONE_GENERATOR', payload: { ...toneGenerator, status: 0 } })
  }
  if (inputs.CurrentSettingsInfo.demoMode) {
    // A simulated tester that is gone has nothing left to stop.
    inputs.stopNotificationWireMapStatus?.().catch(() => {})
  }
  inputs.setConnectionStatus(false)
  const { PrinterInfo } = inputs.CurrentDeviceInfo
  inputs.setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { PrinterInfo }))
  inputs.setConnectedDeviceName('')
  const name = peripheral.advertising?.localName
  if (name) {
    dispatch({
      type: 'SET_UPDATE_CONNECTED_DEVICE_INFO',
      payload: {
        MacAddress: peripheral.id,
        DeviceName: name,
        LastConnectON: Date.now(),
        ForceDisconnect: true,
      },
    })
  }
  dispatch({ type: 'SET_BLECONNECT', payload: '' })
  inputs.setEnableModal?.(false)
  return true
}

/** The same for those who show nothing of the tester themselves. */
export function disconnectConnectedDevice(): Promise<boolean> {
  const { bleConnectInfo, toneGenerator } = store.getState()
  return disconnectDevice({
    bleConnectInfo: bleConnectInfo.bleConnectInfo,
    toneGenerator: toneGenerator.toneGenerator,
    CurrentSettingsInfo,
    CurrentDeviceInfo,
    dispatch: store.dispatch,
    setConnectionStatus: () => {},
    setCurrentDeviceInfo,
    setConnectedDeviceName: () => {},
  })
}
