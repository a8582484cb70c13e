/*
 * Connects scripted testers over a scripted radio and checks what is left behind: the current
 * device info, the store, the toasts, the connection phase, and the calls and writes that the
 * radio recorded. A test first scripts the answers, then connects, then reads this shared state.
 * `connect` carries a connect through to its end on the fake clock. Where something has to happen
 * midway, `connectTester` is started without waiting and the timers are moved by hand. Later calls
 * of `script` and `central.respond` change single answers, which is how a good tester is spoilt.
 */
import { describe, expect, test, vi } from 'vitest'
import { copperAnswers, scrambledId } from '../ble/scriptedCopperTester'
import { fiberAnswers } from '../ble/scriptedFiberTester'
import { JumperType, SelectedSetup } from '../core/constants'
import {
  CalibrationDetailInfo,
  CurrentDeviceInfo,
  SetRefDetailInfo,
  setCurrentDeviceInfo,
} from '../core/current'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { findPrinter } from '../drivers/labelPrinterService'
import { setOwnReference } from '../measurement/setReference'
import { encodeVersion } from '../packets/deviceInfo'
import { encodeDualEndedData } from '../packets/testData'
import type { BlePeripheral } from '../platform/bleCentral'
import type { ScriptedAnswer } from '../platform/standIns/bleScripted'
import { IMAGE_CONSTANT } from '../ui/images'
import { Copper_EncryptKey_UniqueDevice, xorDecode } from './connectCopper'
import {
  central,
  connect,
  log,
  peripheral,
  referenceReading,
  script,
  setUpRadio,
  toasts,
} from './connectFixture'
import { connection } from './connection'
import { connectTester } from './connectTester'
import { kindOfPeripheral } from './testerKinds'

/**
 * Both fixtures have the id AA:01, so a test that needs two testers at once spreads one of them
 * with the id AA:02. The last number of this one, 62, is the charge expected after a connect in
 * which the tester tells no other.
 */
const multimode = peripheral('MM-7', 0, 62)
const copper = peripheral('Tavik 3', 5, 3)

setUpRadio()

// The clock is set before the connect because the tester is given the time as bytes, which can be
// compared exactly only if the time is known.
test('a fiber tester is identified, set to the phone’s time and remembered', async () => {
  script(fiberAnswers)
  vi.setSystemTime(1_760_000_000_000)
  await connect(multimode)
  expect(toasts).toEqual([])
  // No job fits: the current one stays, and there is nothing to say about it.
  expect(connection.read()).toEqual({ phase: 'idle' })
  expect(CurrentDeviceInfo).toMatchObject({
    IsConnected: true,
    Name: 'MM-7',
    SerialNumber: 'M104',
    HardwareVersion: '4.4.00',
    NRFVersion: '4.2.28',
    STMVersion: '4.1.46',
    FiberDeviceType: 0,
    BatteryPercentage: 62,
    Dark_Volt: expect.closeTo(1),
    Dark_Volt_2: expect.closeTo(0.2),
    Responsivity_W1: 0.75,
    Responsivity_W2: 1,
    LightSource_PowerMeter: true,
    VFL: true,
    CALIBRATION_1300: { Offset_Error: 0 },
    CalibrationDate: 1_710_000_000,
  })
  // The raw counts belong to the voltages above: 5120 goes with 1 and 1024, a fifth of it, with
  // 0.2. Those are compared with `closeTo`, since they are results of floating point arithmetic.
  expect(CalibrationDetailInfo).toMatchObject({ DarkVolADCCount: 5120, DarkVolADCCount_2: 1024 })
  // The time goes out in whole seconds, lowest byte first: 0 + 120 × 256 + 231 × 65,536 + 104 ×
  // 16,777,216 = 1,760,000,000, the milliseconds set above divided by 1000. The outer array also
  // shows that it is written once.
  expect(central.written('180A/7730')).toEqual([[0, 120, 231, 104]])
  expect(store.getState()).toMatchObject({
    bleConnectInfo: { bleConnectInfo: { id: 'AA:01' } },
    devicesInfo: {
      deviceId: 'AA:01',
      connectedDeviceInfo: [{ MacAddress: 'AA:01', ForceDisconnect: false }],
    },
    fiberDeviceWireMap: { wiremapStatus: 3 },
  })
  // Sorted, because the order in which the app begins to listen does not matter. The list is
  // compared as a whole, so one subscription more or less fails the test.
  const listened = central.calls.filter(call => call.operation === 'startNotification')
  expect(listened.map(call => call.target).toSorted()).toEqual([
    '180F/2A1A',
    '180F/9906',
    '6600/6601',
    '8800/8822',
  ])
})

