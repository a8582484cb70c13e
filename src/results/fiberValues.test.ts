/*
 * Tests what is read from a fiber result: its rows, the cells with their failure marks, the worst
 * margin, the wavelengths, and the length against its limit and in the unit of the user. Most
 * tests build their record with resultOf, which lays a partial job and partial fields over
 * defaults. Connected tester, settings and application limits are shared module state, so the
 * tests that depend on them set them first.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  DeviceConfigurationType,
  FiberDeviceType,
  ProfileLimit_Type,
  ProfileType,
  Status,
  TestOptionType,
  UnitOptions,
} from '../core/constants'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import {
  DeviceInfoModel,
  type ProjectProfileModel,
  type TestDataInfoModel,
  TestResultModel,
} from '../core/records'
import { lengthOf } from '../i18n/measuredValues'
import { setApplicationLimits } from '../measurement/jobLimits'
import { useMemoryPlatform } from '../platform/standIns/memory'
import {
  buildFiberLossRows,
  createLossCell,
  linkLength,
  smallestMargin,
  wavelengthsOf,
} from './fiberValues'

const { LL, DEUD, DEBD, SIMPLEX } = DeviceConfigurationType
const { SINGLEFIBER, DUPLEXFIBER_SAMEID, DUPLEXFIBER_SEPARATEID } = TestOptionType

beforeEach(() => useMemoryPlatform())

const detail = (Margin: TestDataInfoModel['Margin'], TestResult: Status = Status.PASS) => ({
  TestResult,
  LossData: 1,
  Limit: 2,
  Margin,
})

/**
 * The last spread lets a test replace any prepared slot. One margin is text, since records hold
 * both numbers and strings, and an empty object stands for a direction that was not measured.
 */
const resultOf = (job: Partial<ProjectProfileModel>, rest: Partial<TestResultModel> = {}) =>
  Object.assign(new TestResultModel(), {
    ProjectProfileDetail: { ...CurrentProfile, ...job },
    F1Short_MR_TestDetail: detail(0.3),
    F1Long_MR_TestDetail: detail('0.50'),
    F2Short_RM_TestDetail: {},
    F22Short_RM_TestDetail: detail(-0.1, Status.FAIL),
    ...rest,
  })

/**
 * Only the name of the limit matters to the rows. "Simplex" makes a job count as a loop, whatever
 * its configuration, and so yields F1 alone; "TRC" changes nothing, so DEUD keeps both rows even
 * with a single fiber.
 */
const simplex = { ...CurrentProfile.Limit, Name: 'Simplex' }
const cord = { ...CurrentProfile.Limit, Name: 'TRC' }

test.each<[string, Partial<ProjectProfileModel>, string[]]>([
  ['a loop', { Configuration: LL, TestOption: SINGLEFIBER }, ['F1']],
  ['a pair', { Configuration: LL, TestOption: DUPLEXFIBER_SEPARATEID }, ['F1', 'F2']],
  ['both ends', { Configuration: DEUD, TestOption: DUPLEXFIBER_SAMEID }, ['F1', 'F2']],
  [
    'both directions',
    { Configuration: DEBD, TestOption: SINGLEFIBER },
    ['F1*', 'F2*', 'F1**', 'F2**'],
  ],
  ['one fiber', { Configuration: SIMPLEX, TestOption: SINGLEFIBER, Limit: simplex }, ['F1']],
  ['a reference cord', { Configuration: DEUD, TestOption: SINGLEFIBER, Limit: cord }, ['F1', 'F2']],
  ['nothing that is known', { Configuration: SIMPLEX, TestOption: SINGLEFIBER }, []],
])('a job that tests %s', (_, job, labels) => {
  expect(buildFiberLossRows(resultOf(job)).map(({ label }) => label)).toEqual(labels)
})

// Each case gives the stored detail, the texts of loss, limit and margin, and whether loss and
// margin are marked. The mark follows the unrounded margin: -0.004 reads "0.00" and is marked all
// the same. A margin that can't be read is marked only when the verdict is FAIL.
test.each<[string, TestDataInfoModel | null, string[], boolean]>([
  ['a good one', { ...detail('0.456'), LossData: 0 }, ['0.00', '2.00', '0.46'], false],
  ['one beyond its limit', detail(-0.004, Status.FAIL_BORDER), ['1.00', '2.00', '0.00'], true],
  ['one of a comma country', detail('-0,05', Status.FAIL_BORDER), ['1.00', '2.00', '-0.05'], true],
  [
    'one without light',
    { TestResult: Status.FAIL, LossData: '-', Limit: 2, Margin: '-' },
    ['-', '2.00', '-'],
    true,
  ],
  // The verdict of a link that is too long does not come from its loss.
  ['one that fails for its length', detail(0.5, Status.FAIL), ['1.00', '2.00', '0.50'], false],
  [
    'an open wavelength',
    { TestResult: Status.INFO, LossData: 1, Limit: '-', Margin: '-' },
    ['1.00', '-', '-'],
    false,
  ],
  ['one that was not measured', {}, ['-', '-', '-'], false],
  ['no record', null, ['-', '-', '-'], false],
])('the loss of %s', (_, stored, texts, isFail) => {
  const { loss, limit, margin } = createLossCell(stored)
  expect([loss, limit, margin].map(({ text }) => text)).toEqual(texts)
  // Loss and margin carry the same mark. The limit is left out because it never gets one.
  expect([loss.status, margin.status]).toEqual(Array(2).fill(isFail ? Status.FAIL : undefined))
})

