import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { CurrentWireMapInfo, setCurrentDeviceInfo, setWiremapInfo } from '../core/current'
import { appEvents, type Subscription } from '../core/eventBus'
import { LogRepo } from '../core/logger'
import { DeviceInfoModel, type MPOFiberEntry, type MPOFiberNotification } from '../core/records'
import { store } from '../core/store'
import { encodeMpoReading } from '../packets/mpo'
import { setMpoCalculation } from './mpoWiremap'
import { batteryGate, dispatchNotification } from './notifications'
import { CopperTesterEventListener, FiberTesterEventListener } from './testerEvents'

const tester = { batteryStatusRevision: 0, normalizeBatteryPercentage: (level: number) => level }
let heard: [event: string, payload: unknown][]
let subscriptions: Subscription[]

beforeEach(() => {
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { STMVersion: '4.0.13' }))
  batteryGate.isOpen = true
  heard = []
  const events = { ...FiberTesterEventListener, ...CopperTesterEventListener }
  subscriptions = Object.entries(events).map(([key, name]) =>
    appEvents.addListener(name, payload => heard.push([key, payload])),
  )
})
afterEach(() => {
  for (const subscription of subscriptions) subscription.remove()
  vi.restoreAllMocks()
})

const near = [0, 0, 0xc8, 0x42, 0x10, 0x27, 1, 1, 0x10, 0x27, 1, 1]

test.each<[string, string, number[], [string, unknown][]]>([
  ['180F', '2A1A', [2], [['BATTERY_POWER_STATUS', 2]]],
  ['180F', '9906', [0x10, 0x0e], [['BATTERY_REMAINING_STATUS_CHANGED', 3600]]],
  ['180F', '9906', [1, 2, 3], []],
  [
    '8800',
    '8891',
    [1, 0, 2, 0],
    [['FIRMWARE_REQUEST_STATUS', { chunk_Number: 1, requestCommand: 2 }]],
  ],
  ['8800', '8893', [1], [['FIRMWARE_ACK_STATUS', { FirmwareUpgradeSuccess: 1 }]]],
  ['6600', '6603', [4, 5], [['SET_REFERNCE_STATUS_VALUE', 4]]],
  ['6600', '6601', [2, 1], [['SET_REFERENCE_OR_AUTO_TEST_START_STATUS', [2, 1]]]],
  [
    '6600',
    '6606',
    [1, 2, 3, 0x10, 0x27],
    [
      [
        'POWER_METER_READ_STATUS',
        { powerMeter_Status: 1, opam_Gain1: 2, opam_Gain2: 3, adc_Count: 10_000 },
      ],
    ],
  ],
  ['180A', '7706', [0xa3, 0x0b], [['DARK_VOLTAGE_STATUS', 2979]]],
  ['180A', '7708', [0xa3, 0x0b], [['DARK_VOLTAGE_2_STATUS', 2979]]],
  ['180A', '770C', [7, 0], [['MPO_VFL_ACTIVE_CHANNEL_STATUS', [7, 0]]]],
  ['FE20', 'FE23', [3, 9], [['FIRMWARE_INDICATION_STATUS', 3]]],
  ['6600', '6605', [1], []],
  ['8800', '8801', [1], []],
  ['AB10', 'AB13', [1], []],
])('%s/%s %o', (service, characteristic, value, events) => {
  dispatchNotification(tester, value, service, characteristic)
  expect(heard).toEqual(events)
})

test('a wiremap is told twice with the same record', () => {
  dispatchNotification(tester, [3, 2, 1], '8800', '8822')
  expect(heard.map(([event]) => event)).toEqual(['WIREMAP_STATUS', 'WIREMAP_STATUS_GLOBAL'])
  expect(heard[0]![1]).toBe(heard[1]![1])
})

test('a closed gate silences the battery and counts nothing', () => {
  batteryGate.isOpen = false
  const { batteryStatusRevision } = tester
  dispatchNotification(tester, [1], '180F', '2A1A')
  dispatchNotification(tester, [80, 0], '180F', '9906')
  expect(heard).toEqual([])
  expect(tester.batteryStatusRevision).toBe(batteryStatusRevision)
})

describe('test results', () => {
  const identified = [...Array(77).fill(0x31), 0, 0, 0, 0]
  test.each([
    ['4.0.13', null],
    ['4.0.14', '1.1.11'],
    ['4.1.00', '1.1.11'],
  ])('of firmware %s name the far tester as %s', (STMVersion, version) => {
    setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { STMVersion }))
    dispatchNotification(tester, identified, '6600', '6634')
    expect(heard).toMatchObject([['SET_REF_DATA_VALUE', { Far_STM_Version: version }]])
  })

  test('are logged with their bytes', () => {
    const create = vi.spyOn(LogRepo, 'create').mockImplementation(() => {})
    dispatchNotification(tester, near, '6600', '6613')
    expect(heard).toMatchObject([['AUTO_TEST_LOOPBACK_DATA_VALUE', { delay: 99.15 }]])
    expect(create.mock.calls[0]![2]).toContain(`NOTIFICATION RECEIVED FOR 6613 DATA | ${near}`)
  })
})

describe('the round of an MPO tester', () => {
  const entry = (rawData: MPOFiberNotification): MPOFiberEntry => ({ rawData })
  const send = async (fiber: number, remote: number) => {
    const reading = { main: { fiber_count: fiber }, remote: { fiber_count: remote }, tia_gain: 1 }
    dispatchNotification(tester, encodeMpoReading(reading), '8800', '8823')
    await Promise.resolve()
    await Promise.resolve()
  }
  const published = () =>
    heard
      .filter(([event]) => event === 'WIREMAP_STATUS_GLOBAL')
      .map(([, list]) => {
        const wiremap = list as MPOFiberEntry[] & { flag: boolean }
        return [wiremap.flag, ...wiremap.map(({ rawData }) => rawData?.remote.fiber_count)]
      })

  beforeEach(() => {
    setWiremapInfo([])
    setMpoCalculation({
      performCalculations: async reading => entry(reading),
      hasMPOFiberMismatch: (before, after) =>
        !!before && before.rawData?.remote.fiber_count !== after.rawData?.remote.fiber_count,
    })
  })

  test('is published when the next one begins', async () => {
    await send(1, 1)
    await send(2, 3)
    expect(published()).toEqual([])
    await send(1, 2)
    expect(published()).toEqual([[true, 1, 3]])
    expect(heard.at(-2)![0]).toBe('MPO_WIREMAP_RAW_STATUS')
    expect(Object.values(CurrentWireMapInfo)[0]).toMatchObject({
      rawData: { remote: { fiber_count: 2 } },
    })
  })

  test('loses the fibers that a smaller adapter does not have, but not those of a round broken off', async () => {
    const sendRound = async (fibers: number) => {
      for (let fiber = 1; fiber <= fibers; fiber++) await send(fiber, fiber)
    }
    for (const fibers of [3, 2, 3, 2, 2, 1]) await sendRound(fibers)
    expect(published().map(fibers => fibers.length - 1)).toEqual([3, 3, 3, 3, 2])
  })

  test('is published at once when a fiber goes dark', async () => {
    const wiremapStatus = [1, 2].map(fiber =>
      entry({ main: { fiber_count: fiber }, remote: { fiber_count: fiber } }),
    )
    store.dispatch({ type: 'UPDATE_MPO_WIREMAP_STATUS', payload: { wiremapStatus } })
    await send(1, 1)
    await send(2, 0)
    expect(published()).toEqual([[false, 1, 0]])
  })
})