test('an older tester is taken as it is', async () => {
  const { '180A/2A27': version, '180A/7711': name, ...rest } = fiberAnswers
  // Matched anywhere in the target, so the shorter parts drop whole groups: 775 removes every
  // target with 7750 to 775F in it.
  const missing = /7708|775|772|7730|6604|8820/
  script(Object.fromEntries(Object.entries(rest).filter(([target]) => !missing.test(target))))
  script({ '180A/2A27': version, '180A/7711': name, '180A/2A29': encodeVersion('4.3.09') })
  await connect(multimode)
  expect(CurrentDeviceInfo).toMatchObject({
    IsConnected: true,
    CALIBRATION_850: 0,
    CalibrationDate: 0,
    Dark_Volt_2: 0,
    LightSource_PowerMeter: false,
    Responsivity_W1: 0,
  })
  // Stricter than a comparison with undefined: the key itself must be absent, so a type left over
  // from another tester would show here.
  expect(CurrentDeviceInfo).not.toHaveProperty('FiberDeviceType')
  // An empty answer for the name is no name: the one that the tester advertises is taken instead.
  script({ '180A/7711': [] })
  await connect(multimode)
  expect(CurrentDeviceInfo.Name).toBe(multimode.advertising.localName)
  // What the tester lacks is not even asked for, in neither of the two connects. A read that is
  // tried and then ignored would fail here.
  expect(central.calls.map(call => call.target)).not.toContain('180A/7708')
})

describe('the set reference that a tester keeps', () => {
  const stored = encodeDualEndedData(referenceReading)
  // 100 seconds newer than the reference of the app below.
  const later = { ...referenceReading, timeStamp: 1_700_000_100_000 }
  const ofApp = {
    TimeStamp: 1_700_000_000_000,
    Delay: 7,
    NearMeasurement: {},
    ReferenceSetup: SelectedSetup.LL,
    JumperMethod: JumperType.TWOJUMPER,
  }

  // The first three answers replace the app's reference, the last three must leave it untouched.
  // The two rows built from `later` differ only in the far-end counts: with both at 0 the reading
  // counts as a loop.
  test.each<[string, ScriptedAnswer, object]>([
    [
      'takes the place of the app’s',
      stored,
      { Delay: expect.closeTo(120), ReferenceSetup: 'Loopback', JumperMethod: 'Two Jumper' },
    ],
    [
      'is one of a link when it has a far end',
      encodeDualEndedData(later),
      { ReferenceSetup: 'Dual Ended' },
    ],
    [
      'is one of a loop when it has none',
      encodeDualEndedData({ ...later, adc_CountF_LongWL: 0, adc_CountF_ShortWL: 0 }),
      { ReferenceSetup: 'Loopback' },
    ],
    ['is not one when it is empty', [], ofApp],
    ['is not one before the first was taken', stored.map(() => 0), ofApp],
    ['is left where it cannot be read', new Error('refused'), ofApp],
  ])('%s', async (_, answer, expected) => {
    script(fiberAnswers)
    // The first connect makes this the current tester before the app stores its own reference.
    // Only the second connect then meets the two references side by side.
    await connect(multimode)
    setOwnReference(ofApp)
    script({ '6600/6611': answer })
    await connect(multimode)
    // Holds for the refused read too: a reference that cannot be read does not make the connect
    // fail.
    expect(CurrentDeviceInfo.IsConnected).toBe(true)
    expect(SetRefDetailInfo).toMatchObject(expected)
  })
})

test('a copper tester is identified and watched; the log never gives away its key', async () => {
  script(copperAnswers)
  // Starts with status 1, so that the 0 expected after the connect is a real change. Frequency and
  // wire must survive it.
  store.dispatch({
    type: 'UPDATE_TONE_GENERATOR',
    payload: { status: 1, frequency: 3, wireOn: 9 },
  })
  const done = connectTester(copper)
  // It does not answer yet.
  await vi.advanceTimersByTimeAsync(1900)
  // After 1.9 seconds the serial number has not been asked for yet; reading it earlier would meet
  // a tester that is not ready.
  expect(central.calls.some(({ target }) => target === '180A/2A25')).toBe(false)
  await vi.advanceTimersByTimeAsync(10_000)
  await done
  const id = xorDecode(scrambledId, Copper_EncryptKey_UniqueDevice)
  expect(CurrentDeviceInfo).toMatchObject({
    IsConnected: true,
    CopperTesterON: true,
    CopperDeviceType: 5,
    Name: 'Tavik 3',
    BatteryPercentage: 75,
    CalibrationTime: { year: 24, month: 6 },
    Unique_Device_MAC: id,
  })
  expect(store.getState().toneGenerator.toneGenerator).toEqual({
    status: 0,
    frequency: 3,
    wireOn: 9,
  })
  expect(central.written('8800/8821')).toEqual([[1]])
  expect(central.written('180F/9901')).toEqual([])
  // Lower case on both sides, as hex digits may be logged either way. The scrambled id has to be
  // present: otherwise an empty log would pass the check for the decoded one.
  const text = log.join('\n').toLowerCase()
  expect(text).toContain(scrambledId.toLowerCase())
  expect(text).not.toContain(id)
})

