import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { CurrentDeviceInfo, setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { DeviceInfoModel } from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy, setSimulatedTesters } from '../drivers/deviceManager'
import type { CopperTester, FiberTester, MpoTester } from '../drivers/testers'
import type { ScriptedCentral } from '../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { disconnectDevice } from '../tester/disconnect'
import { rememberedLink } from '../tester/rememberedLink'
import { normalizeManufacturerBytes } from './advertising'
import { AppError, executeWithTimeout, TimeoutError } from './timeLimit'

const tester = 'AA:10:0B:FC:7A:9E'
let central: ScriptedCentral

beforeEach(() => {
  central = useMemoryPlatform().ble
  setCurrentSettingsInfo({})
  setCurrentDeviceInfo(new DeviceInfoModel())
})

describe('a time limit', () => {
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())

  test('fails a step that takes too long', async () => {
    const silent = new Promise(() => {})
    const failure = executeWithTimeout(silent, 10_000, 'Too slow').catch(error => error)
    await vi.advanceTimersByTimeAsync(10_000)
    expect(await failure).toBeInstanceOf(TimeoutError)
    expect(await failure).toBeInstanceOf(AppError)
    expect(await failure).toMatchObject({ code: 'TIMEOUT', message: 'Too slow' })
    expect(new TimeoutError().message).toBe('Task execution timed out')
  })

  test('leaves no timer behind a step that is done', async () => {
    await expect(executeWithTimeout(Promise.resolve('done'), 10_000)).resolves.toBe('done')
    await expect(executeWithTimeout(Promise.reject('why'), 10_000)).rejects.toBe('why')
    expect(vi.getTimerCount()).toBe(0)
  })
})

test.each([
  ['of the phone', { ae00: [89, 7] }, [0, 174, 89, 7]],
  ['with a list in a record', { '00ab': { bytes: [7, 8] } }, [171, 0, 7, 8]],
  ['without an identifier', {}, [0, 0]],
  ['as a whole record', { bytes: [3, 25, 255, 4, 3, 3, 255, 1] }, [4, 3, 3, 255, 1]],
  ['as a record without the mark', { bytes: [3, 25] }, [3, 25]],
  ['as text', 'AAEC', []],
  ['that is missing', undefined, []],
])('manufacturer data %s', (_, manufacturerData, bytes) => {
  expect(normalizeManufacturerBytes({ manufacturerData })).toEqual(bytes)
})

describe('the selector', () => {
  const named = (peripheralId: string) => ({
    peripheralId,
    getDeviceName: async () => peripheralId,
  })
  const simulated = {
    fiber: named('demo fiber') as unknown as FiberTester,
    copper: named('demo copper') as unknown as CopperTester,
    mpo: named('demo mpo') as unknown as MpoTester,
  }
  const connect = (flags: Partial<DeviceInfoModel>) =>
    setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), flags))
  const manager = DeviceManagerProxy()

  test('chooses the tester at each use', () => {
    setSimulatedTesters(simulated)
    connect({ CopperTesterON: true })
    manager.peripheralId = 'copper'
    connect({ MPOTesterON: true })
    manager.peripheralId = 'mpo'
    connect({})
    manager.peripheralId = 'fiber'
    const heard = []
    for (const demoMode of [false, true]) {
      setCurrentSettingsInfo({ demoMode })
      for (const CopperTesterON of [false, true]) {
        for (const MPOTesterON of [false, true]) {
          connect({ CopperTesterON, MPOTesterON })
          heard.push(manager.peripheralId)
        }
      }
    }
    expect(heard).toEqual([
      ...['fiber', 'mpo', 'copper', 'copper'],
      ...['demo fiber', 'demo mpo', 'demo copper', 'demo mpo'],
    ])
    expect(DeviceManagerProxy()).toBe(manager)
  })

  test('keeps an operation with the tester it was read from, and shows what one lacks', async () => {
    setSimulatedTesters(simulated)
    setCurrentSettingsInfo({ demoMode: true })
    const { getDeviceName } = manager
    expect(manager.resetBatteryStatus).toBeUndefined()
    setCurrentSettingsInfo({ demoMode: false })
    expect(manager.resetBatteryStatus).toBeTypeOf('function')
    expect(await getDeviceName()).toBe('demo fiber')
  })
})

describe('disconnecting at the user’s request', () => {
  const printer = { IsConnected: true }
  const history = { MacAddress: tester, DeviceName: 'MM-1', LastConnectON: 0 }

  beforeEach(async () => {
    store.dispatch({ type: 'RESET_APP_STATE' })
    await DeviceManagerProxy().deviceConnect(tester)
    store.dispatch({
      type: 'SET_ADD_CONNECTED_DEVICE_INFO',
      payload: { ...history, ForceDisconnect: false },
    })
    store.dispatch({
      type: 'UPDATE_TONE_GENERATOR',
      payload: { status: 1, frequency: 3, wireOn: 9 },
    })
    const advertising = { localName: 'MM-1', serviceUUIDs: ['5500'] }
    store.dispatch({ type: 'SET_BLECONNECT', payload: { id: tester, advertising } })
    const device = { IsConnected: true, PrinterInfo: printer }
    setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), device))
  })

  test('forgets the tester but not the printer, and keeps auto-connect away from it', async () => {
    expect(await disconnectDevice()).toBe(true)
    expect(await central.connectedPeripherals()).toEqual([])
    expect([rememberedLink(), CurrentDeviceInfo.IsConnected]).toEqual([undefined, false])
    expect(CurrentDeviceInfo.PrinterInfo).toEqual(printer)
    const { toneGenerator, devicesInfo } = store.getState()
    expect(toneGenerator.toneGenerator).toEqual({ status: 0, frequency: 3, wireOn: 9 })
    expect(devicesInfo.connectedDeviceInfo).toEqual([
      { ...history, LastConnectON: expect.any(Number), ForceDisconnect: true },
    ])
  })

  test('says no and forgets nothing when the radio fails', async () => {
    central.respond('disconnect', new Error('busy'))
    const before = [store.getState(), CurrentDeviceInfo]
    expect(await disconnectDevice()).toBe(false)
    expect([store.getState(), CurrentDeviceInfo]).toEqual(before)
  })

  test('says no when no tester is connected', async () => {
    await disconnectDevice()
    expect(await disconnectDevice()).toBe(false)
  })
})
