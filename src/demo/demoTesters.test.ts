/*
 * Drives the simulated testers through the app's own proxy on a fake clock and checks what they
 * announce, answer and report. A test chooses a family with `use`, collects events with `record`,
 * gives a command, moves the clock and compares. Device, settings, profile and wiremap are
 * module-wide values that outlive a test, so the hooks put in new testers, demo mode and the fiber
 * family before each one and disconnect afterwards.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { normalizeManufacturerBytes } from '../ble/advertising'
import { CopperDeviceType, FiberDeviceType } from '../core/constants'
import {
  CurrentDeviceInfo,
  CurrentSettingsInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setWiremapInfo,
} from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { type CopperWiremap, DeviceInfoModel } from '../core/records'
import { getAdvertisedBatteryPercentage } from '../drivers/copperBattery'
import { DeviceManagerProxy, setSimulatedTesters } from '../drivers/deviceManager'
import { onTesterEvent, type TesterEvents } from '../drivers/testerEvents'
import { generateWiremapValues } from './copperReadings'
import { createDemoTesters } from './createDemoTesters'

const MULTIMODE = 'AA:10:0B:FC:7A:9E'
const COPPER = 'AC:10:0B:FC:7A:9E'

/**
 * Created once, before any simulated testers are set, so the tests rely on the proxy looking up
 * the family and its tester at each call.
 */
const tester = DeviceManagerProxy()

/** Makes the selector choose the family, as the connect sequences do. */
function use(family: 'fiber' | 'copper' | 'mpo'): void {
  // Fiber has no flag of its own: it is what remains when the copper and MPO flags are both false.
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), {
      IsConnected: true,
      CopperTesterON: family === 'copper',
      MPOTesterON: family === 'mpo',
    }),
  )
}

/**
 * Copies the profile that is current at the call, so fields that are not named keep their value.
 * Nested objects are replaced whole, which is why a caller spreads `Cable` itself.
 */
const jobOf = (changes: Partial<typeof CurrentProfile>): void =>
  setCurrentProfile({ ...CurrentProfile, ...changes })

/**
 * The returned list is empty at first and fills as events arrive, so it has to be requested before
 * the step whose reports count.
 */
function record<E extends keyof TesterEvents>(event: E): TesterEvents[E][] {
  const heard: TesterEvents[E][] = []
  onTesterEvent(event, payload => heard.push(payload))
  return heard
}

beforeEach(() => {
  // The fake clock comes first, so that timers started by the testers run on it.
  vi.useFakeTimers()
  setSimulatedTesters(createDemoTesters())
  setCurrentSettingsInfo({ ...CurrentSettingsInfo, demoMode: true })
  use('fiber')
})
afterEach(async () => {
  // A test may have left demo mode; it is switched on again so that the disconnect reaches the
  // simulated testers. Real timers return last, after the testers have been told to stop.
  setCurrentSettingsInfo({ ...CurrentSettingsInfo, demoMode: true })
  await tester.deviceDisconnect(MULTIMODE)
  vi.useRealTimers()
})

test('six testers are found, each with its type and battery on the air', async () => {
  const found = await tester.scanDevices()
  const told = found?.map(({ name, advertising }) => {
    const bytes = normalizeManufacturerBytes(advertising)
    return [name, bytes[0], getAdvertisedBatteryPercentage(bytes)]
  })
  // The first byte on the air is the type, and the battery is read from the same bytes, so both
  // are known without connecting.
  expect(told).toEqual([
    ['MM-demo-tester', FiberDeviceType.MM, 89],
    ['SM-demo-tester', FiberDeviceType.SM, 89],
    ['CU-demo-tester', CopperDeviceType.COPPER_LITE_PLUS, 75],
    ['AT-demo-tester', FiberDeviceType.AT, 89],
    ['MPO-demo-tester', FiberDeviceType.MPO, 89],
    ['CuPoE-demo-tester', CopperDeviceType.COPPER_POE, 75],
  ])
})

test('a connected tester knows who it is until it is disconnected', async () => {
  await tester.deviceConnect(MULTIMODE)
  // A function, because the same four questions are asked before and after the disconnect.
  const identify = () =>
    Promise.all([
      tester.getDeviceName(),
      tester.getDeviceSerialNumber(),
      tester.getDeviceHardwareVer(),
      tester.getDeviceType(),
    ])
  expect(await identify()).toEqual(['MM-demo-tester', 'M10201', '1.2.02', FiberDeviceType.MM])
  await tester.deviceDisconnect(MULTIMODE)
  expect(await identify()).toEqual([undefined, undefined, undefined, undefined])
})

