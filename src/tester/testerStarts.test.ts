/*
 * Raises tester start reports against the in-memory platform and checks what the watching code
 * does with them. Each test starts with a reset store, a fresh watch and a fake clock; the reports
 * go in through the event bus, and the outcome is read from the recorded navigation, the store or
 * the tester context. The first group covers auto tests and set references, the second the overlay
 * of a reference-cord test and the ways in which it ends.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { store } from '../core/store'
import { raiseTesterEvent } from '../drivers/testerEvents'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { navigationRef } from '../ui/navigation'
import { getTesterContext, watchTester } from './testerContext'

const job = CurrentProfile
/**
 * The spy does nothing but record, so no navigator has to be mounted.
 */
const opened = vi.spyOn(navigationRef, 'navigate').mockImplementation(() => {})
let stopWatching: () => void

beforeEach(() => {
  // The fake clock must be in place before a report starts the 30 s limit, or that timer would run
  // in real time.
  vi.useFakeTimers()
  useMemoryPlatform()
  store.dispatch({ type: 'RESET_APP_STATE' })
  opened.mockClear()
  stopWatching = watchTester()
})
afterEach(() => {
  // Stopped while the clock is still fake, so that a pending limit is cleared on the clock that
  // set it.
  stopWatching()
  vi.useRealTimers()
})

/**
 * Even 0 ms lets pending promises run on; the followers are started without being awaited, so a
 * test has nothing else to wait for.
 */
const wait = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)
const starts = async (...report: number[]) => {
  raiseTesterEvent('SET_REFERENCE_OR_AUTO_TEST_START_STATUS', report)
  await wait()
}

describe('a test that the far end starts', () => {
  const suppressed = 'SET_SUPPRESS_CERTIFICATE_SET_REFERENCE_NAVIGATION'

  test('is followed once', async () => {
    setCurrentProfile({ ...job, LabelScheme: { ...job.LabelScheme, CurrentLabel: 'A-0007' } })
    await starts(2, 2)
    // The first report has set the remote trigger in the store, so this one ends before it
    // navigates.
    await starts(2, 2)
    expect(opened.mock.calls).toEqual([
      ['TestScreen', { cableId: 'A-0007', startedFromRemote: true, expectedConnectionType: 2 }],
    ])
  })

  test.each<[string, 'SET_IS_TEST_START_BY_THIS_APP' | typeof suppressed, number]>([
    ['an echo of the app’s own test', 'SET_IS_TEST_START_BY_THIS_APP', 2],
    ['a reference for a report', suppressed, 1],
  ])('is not %s', async (_, type, operation) => {
    store.dispatch({ type, payload: true })
    await starts(operation, 2)
    expect(opened).not.toHaveBeenCalled()
  })

  test('may be a set reference, which its open screen takes over', async () => {
    await starts(1, 2)
    expect(opened.mock.calls).toEqual([['SetReference', { isMainStartedSetRef: true }]])
    // Each answer holds for one call, enough for the second report to find SetReference open.
    vi.spyOn(navigationRef, 'isReady').mockReturnValueOnce(true)
    vi.spyOn(navigationRef, 'getCurrentRoute').mockReturnValueOnce({
      key: '',
      name: 'SetReference',
    })
    await starts(1, 2)
    expect(opened).toHaveBeenCalledTimes(1)
    expect(store.getState().fiberDeviceWireMap.remoteSetReferenceTestTrigger).toBe(true)
  })
})

describe('a reference-cord test of the far end keeps the app still', () => {
  const isStill = () => getTesterContext().isRemoteTrcShown
  // The follower counts these reports without reading them, so one field and a cast will do.
  const result = { adc_Count_LongWL: 1 } as Parameters<
    typeof raiseTesterEvent<'SET_REF_DATA_VALUE'>
  >[1]
  const report = async () => raiseTesterEvent('SET_REF_DATA_VALUE', result)

  // The overlay must be up before each step and gone after the last. In the last row the result at
  // 20 s starts the limit again, so it ends at 50 s and not at 30 s.
  test.each<[string, 'LL' | 'DEBD', (() => Promise<unknown>)[]]>([
    ['its result', 'LL', [report]],
    ['the second of two directions', 'DEBD', [report, report]],
    ['its final status', 'DEBD', [() => starts(9)]],
    ['30 s of silence', 'LL', [() => wait(29_999), () => wait(1)]],
    ['30 s after the first direction', 'DEBD', [() => wait(20_000), report, () => wait(30_000)]],
  ])('until %s', async (_, Configuration, steps) => {
    setCurrentProfile({ ...job, Configuration })
    await starts(3, 2)
    for (const step of steps) {
      expect(isStill()).toBe(true)
      await step()
    }
    expect(isStill()).toBe(false)
  })

  test('but not when this app runs it', async () => {
    getTesterContext().updateStartTRCTest()
    await starts(3, 2)
    expect(isStill()).toBe(false)
    // The running flag lives in the module, where resetting the store does not reach it.
    getTesterContext().stopTRCTest()
  })
})
