/*
 * Runs the light source and the power meter against a scripted tester, with files in memory and a
 * clock that the tests move. A test sets the tester's answers, works the instrument as a user
 * would, lets time pass, and then compares the state shown with the bytes written. Readings are
 * pushed in as encoded frames, so decoding and calculation are covered too. The waits are chosen
 * around the delays of the instruments, so a changed delay there can fail a test here.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import {
  CurrentDeviceInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setPowerMeterSetRefInfo,
} from '../../../core/current'
import { type ConnectedPeripheral, DeviceInfoModel } from '../../../core/records'
import { roundHalfUp } from '../../../core/rounding'
import { store } from '../../../core/store'
import { ToastService } from '../../../core/toastService'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import {
  powerMeterReadingFrame,
  type SimplexReading,
  simplexReadingFrame,
} from '../../../packets/instruments'
import type { ScriptedCentral } from '../../../platform/standIns/bleScripted'
import { type MemoryPlatform, useMemoryPlatform } from '../../../platform/standIns/memory'
import { autoMeterCsv, deleteCsvs, meterCsv, shareCsv } from '../debugCsv'
import type { InstrumentRun } from '../instrumentRun'
import { createLightSource } from './lightSource'
import { PowerMeter } from './powerMeter'

/**
 * Each target joins the two parts that notify takes apart, as in '6600' and '6606'. For respond,
 * the operation goes in front: "read 6600/6606".
 */
const SOURCE = '6600/6604'
const SIMPLEX_SOURCE = '6600/6644'
const METER = '6600/6605'
const READINGS = '6600/6606'
const AUTO_METER = '6600/6645'

/**
 * Values of FiberDeviceType. Only the second is compared in connect, so type 3 gets the same W1
 * and W2 as type 0.
 */
const [MM, SM, AT] = [0, 1, 3]
/**
 * The async form also lets promises settle between the timers; without that, an awaited answer
 * from the tester would not arrive while the clock moves.
 */
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

let phone: MemoryPlatform
let central: ScriptedCentral

/**
 * Makes the tester known in three places: the current device, the store and the driver. The
 * expected levels further down rest on these constants, so a changed one means working those out
 * again.
 */
async function connect(id: string, type = MM): Promise<void> {
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), {
      IsConnected: true,
      CopperTesterON: false,
      MacAddress: id,
      FiberDeviceType: type,
      Ref_Voltage: 2.5,
      ADC_Resolution: 14,
      Dark_Volt: 0.01,
      Dark_Volt_2: 0.02,
      Tia_Gain_RF: 100_000,
      Responisvity_MM_ShortWL: 0.876,
      Responisvity_MM_LongWL: 0.934,
      Responisvity_SM_ShortWL: 0.904,
      Responisvity_SM_LongWL: 0.987,
      // The long one, then the short one.
      Responsivity_W1: type === SM ? 0.987 : 0.934,
      Responsivity_W2: type === SM ? 0.904 : 0.876,
      CALIBRATION_850: { Offset_Error: 0.35 },
      CALIBRATION_1300: { Offset_Error: -0.2 },
      CALIBRATION_1310: { Offset_Error: 0.15 },
      CALIBRATION_1550: { Offset_Error: -1.1 },
    }),
  )
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id } as ConnectedPeripheral })
  await DeviceManagerProxy().deviceConnect(id)
}

// Each test begins with a tester on which nothing runs: the status reads answer with zeros. A test
// that wants to find a running instrument replaces an answer before it opens the source or the
// meter.
beforeEach(async () => {
  vi.useFakeTimers()
  phone = useMemoryPlatform()
  central = phone.ble
  store.dispatch({ type: 'RESET_APP_STATE' })
  setPowerMeterSetRefInfo({})
  setCurrentSettingsInfo({ demoMode: false })
  for (const target of [SOURCE, READINGS]) central.respond(`read ${target}`, [0, 0, 0, 0, 0])
  for (const target of [SIMPLEX_SOURCE, AUTO_METER]) central.respond(`read ${target}`, [0, 0])
  await connect('A')
})
afterEach(() => vi.useRealTimers())

