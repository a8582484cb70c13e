/*
 * Checks when `armContinuousTest` marks a series as running in `AutomatedAutoTestInfo`, and which
 * obstacle it answers otherwise. `beforeEach` builds a state in which nothing stands in the way;
 * the rows of the table then change parts of it through `prepare` or the interval. The last two
 * tests cover what may change while the tester is being asked.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import {
  type ConnectionType,
  DeviceConfigurationType,
  FiberDeviceType,
  LabelSchemeType,
  ProfileType,
} from '../../core/constants'
import {
  AutomatedAutoTestInfo,
  setAutomatedAutoTestInfo,
  setCurrentSettingsInfo,
  setSetRefDetailInfo,
} from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { type ProjectProfileModel, SetRefrenceModel } from '../../core/records'
import { createDemoTesters } from '../../demo/createDemoTesters'
import { setSimulatedTesters } from '../../drivers/deviceManager'
import { setOwnReference } from '../../measurement/setReference'
import { forgetTester } from '../../tester/forgetTester'
import { connectCalibrated } from '../../testing/setReference/setReferenceFixture'
import { armContinuousTest } from './continuousTest'

const job = CurrentProfile
/**
 * `fiber` is kept apart because `plugIn` spies on it; the same object is handed to
 * `setSimulatedTesters`, so the spy is what answers.
 */
const { fiber, ...others } = createDemoTesters()
const { LL, DEBD } = DeviceConfigurationType

/**
 * With the defaults the connection fits an LL job and the wiremap counts as whole. A connection
 * type of 2 leads to 'mismatch', a wiremap status of 1 to 'cableBroken'.
 */
function plugIn(wiremapStatus = 3, connectionType: ConnectionType = 1): void {
  vi.spyOn(fiber, 'getWireMapStatus').mockResolvedValue({
    wiremapStatus,
    connectionType,
    deviceRole: 1,
  })
}
/**
 * Starts from the profile taken when the module was loaded, so changes of one row do not pile up
 * in the next.
 */
const openJob = (changes: Partial<ProjectProfileModel>) =>
  setCurrentProfile({ ...job, Configuration: LL, ...changes })
/**
 * The short wavelength stays at -20, so a `level` of NaN leaves one finite value, and a reference
 * needs both.
 */
const takeReference = (level: number) =>
  setOwnReference({
    ...new SetRefrenceModel(),
    ReferenceSetup: 'Loopback',
    JumperMethod: job.JumperMethod,
    NearMeasurement: { Loss_LongWaveLength: level, Loss_ShortWaveLength: -20 },
  })

// The tests write to shared records, so these are set anew. `plugIn` also replaces a rejection
// that a row left on the spy.
beforeEach(() => {
  setCurrentSettingsInfo({ demoMode: true })
  setSimulatedTesters({ fiber, ...others })
  setAutomatedAutoTestInfo({ AutomatedAutoTestIsInProgress: false })
  connectCalibrated(FiberDeviceType.MM)
  openJob({})
  plugIn()
  takeReference(-21)
})

const adHoc = {
  LabelScheme: { ...job.LabelScheme!, LabelSchmeType: LabelSchemeType.ADHOCLABEL },
}
/**
 * DEBD stops a fiber job with 'setupUnsupported'; that a copper job starts with it shows that the
 * check is for fiber alone.
 */
const copper = { ProfileType: ProfileType.LPCU, Configuration: DEBD }

test.each<[string, string | undefined, () => void, string?]>([
  ['a job, a reference and a cable that fit', undefined, () => {}],
  ['the shortest interval', undefined, () => {}, '20'],
  ['a shorter interval', 'intervalWrong', () => {}, '19.9'],
  ['no interval', 'intervalWrong', () => {}, ''],
  ['letters for an interval', 'intervalWrong', () => {}, 'x'],
  ['a job whose cables are swapped', 'setupUnsupported', () => openJob({ Configuration: DEBD })],
  ['labels that are typed for each test', 'labelsAdHoc', () => openJob(adHoc)],
  ['no reference', 'referenceMissing', () => setSetRefDetailInfo({})],
  ['a reference without a level', 'referenceMissing', () => takeReference(Number.NaN)],
  [
    "another tester's reference",
    'referenceMissing',
    () => {
      // The reference was taken with the MM tester connected and must not count for this one.
      connectCalibrated(FiberDeviceType.SM)
    },
  ],
  ['a far end that the job does without', 'mismatch', () => plugIn(3, 2)],
  ['a job for other fibers', 'mismatch', () => openJob({ ProfileType: ProfileType.SMF })],
  ['a broken fiber', 'cableBroken', () => plugIn(1)],
  [
    'a tester that does not answer',
    'cableBroken',
    () => vi.spyOn(fiber, 'getWireMapStatus').mockRejectedValue(new Error('busy')),
  ],
  ['a copper job', undefined, () => openJob(copper)],
  [
    'a copper job with labels that are typed',
    'labelsAdHoc',
    () => openJob({ ...copper, ...adHoc }),
  ],
])('with %s a series starts or not: %s', async (_, obstacle, prepare, interval = '25.5') => {
  prepare()
  expect(await armContinuousTest(interval, () => true)).toBe(obstacle)
  // The interval is stored as the text that was typed, and a refusal must leave the record as it
  // was.
  expect(AutomatedAutoTestInfo).toEqual(
    obstacle
      ? { AutomatedAutoTestIsInProgress: false }
      : { AutomatedAutoTestIsInProgress: true, TestInterval: interval },
  )
})

test('a tester that goes meanwhile starts nothing', async () => {
  // The call runs up to its first wait, past the checks of job and reference, before the tester is
  // forgotten. Which later check notices the loss is left open.
  const armed = armContinuousTest('60', () => true)
  forgetTester()
  expect(await armed).toBeDefined()
  expect(AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress).toBe(false)
})

test('a user who has left meanwhile finds no series in the test hub', async () => {
  // `undefined` is also the answer when a series starts, so the flag has to tell the two apart.
  expect(await armContinuousTest('60', () => false)).toBeUndefined()
  expect(AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress).toBe(false)
})
