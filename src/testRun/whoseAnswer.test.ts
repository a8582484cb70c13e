// Two testers of the same kind on one radio, from the connect to the verdict.

import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { fiberAnswers } from '../ble/scriptedFiberTester'
import {
  AutoSaveOptions,
  DeviceConfigurationType,
  JumperType,
  ProfileType,
} from '../core/constants'
import {
  AutoTestDetailInfo,
  CurrentDeviceInfo,
  setCurrentSettingsInfo,
  setSetRefDetailInfo,
} from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { SetRefrenceModel } from '../core/records'
import { store } from '../core/store'
import { getFiberSetReference } from '../measurement/setReference'
import { toCharacters } from '../packets/frame'
import {
  encodeDualEndedData,
  encodeLoopbackData,
  getLoopbackData,
  type LoopbackData,
} from '../packets/testData'
import type { ScriptedCentral } from '../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { connectTester } from '../tester/connectTester'
import { watchTester } from '../tester/testerContext'
import { LiveTest } from '../testing/liveTest/liveTest'
import { SetReferenceRun } from '../testing/setReference/setReferenceRun'

const { LL, DEUD, DEBD } = DeviceConfigurationType

let radio: ScriptedCentral
let live: LiveTest | undefined
let ends: (() => void)[]

const wait = (milliseconds = 100) => vi.advanceTimersByTimeAsync(milliseconds)
const commands = () => radio.written('6600/6601')

/** As a browser sees them: without a serial number, and under an address of this page. */
async function connect(name: string, address = name): Promise<void> {
  radio.respond('read 180A/7711', toCharacters(name))
  const advertising = {
    localName: name,
    serviceUUIDs: ['5500'],
    manufacturerData: { bytes: [255, 0, 0, 80] },
  }
  const connected = connectTester({ id: address, rssi: -50, advertising })
  await wait(10_000)
  await connected
}

const answerOf = (light: number, measuredAt = Date.now()): number[] => {
  const reading: LoopbackData = {
    delay: 100,
    adc_Count_LongWL: light,
    opampgain1_LongWL: 1,
    opampgain2_LongWL: 1,
    adc_Count_ShortWL: light,
    opampgain1_ShortWL: 1,
    opampgain2_ShortWL: 1,
    temperature_Near: 100,
    temperature_Far: '',
    timeStamp: measuredAt,
  }
  return encodeLoopbackData(reading)
}
async function answer(light: number, measuredAt?: number, from?: string): Promise<void> {
  const bytes = answerOf(light, measuredAt)
  radio.respond('read 6600/6613', bytes)
  radio.notify('6600', '6613', bytes, from)
  await wait()
}

/** The same light at both ends of a link. */
async function answerLink(
  light: number,
  farTester = 'NoXMM-2000002',
  measuredAt?: number,
): Promise<void> {
  const bytes = encodeDualEndedData({
    ...getLoopbackData(answerOf(light, measuredAt)),
    temperature_Far: 100,
    adc_CountF_LongWL: light,
    opampgain1F_LongWL: 1,
    opampgain2F_LongWL: 1,
    batteryStatus: 80,
    adc_CountF_ShortWL: light,
    opampgain1F_ShortWL: 1,
    opampgain2F_ShortWL: 1,
    TiaGain_Far: 40_200,
    Near_STM_Version: '4.1.46',
    Near_NRF_Version: '4.2.28',
    Far_STM_Version: '4.1.46',
    Far_NRF_Version: '4.2.28',
    Far_Serial_Number: farTester,
  })
  radio.respond('read 6600/6634', bytes)
  radio.notify('6600', '6634', bytes)
  await wait()
}

async function openReference(): Promise<SetReferenceRun> {
  const run = new SetReferenceRun()
  const [close, blur] = [run.open(), run.focus()]
  ends.push(close, blur)
  await wait()
  return run
}