/**
 * The wavelength that is marked and the one that runs, side by side, since they differ when the
 * instrument is off or between two modes.
 */
const shown = ({ state }: InstrumentRun) => {
  const { choice, running } = state.read()
  return [choice, running]
}
/**
 * All writes since the platform was made, in order, with the bytes joined by commas. A refused
 * write counts as well.
 */
const sent = () =>
  central.calls
    .filter(({ operation }) => operation === 'write')
    .map(({ target, value }) => `${target} ${value}`)

async function openSource(): Promise<InstrumentRun> {
  const source = createLightSource()
  source.enter()
  await wait(200)
  return source
}

/**
 * The press only raises the question and the acceptance sends the command. The 600 ms reach past
 * the time for which the store still reports a start, so a test goes on from a settled state.
 */
async function startSource(source: InstrumentRun): Promise<void> {
  source.press()
  source.accept()
  await wait(600)
}

// A stored wavelength that the tester has wins over the stored mode: 1300 with isAuto gives 1300
// on a tester of type MM. On SM, which lacks it, the same pair gives Auto, and without isAuto the
// tester's first wavelength, 1310.
test.each([
  ['nothing stored', MM, '', false, '850'],
  ['nothing stored', AT, '', false, '850'],
  ['nothing stored', SM, '', false, '1310'],
  ['a wavelength that this tester lacks', SM, '1300', false, '1310'],
  ['a wavelength that this tester lacks, after Auto', SM, '1300', true, 'Auto'],
  ['the last choice', MM, '1300', true, '1300'],
])(
  'with %s the light source begins with its tester (%s)',
  async (_, type, last, isAuto, choice) => {
    await connect('A', type)
    store.dispatch({ type: 'SET_SELECTED_WAVELENGTH_LS', payload: last })
    store.dispatch({ type: 'AUTOMODE_LSPM', payload: isAuto })
    const source = await openSource()
    expect(shown(source)).toEqual([choice, null])
    // The corrected choice goes back to the store, so a wavelength that the tester lacks does not
    // stay there.
    expect(store.getState().autoConnectInfo).toMatchObject({
      lastselectedWaveLength_LS: choice,
      autoModeLS_PM: choice === 'Auto',
    })
    // Opening the screen must not switch anything on.
    expect(sent()).toEqual([])
  },
)

// The first byte of the source's answer picks the wavelength, and the unknown 9 falls back to 850.
// In the last row both reads report light; the automatic mode wins, and it is the only one that is
// sent again.
test.each([
  ['its long wavelength', [1, 1, 50], [0, 0], ['1300', '1300'], []],
  ['a wavelength that is none of its own', [3, 1, 50], [0, 0], ['1550', '1550'], []],
  ['a wavelength that nobody knows', [9, 1, 50], [0, 0], ['850', '850'], []],
  ['both wavelengths in turn', [0, 1, 50], [1, 1], ['Auto', 'Auto'], [`${SIMPLEX_SOURCE} 1,1`]],
])('a tester that sends %s is taken over', async (_, source, simplex, screen, writes) => {
  central.respond(`read ${SOURCE}`, source)
  central.respond(`read ${SIMPLEX_SOURCE}`, simplex)
  expect(shown(await openSource())).toEqual(screen)
  expect(sent()).toEqual(writes)
})