test.each([
  ['fiber', fiberAnswers, 'COMMS 3', false, 'MMIcon'],
  ['copper', copperAnswers, 'LAB 3', true, 'CUPOEIcon'],
] as const)(
  'a %s tester whose radio hides its kind tells it itself, whatever its name',
  async (_, answers, localName, isCopper, image) => {
    // The names are chosen to mislead or say nothing, and both rows advertise the same service, so
    // only the answers of the tester can decide the family. Afterwards the same advertisement must
    // yield the image of the family found.
    const hidden = { ...multimode, advertising: { localName, serviceUUIDs: ['5500'] } }
    script(answers)
    await connect(hidden)
    expect(toasts).toEqual([])
    expect(CurrentDeviceInfo).toMatchObject({ IsConnected: true, CopperTesterON: isCopper })
    expect(DeviceManagerProxy().peripheralId).toBe(hidden.id)
    expect(kindOfPeripheral(hidden).image).toBe(IMAGE_CONSTANT[image])
  },
)

// The key is repeated over the data byte by byte: 0F ^ FF = F0, 1E ^ 00 = 1E, 2D ^ FF = D2. A key
// that is not hex leaves the data as it is, apart from the lower case.
test.each([
  ['0F1E2D', 'FF00', 'f01ed2'],
  ['0F', 'zz', '0f'],
  ['', 'FF00', ''],
])('%s with the key %s reads %s', (data, key, text) => expect(xorDecode(data, key)).toBe(text))

describe('a connect fails', () => {
  const isRead = (target: string) => (call: { target?: string }) => call.target === target

  // The last column is the time that the failure needs to show. A refused or short answer fails at
  // once, while silence ends only when a time limit runs out.
  test.each<[string, BlePeripheral, () => void, number]>([
    ['the link comes too late', multimode, () => central.respond('connect', 'silence'), 10_000],
    [
      'the services stay unknown',
      copper,
      () => central.respond('retrieveServices', 'silence'),
      10_000,
    ],
    ['a read is refused', multimode, () => script({ '180A/7704': new Error('refused') }), 0],
    ['its type is cut short', multimode, () => script({ '8800/8820': [0, 0, 0] }), 0],
    ['the tester falls silent', copper, () => script({ '180A/7732': 'silence' }), 5000],
    [
      'the clock is refused',
      multimode,
      () => central.respond('write 180A/7730', new Error('no')),
      0,
    ],
  ])('when %s, and the tester is free again', async (_, tester, spoil, milliseconds) => {
    script(tester === copper ? copperAnswers : fiberAnswers)
    spoil()
    await connect(tester, milliseconds + 1000)
    expect(toasts).toEqual(['Device is not connected. please try again.'])
    expect(connection.read()).toEqual({ phase: 'idle' })
    // Expected even where the link never came up: `runConnect` also lets go after a timeout, since
    // a late link would otherwise hold the tester.
    expect(central.calls).toContainEqual({ operation: 'disconnect', peripheral: 'AA:01' })
    expect(CurrentDeviceInfo.IsConnected).toBe(false)
    expect(store.getState().bleConnectInfo.bleConnectInfo).toBe('')
  })

  test('at once when the tester goes out of reach', async () => {
    // Silence at this read keeps the connect hanging in a known step. The drop then rejects the
    // `lost` promise that each step races against, so moving the clock by 0 ms is enough to end
    // it.
    script({ ...fiberAnswers, '180A/7706': 'silence' })
    const done = connectTester(multimode)
    await vi.advanceTimersByTimeAsync(500)
    expect(central.calls.some(isRead('180A/7706'))).toBe(true)
    central.drop('AA:01')
    await vi.advanceTimersByTimeAsync(0)
    await done
    expect(toasts).toHaveLength(1)
    expect(CurrentDeviceInfo.IsConnected).toBe(false)
  })

  test.each<ScriptedAnswer>([new Error('busy'), 'silence'])(
    'and the user is told when the radio holds on to the tester (%s)',
    async answer => {
      // The refused read comes after the link is up. A failed connect counts as stuck only then,
      // when the disconnect fails as well.
      script({ ...fiberAnswers, '180A/7704': new Error('refused') })
      central.respond('disconnect', answer)
      await connect(multimode)
      expect(connection.read()).toEqual({ phase: 'stuck' })
    },
  )
})

