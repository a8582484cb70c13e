import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { fiberAnswers } from '../ble/scriptedFiberTester'
import { CurrentDeviceInfo, setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { DeviceInfoModel } from '../core/records'
import type { ConnectedDevice } from '../core/state/tester'
import { store } from '../core/store'
import { ToastService } from '../core/toastService'
import type { BlePeripheral } from '../platform/bleCentral'
import type { PermissionKind } from '../platform/permissions'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { AutoConnect, chooseTester } from './autoConnect'
import { connection } from './connection'
import { dismissNotice } from './connectTester'

const tester = (id: string, rssi = -60, type = 0): BlePeripheral => ({
  id,
  rssi,
  advertising: {
    localName: `MM-${id}`,
    serviceUUIDs: ['5500'],
    manufacturerData: { bytes: [255, type, 0, 62] },
  },
})
const known = (MacAddress: string, LastConnectON: number, ForceDisconnect = false) => ({
  MacAddress,
  LastConnectON,
  ForceDisconnect,
  DeviceName: `MM-${MacAddress}`,
})

const near = tester('near', -40)
const far = tester('far', -90)

test.each<[string, BlePeripheral[], ConnectedDevice[], string | undefined]>([
  ['the last connected one, however weak', [near, far], [known('near', 1), known('far', 2)], 'far'],
  ['the later of two with the same time', [near, far], [known('far', 1), known('near', 1)], 'near'],
  ['a known one before a stronger stranger', [near, far], [known('far', 1)], 'far'],
  ['not one that is out of reach', [near], [known('far', 2), known('near', 1)], 'near'],
  ['the strongest when none is known', [near, far], [], 'near'],
  ['the later of two as strong', [tester('one'), tester('two')], [], 'two'],
  ['a stranger, not one that the app let go', [near, far], [known('near', 9, true)], 'far'],
  ['none when the app let all go', [near], [known('near', 1, true)], undefined],
  ['none when there is none', [], [known('near', 1)], undefined],
])('the choice is %s', (_, inRange, history, id) => {
  expect(chooseTester(inRange, history)?.id).toBe(id)
})

let phone: MemoryPlatform

function usePhone(device: Partial<MemoryPlatform['device']> = {}): void {
  phone = useMemoryPlatform({ device })
  for (const [target, bytes] of Object.entries(fiberAnswers)) {
    phone.ble.respond(`read ${target}`, bytes)
  }
}

describe('a tester is connected without being asked', () => {
  let auto: AutoConnect
  let stopListening: () => void
  let toasts: string[]

  const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
  const asked = (operation: string) => phone.ble.calls.filter(call => call.operation === operation)

  function refuse(permission: PermissionKind): void {
    phone.permissions.states[permission] = 'denied'
  }

  async function scan(...inRange: BlePeripheral[]): Promise<void> {
    await auto.start()
    for (const peripheral of inRange) phone.ble.advertise(peripheral)
    phone.ble.endScan()
    await wait(15_000)
  }

  beforeEach(() => {
    vi.useFakeTimers()
    usePhone()
    store.dispatch({ type: 'RESET_APP_STATE' })
    store.dispatch({ type: 'AUTO_CONNECT_DEVICE_STATUS', payload: true })
    setCurrentSettingsInfo({ demoMode: false })
    setCurrentDeviceInfo(new DeviceInfoModel())
    dismissNotice()
    toasts = []
    ToastService.setToastRef(message => toasts.push(message))
    auto = new AutoConnect()
    stopListening = auto.listen()
  })
  afterEach(async () => {
    stopListening()
    await wait(30_000)
    vi.useRealTimers()
  })

  test('and measures like one that the user chose; clock, reference and printer stay', async () => {
    const printer = { IsConnected: true, IpAdress: '10.0.0.2' }
    setCurrentDeviceInfo({ ...CurrentDeviceInfo, PrinterInfo: printer })
    // The one that went out of reach stays one to come back to.
    store.dispatch({ type: 'SET_BLECONNECT', payload: { id: 'gone' } })
    store.dispatch({ type: 'SET_ADD_CONNECTED_DEVICE_INFO', payload: known('gone', 1) })
    // The end of an earlier scan falls into the start of this one.
    phone.ble.respond('scan', () => void phone.ble.endScan())
    const copper = tester('copper', -30, 5)
    const noTester = { id: 'x', rssi: -20, advertising: { serviceUUIDs: ['180F'] } }
    await scan(copper, noTester, tester('far', -80), { ...far, rssi: -10 }, tester('mid', -70))
    expect(CurrentDeviceInfo).toMatchObject({
      IsConnected: true,
      MacAddress: 'mid',
      Name: 'MM-7',
      FiberDeviceType: 0,
      Responsivity_W1: 0.75,
      Dark_Volt_2: expect.closeTo(0.2),
      PrinterInfo: printer,
    })
    expect(store.getState()).toMatchObject({
      bleConnectInfo: { bleConnectInfo: { id: 'mid' } },
      fiberDeviceWireMap: { connectionType: 1, deviceRole: 1 },
      devicesInfo: {
        connectedDeviceInfo: [
          { MacAddress: 'gone', ForceDisconnect: false },
          { MacAddress: 'mid', ForceDisconnect: false },
        ],
      },
    })
    expect(connection.read()).toEqual({ phase: 'idle' })
    expect(phone.ble.written('180A/7730')).toEqual([])
    expect(asked('disconnect')).toEqual([])
    expect(toasts).toEqual([])
  })

  test('but only once in a run of the app, and never at the end of another scan', async () => {
    phone.ble.advertise(near)
    phone.ble.endScan()
    await scan()
    await scan(near)
    expect(asked('scan')).toHaveLength(1)
    expect(asked('connect')).toEqual([])
  })

  test.each([
    ['a read is refused', 'read 180A/7704', new Error('refused')],
    ['a read is never answered', 'read 180A/7706', 'silence'],
    ['its services stay unknown', 'retrieveServices', new Error('gone')],
  ] as const)('and let go when %s', async (_, operation, answer) => {
    phone.ble.respond(operation, answer)
    await scan(near)
    expect(await phone.ble.connectedPeripherals()).toEqual([])
    expect(asked('disconnect')).toEqual([{ operation: 'disconnect', peripheral: 'near' }])
    expect(store.getState().bleConnectInfo.bleConnectInfo).toBe('')
    expect(CurrentDeviceInfo.IsConnected).toBe(false)
    expect(connection.read()).toEqual({ phase: 'idle' })
    expect(toasts).toEqual(['Device is not connected. please try again.'])
  })

  test('unless the user is connecting one', async () => {
    await auto.start()
    phone.ble.advertise(near)
    connection.set({ phase: 'connecting', name: 'MM-far', progress: 0, step: '' })
    phone.ble.endScan()
    await wait(15_000)
    expect(asked('connect')).toEqual([])
  })

  test.each<[string, () => void]>([
    [
      'the switch is off',
      () => store.dispatch({ type: 'AUTO_CONNECT_DEVICE_STATUS', payload: false }),
    ],
    ['in demo mode', () => setCurrentSettingsInfo({ demoMode: true })],
    [
      'a tester is connected',
      () => setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { IsConnected: true })),
    ],
    ['in a browser, which asks the user', () => usePhone({ system: 'web' })],
    ['the radio is not allowed', () => refuse('bluetooth')],
    ['the location is not allowed', () => refuse('location')],
  ])('not when %s: nothing is scanned or asked', async (_, prepare) => {
    prepare()
    await scan(near)
    expect(phone.ble.calls).toEqual([])
    expect(phone.permissions.requested).toEqual([])
  })

  test('on an old phone the permission for the location is enough', async () => {
    usePhone({ systemVersion: '11' })
    refuse('bluetooth')
    await scan(near)
    expect(CurrentDeviceInfo.MacAddress).toBe('near')
  })
})