async function takeReference(from?: string, lag = 0): Promise<void> {
  const run = await openReference()
  run.press()
  await wait(2000)
  await answer(12_000, Date.now() - lag, from)
  expect(run.state.read().run).toBe('done')
  for (const end of ends.splice(0)) end()
}

/** Answers with the state that the test is in at once. */
async function startTest(): Promise<string> {
  for (const end of ends.splice(0)) end()
  live = new LiveTest({ cableId: 'A-0001' }, () => {})
  ends.push(live.open(), live.focus())
  await wait()
  return live.state.read().run
}
const state = () => live?.state.read().run
const recorded = () => {
  const [record] = live?.outcome.state.read()?.records ?? []
  return record && 'ADC_Count_NearLong' in record ? record : undefined
}
/** What the tester counted in the test on show. */
const judged = () => recorded()?.ADC_Count_NearLong

const openJob = (
  Configuration: DeviceConfigurationType,
  JumperMethod: JumperType = JumperType.ONEJUMPER,
) => {
  const { MMF } = ProfileType
  setCurrentProfile({ ...CurrentProfile, ProfileType: MMF, Configuration, JumperMethod })
  radio.respond('read 8800/8822', Configuration === LL ? [3, 1, 1] : [3, 2, 1])
  radio.notify('8800', '8822', Configuration === LL ? [3, 1, 1] : [3, 2, 1])
}

