/*
 * Plays a tester that stops answering on a scripted radio in fake time, and checks when its link
 * is given up and when it is kept. The scripted reads look at the shared variable `silence` at the
 * moment they are asked, so a test can mute the tester or bring it back while a run is under way.
 * The first group measures during the silence and expects both results and link to survive. The
 * second stays at the test hub, where about 30 seconds without a sign of life end the link. What a
 * test opens goes into `ends`, which is called after it.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { fiberAnswers } from '../ble/scriptedFiberTester'
import {
  AutoSaveOptions,
  ConnectionType,
  DeviceConfigurationType,
  FiberDeviceType,
  ProfileType,
  TestTypeSetup,
} from '../core/constants'
import {
  CurrentDeviceInfo,
  setAutomatedAutoTestInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setSetRefDetailInfo,
} from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { SetRefrenceModel } from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { setMpoCalculation } from '../drivers/mpoWiremap'
import { raiseTesterEvent } from '../drivers/testerEvents'
import { hasMPOFiberMismatch, performCalculations } from '../measurement/mpoFibers'
import { readTrunkFiber } from '../measurement/mpoFixture'
import { loopReading } from '../measurement/multimodeFixture'
import { getFiberSetReference } from '../measurement/setReference'
import { encodeLoopbackData } from '../packets/testData'
import type { ScriptedAnswer, ScriptedCentral } from '../platform/standIns/bleScripted'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { TestHub } from '../testing/hub/testHub'
import { LiveTest } from '../testing/liveTest/liveTest'
import { connectCalibrated } from '../testing/setReference/setReferenceFixture'
import { SetReferenceRun } from '../testing/setReference/setReferenceRun'
import { takeTestedJob } from '../testRun/testedJob'
import { forgetAnswers } from '../testRun/whoseAnswer'
import { watchRememberedLink } from './linkCheck'
import { rememberedLink } from './rememberedLink'
import { watchTester } from './testerContext'

const id = 'AA:10'
/**
 * Taken when the module loads, before a test puts another profile in place. Each profile below is
 * spread from this one, so the 32 fibers of the trunk test do not reach the next test.
 */
const job = CurrentProfile
let radio: ScriptedCentral
/** In place of its answers. */
let silence: ScriptedAnswer
let ends: (() => void)[]

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)
/**
 * Asks the radio and not the app's state, so a link that the app has merely forgotten still counts
 * as held.
 */
const isLinked = async () => (await radio.connectedPeripherals()).length > 0
const isLossTold = () => store.getState().bleConnectInfo.isDeviceDisconnect

/**
 * The order matters: rememberedLink() reads the store, so the link must be dispatched before the
 * watch is given it, or the assertion with `!` would hand over undefined.
 */
async function connect(type: FiberDeviceType): Promise<void> {
  connectCalibrated(type)
  await DeviceManagerProxy().deviceConnect(id)
  store.dispatch({ type: 'SET_BLECONNECT', payload: { id, advertising: { serviceUUIDs: [] } } })
  forgetAnswers()
  ends.push(
    watchTester(),
    watchRememberedLink(rememberedLink()!, () => false),
  )
}

/** From now on the tester takes commands, but answers no question; the app asks one. */
function fallSilent(): void {
  // Set before the question goes out, so that this very question stays open. Its later rejection
  // is swallowed, as an unhandled one would fail the run.
  silence = 'silence'
  DeviceManagerProxy()
    .getBatteryChargingState()
    .catch(() => {})
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'warn').mockReturnValue()
  radio = useMemoryPlatform().ble
  silence = undefined
  const answers = {
    ...fiberAnswers,
    '180F/9905': [0, 0],
    '6600/6605': [0, 0],
    '6600/6644': [0, 0],
    '6600/6645': [0, 0],
  }
  for (const [target, bytes] of Object.entries(answers)) {
    // A function rather than fixed bytes: with `silence` undefined the listed bytes are the
    // answer, otherwise its current value takes their place.
    radio.respond(`read ${target}`, () => silence ?? bytes)
  }
  store.dispatch({ type: 'RESET_APP_STATE' })
  setCurrentSettingsInfo({ demoMode: false, autoSave: AutoSaveOptions.NONE })
  setCurrentProfile({ ...job, Configuration: DeviceConfigurationType.LL })
  setSetRefDetailInfo(new SetRefrenceModel())
  ends = []
})
afterEach(async () => {
  // Last opened, first ended: a screen closes while the watchers of its tester still run. An end
  // may already have been called by the test itself, as `leave` is in one case, so it must bear a
  // second call.
  for (const end of ends.reverse()) end()
  // The next test would wait for what has not been answered in this one.
  await wait(60)
  // This record lives outside the tests. Left true, it would count the next tester as being at
  // work, and that one would not be doubted.
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: false })
  vi.restoreAllMocks()
  vi.useRealTimers()
})

