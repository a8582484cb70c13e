// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { fiberAnswers } from '../ble/scriptedFiberTester'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { StackView } from '../ui/StackView'
import { phone, setUpPhone, show, textOf, wait } from '../ui/testFrame'
import { TesterConnectedComponent } from './TesterConnectedComponent'

setUpPhone()

const routes = { NewHomeScreen: { load: async () => ({ default: TesterConnectedComponent }) } }

test('the home screen finds the tester by itself and shows how far it is', async () => {
  setCurrentSettingsInfo({ demoMode: false })
  setCurrentDeviceInfo(new DeviceInfoModel())
  store.dispatch({ type: 'AUTO_CONNECT_DEVICE_STATUS', payload: true })
  for (const [target, answer] of Object.entries(fiberAnswers)) {
    phone.ble.respond(`read ${target}`, answer)
  }
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(100)
  expect(textOf('TesterStatus')).toBe('No Tester Connected')
  phone.ble.advertise({
    id: 'AA:01',
    rssi: -60,
    advertising: { localName: 'MM-7', serviceUUIDs: ['5500'] },
  })
  phone.ble.endScan()
  await wait(50)
  expect(textOf('TesterStatus')).toBe('Is Connecting')
  await wait(5000)
  expect(textOf('TesterStatus')).toBe('MM-7 (M)')
})

test('the home screen asks the connected tester for its charge', async () => {
  setCurrentSettingsInfo({ demoMode: false })
  phone.ble.respond('read 180F/9906', [62, 0])
  await phone.ble.connect('AA:01')
  DeviceManagerProxy().peripheralId = 'AA:01'
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), { IsConnected: true, Name: 'MM-7', BatteryPercentage: 9 }),
  )
  show(<StackView routes={routes} initialRouteName="NewHomeScreen" />)
  await wait(100)
  expect(textOf('ConnectClick')).toContain('62')
})