test('light is shown as on once the tester has accepted it, and as off likewise', async () => {
  const source = await openSource()
  source.press()
  expect([source.state.read().question, sent()]).toEqual([{ kind: 'start' }, []])
  // hold keeps the next write open until answer is called, and only that one. The test can so look
  // at the time between command and acceptance.
  let answer: (bytes: undefined) => void = () => {}
  const write = vi.spyOn(central, 'write')
  const hold = () => write.mockImplementationOnce(() => new Promise(done => (answer = done)))
  hold()
  source.accept()
  await wait(1000)
  const { lspmCommandSequenceInfo: during } = store.getState()
  // A whole second after the command the light still counts as off, because the tester has not
  // answered.
  expect([shown(source), during.isLSStarting]).toEqual([['850', null], true])
  answer(undefined)
  await wait(400)
  // The light shows as on before the start is over: 400 ms after the answer the store still says
  // starting, and by 600 ms it no longer does.
  expect([shown(source)[1], store.getState().lspmCommandSequenceInfo.isLSStarting]).toEqual([
    '850',
    true,
  ])
  await wait(200)
  expect(store.getState().lspmCommandSequenceInfo.isLSStarting).toBe(false)
  hold()
  // A stop raises no question, so the press alone sends it.
  source.press()
  await wait(1000)
  expect(shown(source)[1]).toBe('850')
  answer(undefined)
  await wait(100)
  expect(shown(source)[1]).toBeNull()
})

// The write gets no answer, so the state must come from a read. Its second byte decides: 0 leaves
// the light off, 1 shows 850 as running. Directly after the start nothing is shown yet.
test.each([
  ['has not taken', [0, 0, 0], null],
  ['has taken', [0, 1, 50], '850'],
])('a start without an answer is asked about: the tester %s it', async (_, answer, running) => {
  const source = await openSource()
  central.respond(`write ${SOURCE}`, 'silence')
  central.respond(`read ${SOURCE}`, answer)
  await startSource(source)
  expect(shown(source)[1]).toBeNull()
  await wait(3000)
  expect(shown(source)[1]).toBe(running)
})

test.each([
  ['one wavelength', SOURCE, [0, 1, 50], '850'],
  ['both', SIMPLEX_SOURCE, [1, 1], 'Auto'],
])('light at %s is found though the link is busy for a moment', async (_, target, on, running) => {
  // The first read of the target fails and each later one succeeds, so the light is found only if
  // the source asks again.
  let refusals = 1
  central.respond(`read ${target}`, () => (refusals-- > 0 ? new Error('busy') : on))
  const source = await openSource()
  await wait(3200)
  expect(shown(source)).toEqual([running, running])
})

test('a stop that is refused leaves the light shown as on', async () => {
  const source = await openSource()
  await startSource(source)
  central.respond(`write ${SOURCE}`, new Error('busy'))
  // The read is refused too. Neither the stop nor the question after it gets an answer, so the
  // last known state has to stand.
  central.respond(`read ${SOURCE}`, new Error('busy'))
  source.press()
  await wait(100)
  expect(shown(source)).toEqual(['850', '850'])
})

test('another wavelength is sent at once, another mode after a question and a pause', async () => {
  const source = await openSource()
  await startSource(source)
  source.choose('1300')
  await wait(100)
  // From 850 to 1300 there is no stop in between: the second start simply names the other
  // wavelength.
  expect(sent()).toEqual([`${SOURCE} 0,1,50`, `${SOURCE} 1,1,50`])
  source.choose('Auto')
  await wait(100)
  // Until the question is accepted, the old light stays on and nothing is sent.
  expect([shown(source), sent().length]).toEqual([['1300', '1300'], 2])
  source.accept()
  await wait(250)
  // 250 ms after the acceptance only the stop has gone out; the start of the other mode follows
  // within the next 100 ms. Choice and running differ during this pause.
  expect([sent().slice(2), shown(source)]).toEqual([[`${SOURCE} 0,0`], ['Auto', null]])
  await wait(100)
  expect([sent().slice(3), shown(source)]).toEqual([[`${SIMPLEX_SOURCE} 1,1`], ['Auto', 'Auto']])
})

