import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ProfileLimit_Type, Status } from '../../../core/constants'
import {
  CurrentDeviceInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setSimplexSetRefInfo,
} from '../../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../../core/currentProfile'
import { DeviceInfoModel, SetRefrenceModel } from '../../../core/records'
import { store } from '../../../core/store'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { raiseTesterEvent } from '../../../drivers/testerEvents'
import { findSimplexReference } from '../../../measurement/simplexReadings'
import { type SimplexReading, simplexReadingFrame } from '../../../packets/instruments'
import type { ScriptedCentral } from '../../../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../../../platform/standIns/memory'
import { hears, simplexTester } from './simplexFixture'
import { SimplexMeter } from './simplexMeter'

const COMMAND = '6600/6645'
const READING = '6600/6646'

const report = (count: number, changes?: Partial<SimplexReading>) =>
  raiseTesterEvent('SIMPLEX_POWER_METER_READ_STATUS', { ...hears(count), ...changes })

let central: ScriptedCentral
const sent = () => central.calls.map(({ operation, target }) => `${operation} ${target}`)

beforeEach(async () => {
  central = useMemoryPlatform().ble
  setCurrentSettingsInfo({})
  setCurrentDeviceInfo(simplexTester)
  setSimplexSetRefInfo(new SetRefrenceModel())
  const { AppCertification: Type } = ProfileLimit_Type
  const Limit = { ...CurrentProfile.Limit, ShortLoss: 2.9, LongLoss: 2.9 }
  const ProfileLimit = { ...CurrentProfile.ProfileLimit, Type }
  setCurrentProfile({ ...CurrentProfile, Limit, ProfileLimit })
  await DeviceManagerProxy().deviceConnect('A')
  central.calls.length = 0
})

function openMeter(options?: ConstructorParameters<typeof SimplexMeter>[0]): SimplexMeter {
  const meter = new SimplexMeter(options)
  onTestFinished(meter.open())
  return meter
}

/** Through the cords arrive 10,000 counts, and half of them are 3.01 dB less. */
async function startReferred(options?: ConstructorParameters<typeof SimplexMeter>[0]) {
  const meter = openMeter(options)
  await meter.start()
  central.respond(`read ${READING}`, simplexReadingFrame.encode(hears(10_000)))
  await meter.takeReference()
  return meter
}

const verdictOf = (meter: SimplexMeter) => meter.measured.read()?.verdict

test('a fiber is judged against the reference as its readings come, every second one', async () => {
  const onMeasured = vi.fn()
  const meter = await startReferred({ onMeasured })
  central.calls.length = 0
  for (const count of [9000, 5000, 5000, 9000, 9000]) report(count)
  expect(onMeasured.mock.calls.map(([{ verdict }]) => verdict)).toEqual(['Pass', 'Fail', 'Pass'])
  expect([verdictOf(meter), meter.isFlowing.read()]).toEqual([Status.PASS, true])
  // A command does not wait behind questions for what the tester tells by itself.
  expect(sent()).toEqual([])
})

test('a reading that comes late, cut or from a meter that is not ready judges nothing', async () => {
  const meter = await startReferred()
  report(9000)
  report(9000, { long_ADC_Count: undefined })
  expect([verdictOf(meter), meter.isFlowing.read()]).toEqual([undefined, false])
  report(9000)
  report(9000)
  await meter.stop()
  report(5000)
  expect([verdictOf(meter), meter.isFlowing.read()]).toEqual([Status.PASS, false])
  // Another fiber is plugged in by then.
  await meter.start()
  report(5000)
  expect([verdictOf(meter), meter.isFlowing.read()]).toEqual([Status.FAIL, true])
})

test('the length that is shown judges, also after the tester has gone', async () => {
  let length = ''
  const meter = await startReferred({ length: () => length })
  const ProfileLimit = { ...CurrentProfile.ProfileLimit, Type: ProfileLimit_Type.Certification }
  setCurrentProfile({ ...CurrentProfile, ProfileLimit })
  report(5000)
  expect(verdictOf(meter)).toBe('-')
  setCurrentDeviceInfo(new DeviceInfoModel())
  for (const [typed, verdict] of [
    // Three dB and two connectors of 0.75 dB.
    ['1000', Status.PASS],
    ['x', '-'],
    ['100', Status.FAIL],
    ['', '-'],
  ] as const) {
    length = typed
    meter.judgeAgain()
    expect([typed, verdictOf(meter)]).toEqual([typed, verdict])
  }
})

test('a reference is that of its tester, and what was measured before it is gone', async () => {
  const meter = await startReferred()
  report(9000)
  await meter.takeReference()
  expect(meter.measured.read()).toBeNull()
  const { simplexSetRefInfo, simplexSetRefInfoDate } = store.getState().autoConnectInfo
  expect(simplexSetRefInfo.NearMeasurement).toMatchObject({ ADC_Count_Long: 10_000 })
  expect(simplexSetRefInfoDate).toMatch(/^\d\d\/\d\d\/\d{4}, \d\d:\d\d:\d\d$/)
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, SerialNumber: 'M2' })
  expect(findSimplexReference()).toBeUndefined()
})

test.each([
  ['in the dark', 0, 'no light'],
  ['from more light than the tester can count', 16_300, 'more light'],
])('no reference is taken %s, and the one before remains', async (_, count, reason) => {
  const meter = await startReferred()
  central.respond(`read ${READING}`, simplexReadingFrame.encode(hears(count)))
  await expect(meter.takeReference()).rejects.toThrow(reason)
  expect(findSimplexReference()?.NearMeasurement).toMatchObject({ ADC_Count_Long: 10_000 })
})

test('what one tester has heard is no reference of the next', async () => {
  const meter = await startReferred()
  const taking = meter.takeReference()
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, SerialNumber: 'M2' })
  await expect(taking).rejects.toThrow('Another tester')
  expect(findSimplexReference()).toBeUndefined()
})

test('a start that the tester refuses leaves no readings on', async () => {
  const meter = openMeter()
  vi.spyOn(central, 'write').mockRejectedValueOnce(new Error('busy'))
  await expect(meter.start()).rejects.toThrow('busy')
  report(9000)
  expect(meter.isFlowing.read()).toBe(false)
  await vi.waitFor(() => expect(sent()).toContain(`stopNotification ${READING}`))
})

test('a screen that is left before its readings are on leaves none on', async () => {
  const meter = new SimplexMeter()
  const close = meter.open()
  const listening = meter.listen()
  close()
  await listening
  await vi.waitFor(() => expect(sent().at(-1)).toBe(`stopNotification ${READING}`))
})

test.each([
  [[0, 0], false],
  [[1, 3], true],
  [[2, 3], true],
])('a meter in the mode %s runs: %s', async (state, isRunning) => {
  central.respond(`read ${COMMAND}`, state)
  expect(await openMeter().isRunning()).toBe(isRunning)
})