test('a second tester takes the place of the first, and the printer is to be connected anew', async () => {
  script(copperAnswers)
  central.advertise(copper)
  await connect(copper)
  setCurrentDeviceInfo({
    ...CurrentDeviceInfo,
    PrinterInfo: { IsConnected: true, IpAdress: '10.0.0.2' },
  })
  script(fiberAnswers)
  // Forgets the calls of the first connect, so that the list below shows just the change of
  // testers, with the disconnect before the new connect.
  central.calls.length = 0
  await connect({ ...multimode, id: 'AA:02' })
  const links = central.calls.filter(({ operation }) => /^(dis)?connect$/.test(operation))
  expect(links).toEqual([
    { operation: 'disconnect', peripheral: 'AA:01' },
    { operation: 'connect', peripheral: 'AA:02' },
  ])
  expect(CurrentDeviceInfo).toMatchObject({
    MacAddress: 'AA:02',
    CopperTesterON: false,
  })
  expect(CurrentDeviceInfo).not.toHaveProperty('CopperDeviceType')
  expect(findPrinter()).toBeUndefined()
  // The first tester is marked true because the app itself let it go.
  expect(store.getState().devicesInfo.connectedDeviceInfo).toMatchObject([
    { MacAddress: 'AA:01', ForceDisconnect: true },
    { MacAddress: 'AA:02', ForceDisconnect: false },
  ])
})

test('the charge is what the connected tester told last, not what the one before it had', async () => {
  script(fiberAnswers)
  const done = connectTester(multimode)
  await vi.advanceTimersByTimeAsync(0)
  expect(CurrentDeviceInfo.IsConnected).toBe(false)
  // Arrives while the connect is still running. Its 48 must outlast the advertised 62, and the
  // next tester must show its own 91 rather than this 48.
  central.notify('180F', '9906', [48, 0])
  await vi.advanceTimersByTimeAsync(30_000)
  await done
  expect(CurrentDeviceInfo).toMatchObject({ IsConnected: true, BatteryPercentage: 48 })
  await connect({ ...peripheral('MM-8', 0, 91), id: 'AA:02' })
  expect(CurrentDeviceInfo).toMatchObject({ MacAddress: 'AA:02', BatteryPercentage: 91 })
})

test('a second tester waits until the first is let go, but not for ever', async () => {
  script(fiberAnswers)
  await connect(multimode)
  central.respond('disconnect', 'silence')
  const connects = () => central.calls.filter(({ operation }) => operation === 'connect').length
  const done = connectTester({ ...multimode, id: 'AA:02' })
  await vi.advanceTimersByTimeAsync(5000)
  // The one connect counted is that of the first tester. The second has to start somewhere between
  // 5 and 20 seconds, though the disconnect never answers.
  expect(connects()).toBe(1)
  await vi.advanceTimersByTimeAsync(15_000)
  await done
  expect(CurrentDeviceInfo).toMatchObject({ IsConnected: true, MacAddress: 'AA:02' })
})

test('of two taps at once the first counts', async () => {
  script(fiberAnswers)
  void connectTester(multimode)
  await connect({ ...multimode, id: 'AA:02' })
  expect(CurrentDeviceInfo.MacAddress).toBe('AA:01')
  expect(await central.connectedPeripherals()).toEqual([{ id: 'AA:01' }])
})

test('a tester that went out of reach is not one that the app let go', async () => {
  script(fiberAnswers)
  central.advertise(multimode)
  await connect(multimode)
  // Connecting the same tester again makes the app let it go first. The list at the end must still
  // hold it once, with no mark of that.
  await connect(multimode)
  central.drop('AA:01')
  expect(store.getState().bleConnectInfo.isDeviceDisconnect).toBe(true)
  // The link is already gone, so `runConnect` takes the `letGo` branch instead of
  // `disconnectDevice`, and the first tester is not marked as let go by the app.
  await connect({ ...multimode, id: 'AA:02' })
  expect(store.getState().bleConnectInfo.isDeviceDisconnect).toBe(false)
  expect(CurrentDeviceInfo).toMatchObject({ IsConnected: true, MacAddress: 'AA:02' })
  expect(store.getState().devicesInfo.connectedDeviceInfo).toMatchObject([
    { MacAddress: 'AA:01', ForceDisconnect: false },
    { MacAddress: 'AA:02', ForceDisconnect: false },
  ])
})