test('a tester was calibrated last spring, whenever that was', async () => {
  // The year turns in April: on 1 February 2027 the last spring is still that of 2026, on 2 April
  // it is that of 2027.
  for (const [today, spring] of [
    ['2026-12-24', '2026-04'],
    ['2027-02-01', '2026-04'],
    ['2027-04-02', '2027-04'],
  ] as const) {
    // Without a zone this text is local time, which fits the local year and month read below.
    vi.setSystemTime(`${today}T12:00:00`)
    const { Calibration_Timestamp: seconds } = (await tester.getPowerMeterCalibration_850())!
    const date = new Date(seconds * 1000)
    expect([date.getFullYear(), date.getMonth() + 1]).toEqual(spring.split('-').map(Number))
  }
})

test('the power meter hears light that hardly changes', async () => {
  const readings = record('POWER_METER_READ_STATUS')
  await tester.startPowerMeterNotification()
  await vi.advanceTimersByTimeAsync(40_000)
  await tester.stopPowerMeterNotification()
  const counts = readings.map(({ adc_Count }) => adc_Count)
  // 20 readings in 40 s, one every 2 s.
  expect(counts).toHaveLength(20)
  // Far above the level without light, and within 0.02 dB.
  expect(Math.min(...counts)).toBeGreaterThan(10_000)
  expect(Math.max(...counts) / Math.min(...counts)).toBeLessThan(1.005)
})

describe('a test', () => {
  test('ends with one result 1100 ms after its command', async () => {
    const results = record('AUTO_TEST_LOOPBACK_DATA_VALUE')
    await tester.startAutoTestLoopbackNotification()
    await tester.writeAutoTestLoopBack()
    // One millisecond short of the 1100, so that the next step pins the delay exactly.
    await vi.advanceTimersByTimeAsync(1099)
    expect(results).toEqual([])
    await vi.advanceTimersByTimeAsync(1)
    expect(results).toHaveLength(1)
    expect(results[0]?.adc_Count_LongWL).toBeGreaterThanOrEqual(7000)
  })

  test.each([
    ['nobody asked for results', async () => {}],
    [
      'the notification was stopped meanwhile',
      async () => {
        await tester.startAutoTestDualEndNotification()
        // Runs on the fake clock, so it fires during the advance below, 600 ms before the result
        // would be due.
        setTimeout(() => void tester.stopAutoTestDualEndNotification(), 500)
      },
    ],
  ])('says nothing when %s', async (_, prepare) => {
    const results = record('SET_REF_DATA_VALUE')
    await prepare()
    await tester.writeAutoTestDual()
    await vi.advanceTimersByTimeAsync(5000)
    expect(results).toEqual([])
  })

  test('a set reference is never longer than a reference cord may be', async () => {
    const loopback = record('AUTO_TEST_LOOPBACK_DATA_VALUE')
    const dualEnded = record('SET_REF_DATA_VALUE')
    await tester.startAutoTestLoopbackNotification()
    await tester.startAutoTestDualEndNotification()
    // The delays are random, so one run would prove little. Each advance of 1100 ms lets a
    // measurement finish before the next one begins.
    for (let run = 0; run < 20; run++) {
      await tester.writeSetReferneceLoopBack()
      await vi.advanceTimersByTimeAsync(1100)
      await tester.writeSetReferneceDual()
      await vi.advanceTimersByTimeAsync(1100)
    }
    // Without this check an empty list would pass, since the maximum of nothing is -Infinity.
    expect(loopback).toHaveLength(20)
    expect(Math.max(...loopback.map(({ delay }) => delay))).toBeLessThan(240)
    expect(dualEnded).toHaveLength(20)
    expect(Math.max(...dualEnded.map(({ delay }) => delay))).toBeLessThan(320)
  })
})