test('a screen that closes in the middle of a change starts nothing more', async () => {
  const source = await openSource()
  await startSource(source)
  source.choose('Auto')
  source.accept()
  // These 100 ms end inside the pause between stop and start. The stop is already out, and leaving
  // must cancel the start and also clear the starting flag.
  await wait(100)
  source.leave()
  await wait(1000)
  expect([sent().slice(1), shown(source)]).toEqual([[`${SOURCE} 0,0`], ['Auto', null]])
  expect(store.getState().lspmCommandSequenceInfo.isLSStarting).toBe(false)
})

// The power meter

function receive(adc_Count: number, [opam_Gain1, opam_Gain2] = [1, 1], bytes?: number): void {
  const reading = { powerMeter_Status: 1, opam_Gain1, opam_Gain2, adc_Count }
  const frame = powerMeterReadingFrame.encode(reading).slice(0, bytes)
  central.notify('6600', '6606', frame, CurrentDeviceInfo.MacAddress)
}

/** Answers with the bytes, for a tester that is asked. */
function receiveBoth(changes: Partial<SimplexReading> = {}): number[] {
  const reading = simplexReadingFrame.encode({
    simplex_Status: 1,
    short_Opam_Gain1: 1,
    short_Opam_Gain2: 1,
    short_ADC_Count: 8000,
    long_Opam_Gain1: 1,
    long_Opam_Gain2: 1,
    long_ADC_Count: 4000,
    temperature: 0,
    ...changes,
  })
  // The address is fixed, so this helper suits only tests whose tester is A.
  central.notify('6600', '6646', reading, 'A')
  return reading
}

/**
 * A meter that was found running is not pressed, since that would stop it. The close is registered
 * for the end of the test even if the test closes the meter itself, so it has to bear a second
 * call.
 */
async function startMeter(): Promise<{ meter: PowerMeter; close: () => void }> {
  const meter = new PowerMeter()
  const close = meter.open()
  onTestFinished(close)
  meter.instrument.enter()
  await wait(200)
  if (meter.instrument.state.read().running === null) meter.instrument.press()
  await wait(700)
  return { meter, close }
}

// The loss is the reference minus the level: -18.26 - (-24.39) = 6.13. The margin is the limit
// minus the loss: 3.5 - 6.13 = -2.63, and with a limit of 7.5 it is 1.37. Before a reference there
// is no loss at all, not a loss of 0.
test('a level, its loss against the reference, and the margin', async () => {
  const { meter } = await startMeter()
  receive(8000)
  expect(meter.figures.read()).toMatchObject({ count: 8000, power: -18.26, isOverRange: false })
  expect(meter.figures.read().loss).toBeUndefined()
  meter.takeReference()
  expect(meter.figures.read()).toMatchObject({ loss: 0, margin: 3.5 })
  receive(2000)
  expect(meter.figures.read()).toMatchObject({ power: -24.39, loss: 6.13 })
  expect(meter.figures.read().margin).toBeCloseTo(-2.63)
  meter.changeLimit('850', '7.5')
  expect(meter.figures.read().margin).toBeCloseTo(1.37)
  // An empty or half-typed limit is not taken as 0, which would show a false margin of -6.13.
  for (const limit of ['', '-']) {
    meter.changeLimit('850', limit)
    expect(meter.figures.read().margin).toBeUndefined()
  }
})

// Worked out by hand from the constants of `connect`.
test.each([
  ['850', -18.26, -31.31],
  ['1300', -19.05, -32.1],
  ['1310', -18.56, -31.61],
  ['1550', -20.23, -33.27],
])('at %s the tester measures with the constants of that wavelength', async (slot, one, two) => {
  const { meter } = await startMeter()
  meter.instrument.choose(slot)
  await wait(100)
  receive(8000)
  expect(meter.figures.read().power).toBe(one)
  // The same count through a gain of 10 × 2 = 20 means a twentieth of the light, so the level
  // falls by about 13 dB: from -18.26 to -31.31 at 850.
  receive(8000, [10, 2])
  expect(meter.figures.read().power).toBe(two)
})

