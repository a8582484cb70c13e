import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { setCurrentSettingsInfo } from '../core/current'
import { store } from '../core/store'
import { createDemoTesters } from '../demo/createDemoTesters'
import { setSimulatedTesters } from '../drivers/deviceManager'
import type { BlePeripheral } from '../platform/bleCentral'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { TesterScan } from './testerScan'

let phone: MemoryPlatform
let scan: TesterScan
const leave = vi.fn()

const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const listed = () => scan.state.read().testers.map(({ advertising }) => advertising.localName)
const scans = () => phone.ble.calls.filter(({ operation }) => operation === 'scan').length

const tester = (localName: string, changes: Partial<BlePeripheral> = {}): BlePeripheral => ({
  id: localName,
  rssi: -60,
  advertising: { localName, serviceUUIDs: ['5500'] },
  ...changes,
})

function usePhone(device: Partial<MemoryPlatform['device']> = {}): void {
  phone = useMemoryPlatform({ device })
  scan = new TesterScan(leave)
}

beforeEach(() => {
  vi.useFakeTimers()
  setCurrentSettingsInfo({ demoMode: false })
  leave.mockClear()
  usePhone()
})
afterEach(() => {
  scan.end()
  vi.useRealTimers()
})

test('testers are listed as they are first seen, and leave after a silence', async () => {
  scan.begin()
  await wait(0)
  phone.ble.advertise(tester('B'))
  phone.ble.advertise(tester('A'))
  phone.ble.advertise(tester('B', { rssi: -80 }))
  phone.ble.advertise(tester('nameless', { advertising: { serviceUUIDs: ['5500'] } }))
  phone.ble.advertise(tester('unmeasured', { rssi: 0 }))
  phone.ble.advertise(tester('a phone', { advertising: { localName: 'x', serviceUUIDs: [] } }))
  expect(listed()).toEqual(['B', 'A'])
  expect(scan.state.read().testers[0]!.rssi).toBe(-80)

  await wait(11_000)
  phone.ble.advertise(tester('A'))
  phone.ble.endScan()
  expect(listed()).toEqual(['B', 'A'])
  await wait(2000)
  phone.ble.endScan()
  expect(listed()).toEqual(['A'])
})

test('scans repeat until the user asks for a new list, and end with the screen', async () => {
  const end = scan.begin()
  await wait(12_500)
  expect(scans()).toBe(3)
  expect(scan.state.read()).toMatchObject({ isAutomatic: true, isScanning: true })

  phone.ble.advertise(tester('A'))
  scan.refresh()
  expect(scan.state.read()).toMatchObject({ isAutomatic: false, isRefreshing: true, testers: [] })
  await wait(20_000)
  expect(scans()).toBe(4)
  expect(scan.state.read().isRefreshing).toBe(true)
  phone.ble.endScan()
  expect(scan.state.read()).toMatchObject({ isRefreshing: false, isScanning: false })

  end()
  // The screen is left while the radio begins.
  phone.ble.respond('scan', () => void scan.end())
  scan.begin()
  await wait(20_000)
  expect(phone.ble.scanOptions).toBeNull()
})

describe('no scan', () => {
  test.each([
    ['may be made', '15', { bluetooth: 'blocked' }, 'allow the permission'],
    ['may be made by an old phone', '11', { location: 'blocked' }, 'location permission'],
    ['finds anything on an old phone', '11', { location: 'off' }, 'location is switched on'],
  ] as const)('%s: the settings are offered', async (_, systemVersion, states, words) => {
    usePhone({ systemVersion })
    Object.assign(phone.permissions.states, states)
    const text = expect.stringContaining(words)
    scan.begin()
    await wait(20_000)
    expect(scan.state.read()).toMatchObject({ isAutomatic: false, missing: { text } })
    expect(scans()).toBe(0)
    scan.openSettings()
    expect(phone.permissions.settingsOpened).toBe(1)
  })

  test('works while Bluetooth is off: the screen is left', async () => {
    phone.ble.respond('enable', new Error('refused'))
    scan.begin()
    await wait(20_000)
    expect(leave).toHaveBeenCalledOnce()
    expect(store.getState().toastInfo.msg).toBe('Error in enabling Phone BLE')
  })

  test('is asked for again while the phone still asks whether Bluetooth may be switched on', async () => {
    phone.ble.respond('enable', 'silence')
    scan.begin()
    await wait(20_000)
    const questions = phone.ble.calls.filter(({ operation }) => operation === 'enable')
    expect(questions).toHaveLength(1)
  })

  test('starts by itself in a browser, which asks the user', async () => {
    usePhone({ system: 'web' })
    scan.begin()
    await wait(20_000)
    expect(scans()).toBe(0)
    phone.ble.respond('scan', new Error('User cancelled the chooser'))
    scan.refresh()
    await wait(0)
    expect(scans()).toBe(1)
    expect(scan.state.read()).toMatchObject({ isRefreshing: false, isScanning: false })
  })
})

test('in demo mode the simulated testers are there at once, in a browser without Bluetooth too', async () => {
  setSimulatedTesters(createDemoTesters())
  setCurrentSettingsInfo({ demoMode: true })
  usePhone({ system: 'web' })
  phone.ble.respond('enable', new Error('Web Bluetooth API not available'))
  scan.begin()
  await wait(0)
  expect(listed()).toEqual([
    'MM-demo-tester',
    'SM-demo-tester',
    'CU-demo-tester',
    'AT-demo-tester',
    'CuPoE-demo-tester',
  ])
})