describe('a copper tester', () => {
  beforeEach(async () => {
    use('copper')
    await tester.deviceConnect(COPPER)
    jobOf({ ProfileType: 'LPCU', Cable: { ...CurrentProfile.Cable, PairCombinations: '' } })
  })
  afterEach(() => tester.deviceDisconnect(COPPER))

  test('sends the bytes of a good cable first', () => {
    // The first cable gives just a status and capacitances, so these bytes also pin the defaults
    // for wires, shorts and resistances.
    const bytes = generateWiremapValues()[0]?.map(byte => byte.toString(16).padStart(2, '0'))
    expect(bytes?.join(' ')).toBe(
      '01 00 01 23 45 67 01 23 45 67 88 88 88 88 02 00 00 00 02 00 00 00 c4 09 74 09 b0 09 92 09',
    )
  })

  test('tells of a good cable, with its length, when it is asked before it has found one', async () => {
    // A plain number in place of a copper wiremap: no cable has been reported yet.
    setWiremapInfo({ wiremapStatus: 0, connectionType: 0 })
    const cable = (await tester.getWireMapStatus()) as CopperWiremap
    expect(cable).toMatchObject({ isPatched: true, remoteId: 1, isShort: false })
    const lengths = cable.lengthData.map(Number)
    // The middle is drawn from 5 to 100 and each pair strays by at most 2, so the shortest is 3
    // and two pairs differ by at most 4.
    expect(Math.min(...lengths)).toBeGreaterThanOrEqual(3)
    expect(Math.max(...lengths) - Math.min(...lengths)).toBeLessThanOrEqual(4)
  })

  test('finds eight cables in turn, one every 15 s, and begins again', async () => {
    const reports = record('WIREMAP_STATUS')
    await tester.startWireMapStatusNotification()
    await vi.advanceTimersByTimeAsync(8 * 15_000)
    // One report comes at the start and eight follow in 120 s; the ninth is the first cable again.
    expect(reports).toHaveLength(9)
    expect(reports[0]).toMatchObject({ isPatched: true, remoteId: 1, shieldStatus: true })
    expect(reports[1]).toMatchObject({ isSplit: true, isCrossover: true, shieldStatus: false })
    expect(reports[5]).toMatchObject({ isShort: true, shortData: [11, 11, 8, 11, 9, 9, 8, 9] })
    expect(reports[8]).toEqual(reports[0])
  })

  test('goes on reporting when it is started again before its stop is through', async () => {
    const reports = record('WIREMAP_STATUS')
    await tester.startWireMapStatusNotification()
    // Not awaited here, so that the second start overlaps the stop.
    const stopped = tester.stopWireMapStatusNotification()
    await tester.startWireMapStatusNotification()
    await vi.advanceTimersByTimeAsync(15_000)
    await stopped
    // One report from each start and one after 15 s. A late stop that won would leave two, and two
    // running timers would give four.
    expect(reports).toHaveLength(3)
  })

  test('measures a live port in PoE mode', async () => {
    const reports = record('WIREMAP_STATUS')
    // Awaited after the clock has moved; a write that waits for a fake timer would otherwise never
    // finish.
    const written = tester.writeWireMapCommand(2)
    await vi.advanceTimersByTimeAsync(100)
    await written
    await tester.startWireMapStatusNotification()
    expect(reports[0]).toMatchObject({ isPoE: true, wattage: expect.any(Number) })
  })
})

test('an MPO tester reports its fibers in turn until it is gone', async () => {
  use('mpo')
  setWiremapInfo([])
  const fibers = record('MPO_WIREMAP_RAW_STATUS')
  await tester.writeWireMapCommand([1, 0, 12])
  // The first fiber is reported at once and the others every 75 ms, so 12 steps give 13 reports
  // and the last is fiber 1 again.
  await vi.advanceTimersByTimeAsync(12 * 75)
  expect(fibers.map(({ main }) => main.fiber_count)).toEqual([
    1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 1,
  ])
  // Nobody disconnects or stops the tester here; the cleared flag alone has to end the reports.
  // Otherwise 1000 ms would bring 13 more.
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, MPOTesterON: false })
  await vi.advanceTimersByTimeAsync(1000)
  expect(fibers).toHaveLength(13)
})

test('leaving demo mode silences the simulated testers', async () => {
  await tester.startWireMapStatusNotification()
  // Recording begins after the start, so a report sent by the start itself does not count.
  const reports = record('WIREMAP_STATUS')
  setCurrentSettingsInfo({ ...CurrentSettingsInfo, demoMode: false })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reports).toEqual([])
  expect(vi.getTimerCount()).toBeLessThanOrEqual(1)
})