describe('a tester that answers nothing while it works stays connected', () => {
  const tellLoop = (count: number, delay: number) => {
    const counts = { adc_Count_LongWL: count, adc_Count_ShortWL: count }
    const data = encodeLoopbackData({ ...loopReading, ...counts, delay, timeStamp: Date.now() })
    // These bytes are registered without a look at `silence`, so the result can be read while
    // other questions stay open. The live test below relies on it, as its silence is not lifted
    // before the result comes.
    radio.respond('read 6600/6613', data)
    radio.notify('6600', '6613', data)
  }

  test('for 14 s each, and its reference and its result count', async () => {
    await connect(FiberDeviceType.MM)
    const payload = {
      wiremapStatus: 3,
      connectionType: ConnectionType.LOCAL_LOOP_CONNECTED,
      deviceRole: 1 as const,
    }
    store.dispatch({ type: 'UPDATE_DEVICE_WIREMAP_NOTIFICATION_DATA', payload })
    const reference = new SetReferenceRun()
    ends.push(reference.open(), reference.focus())
    await wait(1)
    reference.press()
    await wait(1)
    fallSilent()
    // With the second before the silence, the result comes 14 seconds after the press.
    await wait(13)
    tellLoop(12_000, 50)
    silence = undefined
    await wait(1)
    expect(reference.state.read().run).toBe('done')
    expect(getFiberSetReference().Delay).toBeCloseTo(50)

    const live = new LiveTest({ cableId: 'A-0001' }, vi.fn())
    ends.push(live.open(), live.focus())
    await wait(0.5)
    fallSilent()
    await wait(14)
    tellLoop(11_000, 600)
    await wait(1)
    expect(live.outcome.state.read()?.records).toMatchObject([{ Id: 'A-0001', TestStatus: 'Pass' }])
    expect(await isLinked()).toBe(true)
  })

  test('for a minute, in which it reads a trunk of 32 fibers again and again', async () => {
    setMpoCalculation({
      // The job is fetched anew for each reading, so a reading is calculated with the job under
      // test at that time.
      performCalculations: reading => performCalculations(reading, takeTestedJob()),
      hasMPOFiberMismatch,
    })
    const fibers = 32
    setCurrentProfile({
      ...job,
      ProfileType: ProfileType.MPOF,
      adapterType: fibers,
      fiberCount: fibers,
    })
    await connect(FiberDeviceType.MPO)
    const read = async () => {
      for (let fiber = 1; fiber <= fibers; fiber++) {
        radio.notify('8800', '8823', readTrunkFiber(fiber, { fibers, delay: 600 }))
        // One round takes 32 × 0.315 = 10.08 seconds, so the six rounds below last 60.48 seconds.
        // Throughout them the notifications are the sole sign of life.
        await wait(0.315)
      }
    }
    const live = new LiveTest({ cableId: 'A-0001', isReferenceWaived: true }, vi.fn())
    ends.push(live.open(), live.focus())
    await wait(0.5)
    fallSilent()
    for (let round = 0; round < 6; round++) await read()
    expect(live.outcome.state.read()?.records).toMatchObject([{ Id: 'A-0001' }])
    expect(await isLinked()).toBe(true)
  })
})

describe('at the test hub a tester', () => {
  let leave: () => void

  beforeEach(async () => {
    // Connected while the scripted answers still hold; the failures begin just before the hub is
    // entered. Here a read fails at once instead of staying open, so isHeard asks again every 500
    // ms until its time for an answer is over.
    await connect(FiberDeviceType.MM)
    setCurrentDeviceInfo({ ...CurrentDeviceInfo, LightSource_PowerMeter: true, VFL: true })
    // Phones say so at once while an earlier question has no answer.
    silence = new Error('Reading characteristic failed.')
    leave = new TestHub(vi.fn()).enter()
    ends.push(leave)
  })

  test('that gives no sign of life for half a minute is let go, and its user is told', async () => {
    await wait(30)
    expect([await isLinked(), isLossTold()]).toEqual([true, false])
    // The silence is judged between two rounds of questions, and takes at least three rounds
    // besides the 30 seconds. The link therefore ends at the first round that begins after both,
    // not on the exact second, which the five seconds allow for.
    await wait(5)
    expect([await isLinked(), isLossTold()]).toEqual([false, true])
    expect(CurrentDeviceInfo.IsConnected).toBe(false)
  })

  test('that the phone has lost is let go at once', async () => {
    // The phone's own word is enough: doubtTester disconnects in its first round, without the
    // three questions or the 30 seconds. isLinked() would ask this same replaced method and prove
    // nothing, so the report of the loss is checked instead.
    vi.spyOn(radio, 'connectedPeripherals').mockResolvedValue([])
    await wait(1)
    expect(isLossTold()).toBe(true)
  })

  // Each case lasts well beyond the 30 seconds of silence, and has its own reason why the doubt
  // must end without a disconnect.
  test.each<[string, () => Promise<unknown>]>([
    [
      'answers late',
      async () => {
        // One answer at 25 seconds ends the doubt. The further minute shows that no earlier count
        // runs on.
        await wait(25)
        silence = undefined
        await wait(60)
      },
    ],
    [
      'only reports how it is cabled',
      async () => {
        // Twelve reports, five seconds apart, fill a minute. The reads go on failing, but isHeard
        // takes a changed report count for a sign of life.
        for (let report = 0; report < 12; report++) {
          radio.notify('8800', '8822', [3, 1, 1])
          await wait(5)
        }
      },
    ],
    [
      'tests a cord for the far end',
      async () => {
        // The far end's start comes 5 seconds before the limit, and the check follows at 25 + 29 =
        // 54 seconds.
        await wait(25)
        raiseTesterEvent('SET_REFERENCE_OR_AUTO_TEST_START_STATUS', [TestTypeSetup.TRCTEST, 2])
        await wait(29)
      },
    ],
    [
      'belongs to a series',
      async () => {
        setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: true })
        await wait(60)
      },
    ],
    [
      'is in use on another screen by then',
      async () => {
        await wait(25)
        // Leaving ends the rest that the doubt belongs to, so its loop stops at the next look,
        // although the tester is as silent as before.
        leave()
        await wait(60)
      },
    ],
  ])('that %s stays connected', async (_, live) => {
    await live()
    expect([await isLinked(), isLossTold()]).toEqual([true, false])
  })
})