test.each([
  ['a multimode tester', MM, -18.39, -31.82],
  ['an automotive tester', AT, -18.39, -31.82],
  ['a single-mode tester', SM, -18.16, -32.4],
])(
  'in the automatic mode %s corrects both levels for its 40 degrees',
  async (_, type, ...levels) => {
    await connect('A', type)
    central.respond(`read ${AUTO_METER}`, [1, 3])
    const { meter } = await startMeter()
    // The frame carries the temperature in quarter degrees, 160 for 40. The higher gain goes to
    // the long wavelength only, so swapped sides would show in the result.
    receiveBoth({ temperature: 160, long_Opam_Gain1: 10 })
    const { short, long } = meter.simplex.measured.read()!.levels.powers
    expect([short.corrected, long.corrected].map(roundHalfUp)).toEqual(levels)
  },
)

test('the last level stays after a stop, but nothing is taken as a reference then', async () => {
  const { meter } = await startMeter()
  receive(8000)
  meter.instrument.press()
  await wait(100)
  // This reading comes after the stop and must be ignored; taken in, it would change the level to
  // -24.39.
  receive(2000)
  meter.takeReference()
  expect(meter.figures.read()).toMatchObject({ power: -18.26, loss: undefined })
  meter.instrument.press()
  await wait(100)
  // A new start clears the old level, so it cannot pass for a fresh one.
  expect(meter.figures.read().power).toBeUndefined()
})

test('more light than the tester can count is no reference', async () => {
  const { meter } = await startMeter()
  // The two counts sit on either side of the limit: 16,259 is still measured, 16,260 is over
  // range.
  receive(16_259)
  expect(meter.figures.read().isOverRange).toBe(false)
  receive(16_260)
  expect(meter.figures.read().isOverRange).toBe(true)
  meter.takeReference()
  receive(8000)
  expect(meter.figures.read().loss).toBeUndefined()
})

test('a reading that was cut off changes nothing', async () => {
  const { meter } = await startMeter()
  receive(8000)
  // Had a cut frame been decoded, the level would have moved away from -18.26.
  for (const bytes of [0, 3, 4]) receive(2000, [1, 1], bytes)
  expect(meter.figures.read().power).toBe(-18.26)
})

test('a meter that falls silent shows no level, and the tester is asked whether it still runs', async () => {
  const { meter } = await startMeter()
  receive(8000)
  // The two waits enclose the limit of silence: at 4.9 seconds the level still stands, at 5.1 it
  // is gone. The tester's status then answers with zeros, so the meter counts as stopped.
  await wait(4900)
  expect(meter.figures.read().power).toBe(-18.26)
  await wait(200)
  expect([meter.figures.read().power, meter.instrument.state.read().running]).toEqual([
    undefined,
    null,
  ])
})

test.each([
  ['at one wavelength', [1, 1, 1, 0, 0], [0, 0], '850', METER],
  ['at both', [0, 0, 0, 0, 0], [1, 3], 'Auto', AUTO_METER],
])(
  'a meter that runs %s is shown as running while it refuses commands, and is told again',
  async (_, one, both, running, target) => {
    central.respond(`read ${READINGS}`, one)
    central.respond(`read ${AUTO_METER}`, both)
    central.respond(`write ${target}`, new Error('busy'))
    const { meter } = await startMeter()
    expect(shown(meter.instrument)).toEqual([running, running])
    central.respond(`write ${target}`, undefined)
    await wait(5000)
    // The refused command and its repetition make two. The meter shows as running all along,
    // because the tester's own status says so.
    expect(central.written(target)).toHaveLength(2)
    expect(shown(meter.instrument)).toEqual([running, running])
  },
)

