/*
 * Exercises the cord set-up from typed text to the limits by which a cord is judged, on a platform
 * held in memory. The current profile, the device info and TRCInfo are shared by the whole module,
 * so the profile is put back before each test, while a connected tester stays until another one is
 * set. Filling in comes before the changes under test, as it would overwrite typed limits.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  ActionFileType,
  FiberDeviceType,
  ProfileType,
  TestOptionDetails,
  TestOptionType,
} from '../../../core/constants'
import { setCurrentDeviceInfo, TRCInfo } from '../../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../../core/currentProfile'
import { DeviceInfoModel } from '../../../core/records'
import { getCordLimits } from '../../../measurement/jobLimits'
import { type MemoryPlatform, useMemoryPlatform } from '../../../platform/standIns/memory'
import { pathOfJob } from '../../../repositories/jobFiles'
import { generateFileName } from '../../../repositories/resultNames'
import { TRCRepo } from '../../../repositories/trcRepo'
import { filePlaces } from '../../../storage/filePlaces'
import { takeTestedJob } from '../../../testRun/testedJob'
import { CordSetUp } from './cordSetUp'

const { APPEND_A_B } = TestOptionDetails
/**
 * Taken once at load, as the profile that each test starts from or varies.
 */
const job = CurrentProfile
let phone: MemoryPlatform

// The platform has to be replaced first, so that the reference limits are loaded with the new one
// in place.
beforeEach(async () => {
  phone = useMemoryPlatform()
  setCurrentProfile(job)
  await TRCRepo.loadTRC()
})

const connect = (type?: FiberDeviceType) =>
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { FiberDeviceType: type }))

test.each([
  ['multimode', FiberDeviceType.MM, ProfileType.MMF, 0.1],
  ['automotive', FiberDeviceType.AT, ProfileType.ATF, 0.1],
  ['single-mode', FiberDeviceType.SM, ProfileType.SMF, 0.2],
])('a %s cord is judged by the limit that is shown', async (_, tester, type, limit) => {
  connect(tester)
  setCurrentProfile({ ...job, ProfileType: type })
  const setUp = new CordSetUp()
  await setUp.fillIn()
  expect(setUp.draft.state.read().values).toMatchObject({ short: `${limit}`, long: `${limit}` })
  // Goes the way of the screen: saving stores the limits, begin marks the profile as a cord's, and
  // only then is the tested job taken.
  const judged = async () => {
    expect(await setUp.draft.save()).toBe(true)
    setUp.begin()
    return getCordLimits(takeTestedJob())
  }
  expect(await judged()).toEqual({ short: limit, long: limit })
  // Only one limit changes, which shows that the two are kept apart: 0.35 for short, the shipped
  // value still for long.
  setUp.draft.change({ short: '0.35' })
  expect(await judged()).toEqual({ short: 0.35, long: limit })
  expect(TRCInfo).toMatchObject({ Limit: 'TRC', ShortWL: 0.35, LongWL: limit })
})

test.each([
  ['its own', {}, 'Cord 1', true],
  [
    'that of its pair',
    { TestOption: TestOptionType.DUPLEXFIBER_SEPARATEID, TestOptionDetails: APPEND_A_B },
    'Cord 1-A',
    true,
  ],
  ['another', {}, 'Cord 12', false],
])('a label is in use when a result has %s', async (_, options, stored, isUsed) => {
  setCurrentProfile({ ...job, ...options })
  const TestResultName = generateFileName({ label: stored, status: 'Pass', isCord: true })
  const place = filePlaces[ActionFileType.TESTRESULT]!
  // The content is empty because the name of the file alone has to give the label away.
  await phone.files.write(`Marvex/${place({ ...pathOfJob(job), TestResultName })}`, '')
  const setUp = new CordSetUp()
  await setUp.fillIn()
  // The limits are typed here because this test connects no tester of its own, and a draft without
  // them would be refused. "Cord 12" begins with "Cord 1" and still must not count as the same
  // label.
  setUp.draft.change({ short: '0.1', long: '0.1', label: 'Cord 1' })
  await setUp.draft.save()
  expect(setUp.isLabelUsed).toBe(isUsed)
})

test('a limit is a number without a sign, and what is none is not taken', () => {
  const { draft } = new CordSetUp()
  // The same draft serves all entries in turn, so a refused one shows the text before it: "-0.1",
  // "1e2" and "0.1.2" all leave "0.3".
  const type = (short: string) => {
    draft.change({ short })
    return draft.state.read().values.short
  }
  expect(['0.3', '-0.1', '1e2', '0.1.2', '.5', ''].map(type)).toEqual([
    '0.3',
    '0.3',
    '0.3',
    '0.3',
    '.5',
    '',
  ])
})

test.each([
  ['a missing limit before all else', { short: '', label: '' }, 'Please add missing limit'],
  ['a lone point, which is no limit', { long: '.' }, 'Please add missing limit'],
  ['a blank label', { label: '  ' }, 'Please add valid label name'],
  ['a label that would break the name of its result', { label: 'A$&B' }, 'is not supported'],
])('no test starts with %s', async (_, changes, text) => {
  // With a tester connected the limits are filled in validly, so the changes of each case are the
  // only cause of a refusal. A lone point may be typed, but it does not read as a number.
  connect(FiberDeviceType.MM)
  const setUp = new CordSetUp()
  const { draft } = setUp
  await setUp.fillIn()
  draft.change(changes)
  expect(await draft.save()).toBe(false)
  expect(draft.state.read()).toMatchObject({ news: 'refused' })
  expect(draft.state.read().faults[0]?.text).toContain(text)
})