test('the worst margin of a wavelength stands for the link', () => {
  const job = { Configuration: DEBD }
  const dark = { F11Short_MR_TestDetail: detail('-', Status.FAIL) }
  const worst = (result: TestResultModel) => {
    const { text, status } = smallestMargin(result, 'short')
    return [text, status]
  }
  // With F22 emptied, F1 is the only measured short margin left, and 0.3 is not negative, so
  // nothing is marked.
  expect(worst(resultOf(job, { F22Short_RM_TestDetail: {} }))).toEqual(['0.30', undefined])
  expect(worst(resultOf(job))).toEqual(['-0.10', Status.FAIL])
  // A margin of "-" ranks as negative infinity and so comes before -0.10.
  expect(worst(resultOf(job, dark))).toEqual(['-', Status.FAIL])
  const open = { F1Short_MR_TestDetail: detail('-', Status.INFO) }
  // Two margins of "-" tie, as the difference of two infinities is NaN and therefore falsy. The
  // tie goes to the marked one, so F11, which failed, wins over F1, which is merely open, although
  // F1 comes first in the record.
  expect(worst(resultOf(job, { ...open, ...dark }))).toEqual(['-', Status.FAIL])
  // The value stays the stored text "0.50"; it is parsed only for comparing.
  expect(smallestMargin(resultOf(job), 'long')).toMatchObject({ value: '0.50', unit: 'dB' })
  // Slots without a value are filtered out, so nothing is left and the unmarked "-" is the
  // fallback.
  const unmeasured = { F1Short_MR_TestDetail: {}, F22Short_RM_TestDetail: {} }
  expect(worst(resultOf(job, unmeasured))).toEqual(['-', undefined])
})

test.each<[string, ProfileType, FiberDeviceType | undefined, [number, number]]>([
  ['multimode', ProfileType.MMF, FiberDeviceType.MM, [850, 1300]],
  ['automotive', ProfileType.ATF, FiberDeviceType.AT, [980, 850]],
  ['multimode, with an automotive tester', ProfileType.MMF, FiberDeviceType.AT, [980, 850]],
  ['automotive, by an unknown tester', ProfileType.ATF, undefined, [980, 850]],
  ['single-mode', ProfileType.SMF, FiberDeviceType.SM, [1310, 1550]],
  ['MPO', ProfileType.MPOF, FiberDeviceType.MPO, [1310, 1550]],
])('the wavelengths of a result are those of its own tester: %s', (_, type, tester, expected) => {
  // The tester is undefined in one case, and there the profile type of the job has to decide.
  const DeviceInfoDetail = Object.assign(new DeviceInfoModel(), { FiberDeviceType: tester })
  const result = resultOf({ ProfileType: type }, { DeviceInfoDetail })
  // Every kind of tester is made the connected one in turn, and the answer must not change,
  // because it depends on the record alone.
  for (const connected of Object.values(FiberDeviceType)) {
    setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), { FiberDeviceType: connected }))
    const { short, long } = wavelengthsOf(result)
    expect([short, long]).toEqual(expected)
  }
})

test('a link that is too long for its application is marked', () => {
  const limit = { Name: '10GBASE-SR', Standard: 'IEEE', Type: 'OM3' }
  setApplicationLimits([
    { LimitName: limit.Name, Standard: 'IEEE', FiberGrade: 'OM3', Length: 300 },
  ])
  // Only the type of the profile limit and the length vary. A length equal to the 300 of the limit
  // still passes, 301 fails, and a job of the loss budget type is not judged by length at all.
  const statusOf = (Length: number, Type: ProfileLimit_Type) => {
    const ProfileLimit = { ...CurrentProfile.ProfileLimit, Type }
    return linkLength(resultOf({ Limit: limit, ProfileLimit }, { Length })).status
  }
  expect(statusOf(301, ProfileLimit_Type.AppCertification)).toBe(Status.FAIL)
  expect(statusOf(300, ProfileLimit_Type.AppCertification)).toBeUndefined()
  expect(statusOf(301, ProfileLimit_Type.LossBudget)).toBeUndefined()
})

test('a length follows the unit of the user, for the eye and for a file', () => {
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  // 10 m times 3.28084 gives 32.8084. The value keeps that precision while the text is rounded to
  // two digits.
  expect(lengthOf(10)).toEqual({ value: 32.8084, text: '32.81', unit: 'ft' })
  // The second argument sets the digits: 87.4 m is about 286.75 ft, which reads "287".
  expect(lengthOf('87.4', 0)).toMatchObject({ text: '287' })
  expect(['-', 'open', null].map(length => lengthOf(length).text)).toEqual(['-', '-', '-'])
  setCurrentSettingsInfo({ unitValue: UnitOptions.METER })
  // In metres nothing is converted, so the value remains the stored string and only the text is
  // formatted.
  expect(lengthOf('10')).toEqual({ value: '10', text: '10.00', unit: 'm' })
  expect(lengthOf(undefined)).toEqual({ text: '-', unit: 'm' })
})