test('in the automatic mode a tester may take ten seconds for a reading, but not for ever', async () => {
  central.respond(`read ${AUTO_METER}`, [1, 3])
  const { meter } = await startMeter()
  receiveBoth()
  // No reading follows the first. After 20 seconds of silence the figures still stand, after 31
  // they are gone, and the tester has been told a second time to measure.
  await wait(20_000)
  expect(meter.simplex.measured.read()).not.toBeNull()
  await wait(11_000)
  expect(meter.simplex.measured.read()).toBeNull()
  expect(central.written(AUTO_METER)).toHaveLength(2)
})

test('a stop is not overtaken by the wavelength that was chosen just before', async () => {
  const { meter } = await startMeter()
  const { instrument } = meter
  // The subscription is held open so that the first press falls in the middle of the change to
  // 1300. Both wavelengths send the same bytes, so the order of the writes is what counts: the
  // stop has to come last.
  let subscribed = () => {}
  vi.spyOn(central, 'startNotification').mockImplementationOnce(
    () => new Promise<void>(done => (subscribed = done)),
  )
  instrument.choose('1300')
  instrument.press()
  await wait(100)
  subscribed()
  await wait(100)
  instrument.press()
  await wait(100)
  expect(sent()).toEqual([`${METER} 1,1`, `${METER} 1,1`, `${METER} 0,0`])
})

// The meter takes over what it finds and sends the start again. In the automatic mode the status
// 2,3 counts as running just as 1,3 does elsewhere, and the command is 1,3 either way.
test.each([
  ['at one wavelength', [1, 1, 1, 0, 0], [0, 0], '850', [`${METER} 1,1`]],
  ['at both', [0, 0, 0, 0, 0], [2, 3], 'Auto', [`${AUTO_METER} 1,3`]],
])(
  'a meter that still runs %s goes on when its screen opens',
  async (_, one, both, running, writes) => {
    central.respond(`read ${READINGS}`, one)
    central.respond(`read ${AUTO_METER}`, both)
    const { meter } = await startMeter()
    expect(shown(meter.instrument)).toEqual([running, running])
    expect(sent()).toEqual(writes)
  },
)

test('the automatic mode takes the place of a wavelength, and its readings are both written down', async () => {
  setCurrentSettingsInfo({ demoMode: false, lspmDebug: true })
  const { meter } = await startMeter()
  const { instrument, simplex } = meter
  instrument.choose('Auto')
  instrument.accept()
  await wait(1000)
  expect(sent()).toEqual([`${METER} 1,1`, `${METER} 0,0`, `${AUTO_METER} 1,3`])
  expect(shown(instrument)).toEqual(['Auto', 'Auto'])
  const reading = receiveBoth()
  meter.takeReference()
  await wait(100)
  // No answer is set for reading 6600/6646 yet, so the reference fails and the meter reports
  // missing data. With the answer in place the next attempt succeeds, and the same reading then
  // has a loss of 0.
  expect(meter.isDataMissing.read()).toBe(true)
  central.respond('read 6600/6646', reading)
  meter.takeReference()
  await wait(100)
  central.notify('6600', '6646', reading, 'A')
  expect(simplex.measured.read()!.measurement.ActualLoss_LongWaveLength).toBe(0)

  await autoMeterCsv.flush()
  const [head = '', ...lines] = (await phone.files.readText(autoMeterCsv.name)).trim().split('\n')
  // Two lines for the two readings that were pushed; the one fetched for the reference adds none.
  expect([head.split(',').length, lines.length]).toEqual([15, 2])
  expect(lines[1]).toMatch(/,0,0$/)
})

