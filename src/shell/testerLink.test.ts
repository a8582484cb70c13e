import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  CurrentDeviceInfo,
  CurrentSettingsInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
} from '../core/current'
import { setPreProdDeviceInfo } from '../core/preProduction'
import { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { connection } from '../tester/connection'
import { dismissNotice } from '../tester/connectTester'
import { watchRememberedLink } from '../tester/linkCheck'
import { rememberedLink } from '../tester/rememberedLink'
import { closeApp, isAppClosing } from './closeApp'

const id = 'C0:FF:EE'
const printer = { name: 'Label printer' }
let phone: MemoryPlatform
let stopWatching = () => {}

/** The app has been connected to the tester, and the phone may still hold the link. */
async function remember(isConnected: boolean): Promise<void> {
  if (isConnected) await phone.ble.connect(id)
  const advertising = { localName: 'NoXMM-1', serviceUUIDs: [] }
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id, advertising } })
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { PrinterInfo: printer }))
}

beforeEach(() => {
  vi.useFakeTimers()
  phone = useMemoryPlatform()
  setCurrentSettingsInfo({ ...CurrentSettingsInfo, demoMode: false })
})
afterEach(() => {
  stopWatching()
  store.dispatch({ type: 'RESET_APP_STATE' })
  vi.useRealTimers()
})

test('the app lets its tester go before it closes', async () => {
  await remember(true)
  await closeApp()
  expect(await phone.ble.connectedPeripherals()).toEqual([])
  expect([rememberedLink(), CurrentDeviceInfo.PrinterInfo]).toEqual([undefined, printer])
  expect(phone.lifecycle.exits).toBe(1)
})

test('a tester that does not answer holds the app up for 5 s at most, and stays remembered', async () => {
  await remember(true)
  phone.ble.respond('disconnect', 'silence')
  const closing = closeApp()
  void closeApp()
  await vi.advanceTimersByTimeAsync(4999)
  expect([isAppClosing(), phone.lifecycle.exits]).toEqual([true, 0])
  await vi.advanceTimersByTimeAsync(1)
  await closing
  expect([rememberedLink()?.id, phone.lifecycle.exits]).toEqual([id, 1])
})

const watch = async (isPaused = () => false) => {
  stopWatching = watchRememberedLink(rememberedLink()!, isPaused)
  await vi.advanceTimersByTimeAsync(0)
}

test('a link that the phone has lost meanwhile is forgotten on the return to the app', async () => {
  await remember(true)
  await watch()
  expect(CurrentDeviceInfo).toMatchObject({ IsConnected: true, Name: 'NoXMM-1', MacAddress: id })

  phone.ble.drop(id)
  phone.lifecycle.enterForeground()
  await vi.advanceTimersByTimeAsync(0)
  expect([rememberedLink(), CurrentDeviceInfo.IsConnected]).toEqual([undefined, false])
  expect(CurrentDeviceInfo.PrinterInfo).toEqual(printer)
})

test('a new device at the bench never becomes the tester of everyday work', async () => {
  await remember(true)
  setPreProdDeviceInfo({ ...new DeviceInfoModel(), IsConnected: true, MacAddress: id })
  await watch()
  phone.lifecycle.enterForeground()
  await vi.advanceTimersByTimeAsync(0)
  expect([CurrentDeviceInfo.IsConnected, rememberedLink()?.id]).toEqual([false, id])
  setPreProdDeviceInfo(new DeviceInfoModel())
})

test('a tester that is still being connected is not taken for a connected one', async () => {
  await remember(true)
  connection.set({ phase: 'connecting', name: 'NoXMM-1', progress: 0.5, step: '' })
  await watch()
  expect(CurrentDeviceInfo.IsConnected).toBe(false)
  dismissNotice()
})

test('nobody looks for the link of a simulated tester, nor while the app closes', async () => {
  await remember(false)
  await watch(() => true)
  expect(rememberedLink()?.id).toBe(id)

  setCurrentSettingsInfo({ ...CurrentSettingsInfo, demoMode: true })
  await watch()
  phone.lifecycle.enterForeground()
  await vi.advanceTimersByTimeAsync(0)
  expect(rememberedLink()?.id).toBe(id)
})
