// The link to the tester that is made ready for its first use.
import { BleCentralEvent } from '../ble/transport'
import { LogCategory } from '../core/constants'
import { appEvents } from '../core/eventBus'
import { logError } from '../core/log'
import { PreProdDeviceInfo, setPreProdDeviceInfo } from '../core/preProduction'
import { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { CopperTesterManager } from '../drivers/copperTester'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import type { Tester } from '../drivers/testers'
import { expectDisconnect } from '../tester/expectDisconnect'
import { noteTester } from '../tester/knownTesters'

export type DeviceUnderTest = Readonly<DeviceInfoModel>

/** The selector knows only the kind of the everyday tester: a copper device has a manager of its own. */
export const testerOf = ({ CopperTesterON, MacAddress = '' }: DeviceUnderTest): Tester =>
  CopperTesterON ? new CopperTesterManager(MacAddress) : DeviceManagerProxy()

function forgetDevice(): void {
  setPreProdDeviceInfo(new DeviceInfoModel())
  store.dispatch({ type: 'SET_BLECONNECT', payload: '' })
}

/** Answers whether it is disconnected; after a failure nothing is forgotten. */
export const disconnectDeviceUnderTest = (): Promise<boolean> =>
  expectDisconnect(async () => {
    const { MacAddress, Name } = PreProdDeviceInfo
    try {
      if (MacAddress) await DeviceManagerProxy().deviceDisconnect(MacAddress)
    } catch (error) {
      logError(`DEVICE IS NOT DISCONNECT. ${error}`, LogCategory.BLECOMMUNICATION)
      return false
    }
    if (MacAddress) noteTester(MacAddress, Name, { isLetGo: true })
    forgetDevice()
    return true
  })

/** A device that goes by itself is forgotten too. Answers with the end of the watch. */
export function watchDeviceUnderTest(): () => void {
  const subscription = appEvents.addListener(
    BleCentralEvent.DISCONNECT,
    ({ peripheral = '' }: { peripheral?: string }) => {
      const { MacAddress = '' } = PreProdDeviceInfo
      if (peripheral && peripheral.toLowerCase() === MacAddress.toLowerCase()) forgetDevice()
    },
  )
  return () => subscription.remove()
}
