import { beforeEach, expect, test } from 'vitest'
import {
  CurrentDeviceInfo,
  CurrentSettingsInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
} from '../core/current'
import { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { switchDemoMode } from './demoMode'

const id = 'C0:FF:EE'
let phone: MemoryPlatform

const isDemo = () => [CurrentSettingsInfo.demoMode, store.getState().DemoModeInfo.demoMode]

async function connectTester(): Promise<void> {
  await phone.ble.connect(id)
  const tester = { MacAddress: id, DeviceName: '', LastConnectON: 0, ForceDisconnect: false }
  const advertising = { localName: 'NoXMM-1', serviceUUIDs: [] }
  store.dispatch({ type: 'SET_ADD_CONNECTED_DEVICE_INFO', payload: tester })
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id, advertising } })
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { IsConnected: true }))
}

beforeEach(() => {
  phone = useMemoryPlatform()
  store.dispatch({ type: 'RESET_APP_STATE' })
  setCurrentDeviceInfo(new DeviceInfoModel())
  setCurrentSettingsInfo({ ...CurrentSettingsInfo, demoMode: false })
})

test('a real tester is let go, and not looked for, before the simulated ones take over', async () => {
  await connectTester()
  const seen: unknown[] = []
  const unsubscribe = store.subscribe(() => {
    const { suppressDisconnectUI, bleConnectInfo } = store.getState().bleConnectInfo
    seen.push([suppressDisconnectUI, bleConnectInfo !== '', CurrentSettingsInfo.demoMode])
  })
  expect(await switchDemoMode(true)).toBe(true)
  unsubscribe()
  expect(seen[0]).toEqual([true, true, false])
  expect(seen.at(-1)).toEqual([false, false, true])
  expect(seen).not.toContainEqual([expect.anything(), true, true])
  expect(await phone.ble.connectedPeripherals()).toEqual([])
  expect(isDemo()).toEqual([true, true])
  expect(store.getState().devicesInfo.connectedDeviceInfo).toEqual([
    {
      MacAddress: id,
      DeviceName: 'NoXMM-1',
      LastConnectON: expect.any(Number),
      ForceDisconnect: true,
    },
  ])
})

test('nothing changes when the tester cannot be let go', async () => {
  await connectTester()
  phone.ble.respond('disconnect', new Error('Not now'))
  expect(await switchDemoMode(true)).toBe(false)
  expect(isDemo()).toEqual([false, false])
  expect(CurrentDeviceInfo.IsConnected).toBe(true)
  expect(store.getState().bleConnectInfo).toMatchObject({
    suppressDisconnectUI: false,
    bleConnectInfo: { id },
  })
})

test('without a tester the switch takes effect at once', () => {
  void switchDemoMode(true)
  expect(isDemo()).toEqual([true, true])
  expect(phone.ble.calls).toEqual([])
})
