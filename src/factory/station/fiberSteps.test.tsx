// @vitest-environment happy-dom
import { screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { ProfileType } from '../../core/constants'
import { SimplexSetRefInfo, setSimplexSetRefInfo } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import {
  PreProdDeviceInfo,
  PreProduction_DualEnd_SetRefInfo,
  PreProductionSetRefInfo,
} from '../../core/preProduction'
import type { ProjectProfileModel } from '../../core/records'
import { copyTemplateJob } from '../../projects/templateJobs'
import { getActiveRouteName } from '../../ui/navigation'
import { phone, press, wait } from '../../ui/testFrame'
import { type Device, good, plug, scriptDevice } from './deviceFixture'
import {
  AutoTest_DE_LongCableData,
  AutoTestShortCableData,
  afterChargingBatteryData,
  beforeChargingBatteryData,
  SimplexShortCableData,
} from './deviceResults'
import PreProdTestScreen from './PreProdTestScreen'
import { openStation, setUpStation } from './stationFixture'

setUpStation(PreProdTestScreen)

const names = [
  'loopReference',
  'loopTest',
  'simplexTest',
  'linkReference',
  'linkTest',
  'faultLocator',
  'battery',
]
const row = (name: string) => screen.getByTestId<HTMLButtonElement>(`step-${name}`)
const isBusy = (name: string) => row(name).getAttribute('aria-busy') === 'true'
const verdicts = () => names.map(name => row(name).dataset.passed)

const withSlowLight = (job: ProjectProfileModel): ProjectProfileModel => ({
  ...job,
  Cable: { ...job.Cable, RefractiveIndex1: 1.6 },
})

const question = () => screen.queryByTestId('PopupModal')?.textContent

/** The fault locator has none. */
const closeCard = () =>
  screen.queryByTestId('SetRefTestResultCard_OK_Button') && press('SetRefTestResultCard_OK_Button')

/** Answers what is asked until the step has ended. */
async function take(name: string): Promise<void> {
  plug(name.startsWith('link') ? 2 : 1)
  press(`step-${name}`)
  for (let second = 0; second < 300 && isBusy(name); second++) {
    if (question()) press('errOkBtn')
    await wait(1000)
  }
}

async function takeAll(changes: Partial<Device> = {}): Promise<void> {
  await openStation('fiber')
  scriptDevice(changes)
  for (const name of names) {
    expect(row(name).getAttribute('aria-current')).toBe('step')
    await take(name)
    closeCard()
  }
}

test('a good device passes every step, and each leaves its record', async () => {
  setSimplexSetRefInfo({ ...SimplexSetRefInfo, TakenBy: 'a technician' })
  const ownReference = SimplexSetRefInfo
  const job = CurrentProfile
  await takeAll()
  expect(verdicts()).toEqual(names.map(() => 'true'))
  expect(PreProductionSetRefInfo).toMatchObject({
    Delay: expect.closeTo(50),
    TestStatus: 'Pass',
    ADC_Count_NearLong: 12_000,
    // (12,000 × 3.2 / 2^14 − 1) / 100 V, 40,200 V/A and 0.75 A/W; the calibration has no offset.
    NearMeasurement: { Loss_LongWaveLength: expect.closeTo(-33.51, 2) },
  })
  // 11,500 counts are 0.33 dB less.
  const reference = { F1MainRefPower: '-34.26', F2MainRefPower: '-33.51' }
  const detail = { TestResult: '', LossData: '0.33' }
  const details = { F2Long_RM_TestDetail: detail, F2Short_RM_TestDetail: detail }
  expect(AutoTestShortCableData).toMatchObject({
    ...reference,
    ...details,
    F1Long_MR_TestDetail: {},
    ProjectProfileDetail: { Configuration: 'LL', IsSimplex: false },
    SetRefDetail: { TestStatus: 'Pass' },
    Delay: '10.00',
    Length: '2.0',
    TemperatureDetail: { Temperature_Near: 40, Temperature_Far: '' },
    ADC_Count_NearLong: 11_500,
    TestStatus: 'Pass',
  })
  expect(SimplexShortCableData).toMatchObject({
    ...details,
    ProjectProfileDetail: { Configuration: 'Loopback', TestOption: 'Single Fiber' },
    Delay: '0.00',
    Length: '2.0',
    F2MainRefPower: '-13.51',
    ADC_Count_NearLong: 11_500,
    TestStatus: 'Pass',
  })
  expect(AutoTest_DE_LongCableData).toMatchObject({
    ...details,
    F1Long_MR_TestDetail: detail,
    Length: '200.9',
    F2RemoteRefPower: '-33.51',
    // Those of the reference.
    ADC_Count_FarShort: 12_000,
    TestStatus: 'Pass',
  })
  expect(Object.keys(AutoTestShortCableData).slice(-8)).toEqual([
    'TemperatureDetail',
    'F1MainRefPower',
    'F2MainRefPower',
    'ADC_Count_NearLong',
    'ADC_Count_NearShort',
    'PowerLongNear',
    'PowerShortNear',
    'TestStatus',
  ])
  expect([beforeChargingBatteryData, afterChargingBatteryData]).toEqual([
    { BatteryCurrent: 500, BatteryVoltage: 4000, BatteryDeviceChargingState: 0 },
    { BatteryCurrent: 500, BatteryVoltage: 4000, BatteryDeviceChargingState: 1 },
  ])
  expect([CurrentProfile, SimplexSetRefInfo]).toEqual([job, ownReference])

  const kept = {
    deviceInfo: { Name: 'MM-7', SerialNumber: 'M104', IsConnected: true, DeviceType: 'FID' },
    setRefData: PreProductionSetRefInfo,
    autoTestShortData: AutoTestShortCableData,
    setRefDualEndData: PreProduction_DualEnd_SetRefInfo,
    autoTestDualEndLongData: AutoTest_DE_LongCableData,
    simplexShortData: SimplexShortCableData,
    VFLInfo: 1,
    beforeChargingBatteryData,
    afterChargingBatteryData,
    pcbNumber: '104',
  }
  press('exportTestData')
  await wait(3000)
  const { saved } = phone.documents
  expect(saved.map(({ name }) => name)).toEqual([expect.stringMatching(/^M104_.+\.json$/)])
  const data = JSON.parse(await saved[0]!.text())
  expect(data).toMatchObject(kept)
  expect(Object.keys(data)).toEqual(Object.keys(kept))
  expect([getActiveRouteName(), PreProdDeviceInfo.IsConnected]).toEqual(['NewHomeScreen', false])
})

// 8192 counts are 3.5 dB too little light, and 8000 are 0.3 dB less.
test.each<[string, string, Partial<Device>]>([
  [
    'loopReference',
    'weak light',
    { reference: { long: 8192, short: 12_000 }, loop: { ...good.loop, long: 8000 } },
  ],
  ['loopTest', 'loss', { loop: { ...good.loop, short: 9000 } }],
  ['loopTest', 'no light at all', { loop: { ...good.loop, short: 5120 } }],
  ['loopTest', 'length', { loop: { ...good.loop, delay: 80 } }],
  ['simplexTest', 'loss', { simplex: { ...good.simplex, long: 9000 } }],
  [
    'linkReference',
    'weak light of the far end',
    {
      linkReference: { ...good.linkReference, farShort: 8192 },
      link: { ...good.link, farShort: 8000 },
    },
  ],
  ['linkTest', 'loss towards the far end', { link: { ...good.link, farLong: 9000 } }],
  ['linkTest', 'length', { link: { ...good.link, delay: 2000 } }],
  ['battery', 'current', { battery: { ...good.battery, current: 1100 } }],
  ['battery', 'voltage', { battery: { ...good.battery, voltage: 4201 } }],
  ['battery', 'charger', { battery: { ...good.battery, charging: [0] } }],
])('%s alone fails by its %s', async (failed, _, changes) => {
  await takeAll(changes)
  expect(verdicts()).toEqual(names.map(name => String(name !== failed)))
})

test.each(names)('a device that is unplugged in %s leaves nothing to the next', async name => {
  await openStation('fiber')
  scriptDevice()
  for (const needed of ['loopReference', 'linkReference']) if (needed !== name) await take(needed)
  closeCard()
  plug(name.startsWith('link') ? 2 : 1)
  press(`step-${name}`)
  await wait(100)
  if (question()) press('errOkBtn')
  phone.ble.drop('AA:01')
  await wait(60_000)
  expect(question()).toContain('connection with the device is lost')
  expect(row(name).dataset.passed).toBeUndefined()
  press('errOkBtn')
  await wait(1000)
  await openStation('fiber')
  expect(verdicts()).toEqual(names.map(() => undefined))
  const { NearMeasurement, TestStatus } = PreProductionSetRefInfo
  expect([NearMeasurement, TestStatus]).toEqual([{}, false])
  expect([AutoTestShortCableData, beforeChargingBatteryData]).toEqual([
    { IsLocal: true },
    undefined,
  ])
  expect(row('simplexTest').disabled).toBe(true)
})

const { BROKEN, MISMATCH } = {
  BROKEN: 'Broken connectivity',
  MISMATCH: 'Mismatch connectivity',
}

test.each([
  ['loopReference', [0, 1, 1], BROKEN],
  ['loopReference', [3, 2, 1], `${MISMATCH}Connection type : Dual Ended`],
  ['loopReference', [4, 0, 1], BROKEN],
  ['loopTest', [3, 2, 1], `${MISMATCH}Device Type: MM DeviceConnection type : Dual Ended`],
  ['loopTest', [1, 1, 1], BROKEN],
  ['linkTest', [3, 1, 1], 'No reference'],
])('%s with the cable %s does not begin', async (name, cable, text) => {
  await openStation('fiber')
  scriptDevice()
  if (name === 'loopTest') await take('loopReference')
  const before = phone.ble.written('6600/6601').length
  phone.ble.respond('read 8800/8822', cable)
  press(`step-${name}`)
  await wait(100)
  press('errOkBtn')
  await wait(10_000)
  expect(question()).toContain(text)
  expect([isBusy(name), phone.ble.written('6600/6601').length]).toEqual([false, before])
})

test.each([
  ['loopReference', 30_000, 'Set Reference unsuccessful.'],
  ['loopTest', 15_000, 'The Auto Test is taking a long time.'],
  ['simplexTest', 30_000, 'The Simplex Test is taking a long time.'],
])('a device that says nothing ends %s', async (name, milliseconds, text) => {
  await openStation('fiber')
  scriptDevice()
  if (name !== 'loopReference') await take('loopReference')
  closeCard()
  phone.ble.respond('write 6600/6601', undefined)
  phone.ble.respond('write 6600/6645', undefined)
  press(`step-${name}`)
  await wait(100)
  if (question()) press('errOkBtn')
  await wait(milliseconds - 1000)
  expect(isBusy(name)).toBe(true)
  await wait(3000)
  expect(isBusy(name)).toBe(false)
  expect(question()).toContain(text)
  press('errOkBtn')
  // The tests offer to try once more.
  expect(isBusy(name)).toBe(name !== 'loopReference')
})

test('a running test between two testers gives way to the next step', async () => {
  await openStation('fiber')
  scriptDevice()
  await take('linkReference')
  closeCard()
  press('step-linkTest')
  await wait(100)
  press('errOkBtn')
  await wait(1000)
  expect([row('linkTest').disabled, row('faultLocator').disabled]).toEqual([true, false])
  await take('faultLocator')
  await wait(20_000)
  expect(verdicts().slice(3, 6)).toEqual(['true', undefined, 'true'])
  expect([row('linkTest').disabled, question()]).toEqual([false, undefined])
})

test.each<[string, ProjectProfileModel]>([
  ['copper cables', copyTemplateJob(ProfileType.LPCU)!],
  ['fibers in which light is slower', withSlowLight(copyTemplateJob(ProfileType.MMF)!)],
])('a job for %s does not make the cables of the bench too short', async (_, job) => {
  const before = CurrentProfile
  setCurrentProfile(job)
  await takeAll()
  expect(verdicts()).toEqual(names.map(() => 'true'))
  expect([AutoTestShortCableData, AutoTest_DE_LongCableData]).toMatchObject([
    { Length: '2.0', ProjectProfileDetail: { ProfileName: 'MM Fiber Certification' } },
    { Length: '200.9' },
  ])
  expect(CurrentProfile).toEqual(job)
  setCurrentProfile(before)
})

test('what was measured can be handed over also after its device has gone', async () => {
  await takeAll()
  phone.ble.drop('AA:01')
  await wait(1000)
  press('errOkBtn')
  press('exportTestData')
  await wait(200)
  // Nobody who has left by himself is led elsewhere.
  press('BackBtnClick')
  await wait(3000)
  const [file] = phone.documents.saved
  expect(JSON.parse(await file!.text()).deviceInfo).toMatchObject({ SerialNumber: 'M104' })
  expect(getActiveRouteName()).toBe('PreProdBleScanScreen')
})

test('a single fiber can be tested while the light of the reference is still going out', async () => {
  await openStation('fiber')
  scriptDevice()
  press('step-loopReference')
  await wait(100)
  press('errOkBtn')
  while (isBusy('loopReference')) await wait(10)
  closeCard()
  await take('simplexTest')
  expect(row('simplexTest').dataset.passed).toBe('true')
})

test('a reference that is taken again counts only when all of it has been measured', async () => {
  await openStation('fiber')
  scriptDevice()
  await take('loopReference')
  closeCard()
  scriptDevice({ reference: { long: 8192, short: 8192 } })
  phone.ble.respond('write 6600/6645', undefined)
  await take('loopReference')
  await wait(1000)
  expect(PreProductionSetRefInfo.TestStatus).toBe('Fail')
  expect(row('loopReference').dataset.passed).toBeUndefined()
})

test('a battery that is not read to the end leaves both its readings as they were', async () => {
  await openStation('fiber')
  scriptDevice()
  await take('battery')
  closeCard()
  scriptDevice({ battery: { current: 700, voltage: 4000, charging: [0] } })
  press('step-battery')
  await wait(1000)
  phone.ble.drop('AA:01')
  await wait(1000)
  expect(row('battery').dataset.passed).toBe('true')
  expect(beforeChargingBatteryData).toMatchObject({ BatteryCurrent: 500 })
})