let endWatch: () => void
beforeEach(async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  radio = useMemoryPlatform().ble
  for (const [target, bytes] of Object.entries(fiberAnswers)) radio.respond(`read ${target}`, bytes)
  radio.respond('read 180A/2A25', [])
  store.dispatch({ type: 'RESET_APP_STATE' })
  setCurrentSettingsInfo({ autoSave: AutoSaveOptions.NONE })
  setSetRefDetailInfo(new SetRefrenceModel())
  ends = []
  endWatch = watchTester()
  await connect('MM-A')
  openJob(LL)
})
afterEach(() => {
  for (const end of ends) end()
  endWatch()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

describe('a reference counts', () => {
  beforeEach(() => takeReference())

  test('for the tester that took it, also after a restart, and for no other', async () => {
    await connect('MM-B')
    expect([await startTest(), commands().length]).toEqual(['confirmingNoReference', 1])

    setSetRefDetailInfo(
      JSON.parse(JSON.stringify(store.getState().autoConnectInfo.setReferenceValue)),
    )
    await connect('MM-A', 'address of the next page')
    expect([await startTest(), commands().length]).toEqual(['measuring', 2])
  })

  test('for its set-up only', async () => {
    openJob(DEUD)
    expect(await startTest()).toBe('confirmingNoReference')
    openJob(LL, JumperType.TWOJUMPER)
    expect(await startTest()).toBe('confirmingNoReference')
    openJob(LL)
    expect(await startTest()).toBe('measuring')
  })
})

test('a reference of a link counts until another tester is at the far end', async () => {
  openJob(DEUD)
  const run = await openReference()
  run.press()
  await wait(2000)
  await answerLink(12_000, 'NoXMM-2000002')
  expect(run.state.read().run).toBe('done')
  for (const light of [11_000, 10_000]) {
    expect(await startTest()).toBe('measuring')
    await answerLink(light, 'NoXMM-2000002')
    expect([state(), judged()]).toEqual(['idle', light])
  }
  await startTest()
  await answerLink(9000, 'NoXMM-2000003')
  expect(state()).toBe('confirmingUnreferenced')
})

test('a late answer is not the second direction of a test that the far end has started', async () => {
  openJob(DEBD)
  const run = await openReference()
  run.press()
  await wait(2000)
  await answerLink(12_000)
  await startTest()
  const late = Date.now() + 2000
  await wait(16_000)
  live?.dismiss()
  radio.notify('6600', '6601', [2, 2])
  await wait()
  await answerLink(11_000)
  expect(state()).toBe('awaitingSwap')
  await answerLink(5000, undefined, late)
  expect(state()).toBe('awaitingSwap')
  await wait(5000)
  await answerLink(10_000)
  expect([state(), AutoTestDetailInfo.BiNearMeasurement?.ADC_Count_Long]).toEqual(['idle', 10_000])
})

describe('a late answer', () => {
  beforeEach(async () => {
    await takeReference()
    await startTest()
    await wait(16_000)
    expect(state()).toBe('timedOut')
  })

  test('becomes no reference while nothing is pressed', async () => {
    const before = getFiberSetReference()
    for (const end of ends.splice(0)) end()
    const run = await openReference()
    await answer(5000, Date.now() - 12_000)
    expect(run.state.read().run).toBe('idle')
    expect(getFiberSetReference()).toEqual(before)
  })

  test('is not the verdict of the next cable, whose own is heard', async () => {
    const late = Date.now() - 12_000
    await startTest()
    await answer(5000, late)
    expect(state()).toBe('measuring')
    await answer(11_000)
    expect([state(), judged()]).toEqual(['idle', 11_000])
  })

  test('of before the link was lost is not the verdict of the next cable', async () => {
    const late = Date.now() - 12_000
    radio.drop('MM-A')
    await connect('MM-A')
    await startTest()
    await answer(5000, late)
    expect(state()).toBe('measuring')
  })

  test('of a tester that the radio does not let go is not heard as the new one’s', async () => {
    radio.respond('disconnect', new Error('busy'))
    await connect('MM-B')
    await takeReference('MM-B')
    await startTest()
    await answer(5000, Date.now(), 'MM-A')
    expect(state()).toBe('measuring')
    await answer(11_000, Date.now(), 'MM-B')
    expect(judged()).toBe(11_000)
  })
})

describe('late answers that come again after two tests timed out', () => {
  const neverSet = 50 * 365 * 86_400_000
  const clocks = {
    'with their time': (light: number, at: number) => answerOf(light, at),
    'by a clock never set': (light: number, at: number) => answerOf(light, at - neverSet),
    'without a time': (light: number, at: number) => answerOf(light, at).slice(0, 14),
  }
  type Clock = keyof typeof clocks
  type Moment = 'during the second test' | 'during the message' | 'before the command' | 'after it'
  const orders: [Clock, Moment][] = [
    ['with their time', 'during the second test'],
    ['with their time', 'during the message'],
    ['with their time', 'before the command'],
    ['with their time', 'after it'],
    ['by a clock never set', 'during the second test'],
    ['by a clock never set', 'during the message'],
    ['by a clock never set', 'before the command'],
    ['by a clock never set', 'after it'],
    // Without a time only those can be told from a true one that were heard before the command.
    ['without a time', 'during the message'],
    ['without a time', 'before the command'],
  ]
  let late: number[][]

  const say = async (bytes: number[]) => {
    radio.respond('read 6600/6613', bytes)
    radio.notify('6600', '6613', bytes)
    await wait()
  }
  const repeatLate = async () => {
    for (const bytes of [...late, ...late]) await say(bytes)
  }
  const timeOutTwice = async (clock: Clock, moment: Moment) => {
    await takeReference(undefined, clock === 'by a clock never set' ? neverSet : 0)
    late = []
    for (const light of [5000, 6000]) {
      await startTest()
      if (moment === 'during the second test') await repeatLate()
      late.push(clocks[clock](light, Date.now() + 3000))
      await wait(16_000)
      expect(state()).toBe('timedOut')
    }
    if (moment === 'during the message') await repeatLate()
    await wait(2000)
    if (moment !== 'before the command') return
    // The tester speaks while the app is still asking it to.
    vi.spyOn(radio, 'startNotification').mockImplementationOnce(async () => {
      for (const bytes of late) radio.notify('6600', '6613', bytes)
    })
  }

  test.each(orders)('%s, first %s, are not the next cable’s', async (clock, moment) => {
    await timeOutTwice(clock, moment)
    await startTest()
    await repeatLate()
    await wait(2000)
    await repeatLate()
    expect(state()).toBe('measuring')
    await say(clocks[clock](11_000, Date.now()))
    expect([state(), judged()]).toEqual(['idle', 11_000])
  })

  test.each(orders)('%s, first %s, become no reference', async (clock, moment) => {
    await timeOutTwice(clock, moment)
    const before = getFiberSetReference()?.NearMeasurement
    for (const end of ends.splice(0)) end()
    const run = await openReference()
    run.press()
    await wait(2000)
    await repeatLate()
    expect(run.state.read().run).toBe('measuring')
    // Before the app has read the reference, the tester repeats itself once more.
    radio.notify('6600', '6613', clocks[clock](12_000, Date.now()))
    await repeatLate()
    expect(run.state.read().run).toBe('done')
    const after = getFiberSetReference()?.NearMeasurement
    expect(after?.DateTimeSetRef).not.toBe(before?.DateTimeSetRef)
    expect(after?.Loss_LongWaveLength).toBe(before?.Loss_LongWaveLength)
  })
})

describe('a true answer is heard', () => {
  test('although it is the same as that of the cable before, within one second', async () => {
    await takeReference()
    for (const label of ['A-0001', 'A-0002']) {
      await startTest()
      await answer(12_000)
      expect([label, state(), judged()]).toEqual([label, 'idle', 12_000])
    }
  })

  test('although the tester’s clock was set back since the last one', async () => {
    await takeReference()
    await wait(60_000)
    await startTest()
    await answer(11_000, Date.now() - 30_000)
    expect(judged()).toBe(11_000)
  })
})

test('a tester whose clock cannot be set is heard all the same', async () => {
  await takeReference()
  const lag = 50 * 365 * 86_400_000
  for (const light of [11_000, 10_000]) {
    await startTest()
    await wait(5000)
    await answer(light, Date.now() - lag)
    expect(judged()).toBe(light)
  }
})

test('a tester whose clock went back a little is misheard once at most', async () => {
  await takeReference()
  const answerLate = () => answer(11_000, Date.now() - 300_000)
  await startTest()
  await answerLate()
  expect(state()).toBe('measuring')
  await wait(15_000)
  await startTest()
  await answerLate()
  expect(judged()).toBe(11_000)
})

test('a tester that tells no time is heard after the phone’s clock was corrected', async () => {
  await takeReference()
  for (const light of [11_000, 10_000]) {
    await startTest()
    await wait(2000)
    radio.notify('6600', '6613', answerOf(light).slice(0, 14))
    await wait()
    expect(judged()).toBe(light)
    vi.setSystemTime(Date.now() - 60_000)
  }
})

test('a result keeps its reference when the tester goes right after its answer', async () => {
  await takeReference()
  await startTest()
  radio.notify('6600', '6613', answerOf(11_000))
  radio.drop('MM-A')
  await wait()
  expect(CurrentDeviceInfo.IsConnected).toBe(false)
  expect(recorded()).toMatchObject({
    SetRefDetail: { ReferenceSetup: 'Loopback' },
    F1MainRefPower: expect.stringMatching(/^-[1-9]/),
  })
})

test('a command that the tester refuses is told at once', async () => {
  await takeReference()
  radio.respond('write 6600/6601', new Error('refused'))
  expect(await startTest()).toBe('notStarted')
})

describe('a test at the tester’s own button', () => {
  beforeEach(async () => {
    await startTest()
    live?.dismiss()
    radio.notify('6600', '6601', [2, 1])
    await wait()
    await answer(11_000)
  })

  test('is asked about when there is no reference', async () => {
    expect([state(), judged()]).toEqual(['confirmingUnreferenced', undefined])
    live?.confirm()
    await wait()
    expect([state(), judged()]).toEqual(['idle', 11_000])
  })

  test('is not asked about any more once its tester has gone', async () => {
    radio.drop('MM-A')
    await wait()
    expect(state()).toBe('idle')
  })
})