test('each tester has references of its own, and one more takes none away', async () => {
  // Returns the loss from before the new reference, which shows whether the tester already had
  // one. The meter is closed before the next tester connects.
  const refer = async (id: string, count: number) => {
    await connect(id)
    const { meter, close } = await startMeter()
    receive(count)
    const before = meter.figures.read().loss
    meter.takeReference()
    close()
    return before
  }
  // A begins with a stored entry for another wavelength. It must still be there after a reference
  // at 850 has been added.
  setPowerMeterSetRefInfo({
    A: { MACId: 'A', PMSetRef: { LongWL_SM_BasePower: -3, LongWL_SM_SetRefDateTime: 'then' } },
  })
  await refer('A', 8000)
  expect(await refer('B', 2000)).toBeUndefined()
  await connect('A')
  const { meter } = await startMeter()
  receive(2000)
  // This is a new PowerMeter, yet the reference that the first one took for A still counts: -18.26
  // - (-24.39) = 6.13. B's own -24.39 would have given 0.
  expect(meter.figures.read().loss).toBe(6.13)
  const time = expect.any(String)
  const own = { ShortWL_MM_SetRefDateTime: time, Last_Selected_WL: '850' }
  expect(store.getState().autoConnectInfo.powerMeterSetRefInfo).toEqual({
    A: {
      MACId: 'A',
      PMSetRef: {
        LongWL_SM_BasePower: -3,
        LongWL_SM_SetRefDateTime: 'then',
        ShortWL_MM_BasePower: -18.26,
        ...own,
      },
    },
    B: { MACId: 'B', PMSetRef: { ShortWL_MM_BasePower: -24.39, ...own } },
  })
})

// No test takes a reference with Z, so it has only the stored one. If that counted, the loss would
// be -3 - (-18.26) = 15.26.
test('a reference from before the app was closed shows its time, but no loss counts from it', async () => {
  const PMSetRef = { ShortWL_MM_BasePower: -3, ShortWL_MM_SetRefDateTime: 'then' }
  setPowerMeterSetRefInfo({ Z: { MACId: 'Z', PMSetRef } })
  await connect('Z')
  const { meter } = await startMeter()
  receive(8000)
  expect(meter.figures.read()).toMatchObject({ referenceTime: 'then', loss: undefined })
})

test('readings are written down only while the setting is on, many at a time', async () => {
  // The spies count how often the files are touched, which shows that rows are gathered before
  // they are written.
  const write = vi.spyOn(phone.files, 'write')
  const append = vi.spyOn(phone.files, 'append')
  const { meter } = await startMeter()
  receive(8000)
  await wait(2000)
  expect(write).not.toHaveBeenCalled()
  setCurrentSettingsInfo({ demoMode: false, lspmDebug: true })
  for (let i = 0; i < 30; i++) {
    receive(8000)
    await wait(100)
  }
  meter.takeReference()
  receive(8000)
  const toast = vi.fn()
  ToastService.setToastRef(toast)
  await shareCsv(meterCsv)
  expect(write.mock.calls.length + append.mock.calls.length).toBeLessThanOrEqual(4)
  const lines = (await phone.files.readText(meterCsv.name)).split('\n')
  expect(lines[0]).toBe('Time,Wavelength,Power,Loss,Loss Limit(db),Margin,ADC count')
  // The file keeps the unrounded level, where the screen has -18.26. Before the reference, loss
  // and margin are dashes, but the limit is already there.
  expect(lines[1]).toMatch(/,850,-18\.264\d+,-,3\.5,-,8000$/)
  expect(lines.slice(-2)).toEqual([expect.stringMatching(/,850,-18\.264\d+,0,3\.5,3\.5,8000$/), ''])
  // One head, 30 readings before the reference, one after it, and the empty string behind the last
  // line break: 33.
  expect(lines).toHaveLength(33)
  await deleteCsvs()
  expect(await phone.files.exists(meterCsv.name)).toBe(false)
  // With the file deleted there is nothing to share, which gives the second message. The first
  // sharing gave none.
  await shareCsv(meterCsv)
  expect(toast.mock.calls.map(([text]) => text)).toEqual([
    'The CSV file has been successfully deleted.',
    'No data',
  ])
})
