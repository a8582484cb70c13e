import { beforeEach, expect, test } from 'vitest'
import { ProfileLimit_Type, type Status } from '../core/constants'
import { setAppCertificationInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { deepCopy } from '../core/json'
import type { AutoTestMeasurement, ProjectProfileModel } from '../core/records'
import { AppCertificationNetWorkRepo } from '../repositories/applicationRepos'
import { takeTestedJob } from '../testRun/testedJob'
import {
  findPriorityStatus,
  getFinalStatus,
  getTestStatus,
  getTestStatus_APPCertification,
  getTestStatus_Certification,
  getTestStatus_LossBudget,
  gradeDirections,
  processMeasurement,
} from './grading'
import { MMTRCLimit, setDefaultTRCProfile } from './jobLimits'

const { Certification, LossBudget, AppCertification } = ProfileLimit_Type

const job = deepCopy(CurrentProfile)
const withLimit = (
  type: ProfileLimit_Type,
  limit: Partial<ProjectProfileModel['Limit']>,
): ProjectProfileModel => ({
  ...job,
  Limit: { ...job.Limit, ...limit },
  ProfileLimit: { ...job.ProfileLimit, Type: type },
})

beforeEach(async () => {
  setCurrentProfile(job)
  setAppCertificationInfo({})
  await AppCertificationNetWorkRepo.loadNetworkAppCer()
})

const measured = (short: number, long: number, length = 100): AutoTestMeasurement => ({
  ActualLoss_ShortWaveLength: short,
  ActualLoss_LongWaveLength: long,
  LengthMeasurement: length,
})

test.each([
  [0.1, 'Pass'],
  [0.0999, 'Pass*'],
  [0, 'Pass*'],
  [-0.0001, 'Fail*'],
  [-0.0999, 'Fail*'],
  [-0.1, 'Fail'],
  [-0.2, 'Fail'],
  // 1.2 - 1.1 is a hair below 0.1.
  [1.2 - 1.1, 'Pass*'],
])('a margin of %s dB is %s under every kind of limit', (margin, expected) => {
  const link = { margin, length: 100, delay: 500, maximumLength: 100 }
  for (const type of Object.values(ProfileLimit_Type)) {
    expect(getTestStatus(type, link)).toBe(expected)
  }
})

test.each([
  ['an open wavelength', Certification, { margin: '-', length: 1, delay: 1 }, 'Info', 'Info'],
  ['an open wavelength', AppCertification, { margin: '-', length: 1 }, 'Info', 'Info'],
  ['an open wavelength', LossBudget, { margin: '-' }, 'Info', 'Info'],
  ['no margin', Certification, { margin: null, length: 1, delay: 1 }, 'Info', '-'],
  ['no margin', LossBudget, { margin: null }, 'Fail', '-'],
  ['a negative delay', Certification, { margin: 1, length: 1, delay: -1 }, 'Fail', 'Fail'],
  ['no delay', Certification, { margin: 1, length: 1 }, 'Info', 'Pass'],
  [
    'too long a link',
    AppCertification,
    { margin: 2, length: 120, maximumLength: 100 },
    'Fail',
    'Fail',
  ],
  ['no known maximum', AppCertification, { margin: 2, length: 120 }, 'Fail', 'Pass'],
] as const)('%s under %s', (_, type, link, strict, tolerant) => {
  expect(getTestStatus(type, link)).toBe(strict)
  expect(getTestStatus(type, link, { noMargin: '-', isTolerant: true })).toBe(tolerant)
})

test('a certification limit follows the length, a shared loop halves the loss', () => {
  // 3.5 and 1.5 dB a kilometre, two connectors of 0.75 dB.
  expect(processMeasurement(measured(1.2, 1.65), 500, takeTestedJob())).toEqual({
    short: { LossData: 1.2, Limit: 1.85, Margin: expect.closeTo(0.65, 9), TestResult: 'Pass' },
    long: { LossData: 1.65, Limit: 1.65, Margin: 0, TestResult: 'Pass*' },
  })
  expect(processMeasurement(measured(1.2, 1.65, 50), 250, takeTestedJob(), true)).toMatchObject({
    short: { LossData: 0.6, Limit: 1.68 },
    long: { LossData: 0.825, Limit: 1.58 },
  })
})

test('a loss budget allows its dB whatever the length', () => {
  setCurrentProfile(withLimit(LossBudget, { ShortLoss: 2, LongLoss: 1.5 }))
  const graded = processMeasurement(measured(1.95, 1.55, 5000), 500, takeTestedJob())
  expect(graded?.short).toMatchObject({ Limit: 2, TestResult: 'Pass*' })
  expect(graded?.long).toMatchObject({ Limit: 1.5, TestResult: 'Fail*' })
})

test.each([LossBudget, Certification])(
  'a %s limit may leave a wavelength open, and the other one decides',
  type => {
    setCurrentProfile(withLimit(type, { ShortLoss: 2, LongLoss: '-' }))
    expect(processMeasurement(measured(1, 30), 500, takeTestedJob())?.long).toEqual({
      LossData: 30,
      Limit: '-',
      Margin: '-',
      TestResult: 'Info',
    })
    const verdict = (short: number, long: number) =>
      findPriorityStatus(gradeDirections({ F1: measured(short, long) }, 500, takeTestedJob()))
    expect([verdict(1, 30), verdict(2.5, 1)]).toEqual(['Pass', 'Fail'])
    // A fiber without light is broken, whatever is allowed.
    expect(verdict(1, Number.POSITIVE_INFINITY)).toBe('Fail')
  },
)

test('an application is graded by the length of its own limit, not of the one tapped last', async () => {
  const rows = await AppCertificationNetWorkRepo.loadNetworkAppCer()
  const row = rows.find(({ Length }) => Number(Length) > 0)!
  const other = rows.find(({ Length }) => Number(Length) > Number(row.Length))!
  setCurrentProfile(
    withLimit(AppCertification, {
      // The user has edited the losses, which marks the name.
      Name: `#${row.LimitName}#`,
      Standard: row.Standard,
      Type: row.FiberGrade,
      ShortLoss: 2.9,
      LongLoss: '-',
    }),
  )
  setAppCertificationInfo(other)
  const grade = (length: number) => processMeasurement(measured(1, 1, length), 500, takeTestedJob())
  expect(grade(Number(row.Length))?.short.TestResult).toBe('Pass')
  expect(grade(Number(row.Length) + 1)?.short.TestResult).toBe('Fail')
  expect(grade(Number(row.Length))?.long).toMatchObject({ Limit: '-', TestResult: 'Info' })
})

test('a reference cord has the limits that the user typed, and no marginal verdict', () => {
  setDefaultTRCProfile({ ...job, Limit: { ...MMTRCLimit, ShortLimit: 0.25, LongLimit: undefined } })
  setCurrentProfile({ ...job, ISTRCON: true })
  expect(processMeasurement(measured(0.2, 0.15), 10, takeTestedJob())).toMatchObject({
    short: { Limit: 0.25, TestResult: 'Pass' },
    long: { Limit: 0.1, TestResult: 'Fail' },
  })
  // A job may be for cords only.
  setCurrentProfile({ ...job, Limit: MMTRCLimit })
  expect(processMeasurement(measured(0.05, 0.15), 10, takeTestedJob())).toMatchObject({
    short: { Limit: 0.1, TestResult: 'Pass' },
    long: { Limit: 0.1, TestResult: 'Fail' },
  })
})

test('a link through which no light came never passes', () => {
  // An infinite loss is null once the record has been copied.
  const dark = deepCopy(measured(0.5, Number.POSITIVE_INFINITY))
  const graded = processMeasurement(dark, 500, takeTestedJob())
  expect(graded?.long).toMatchObject({ LossData: '-', Margin: '-', TestResult: 'Fail' })
  expect(graded?.short.TestResult).toBe('Pass')
})

test('each direction fills its own details, and the worst of them is the verdict', () => {
  const details = gradeDirections(
    { F1: measured(0.5, 0.5), F22: measured(1.9, 0.5), F2: undefined },
    500,
    takeTestedJob(),
  )
  expect(Object.keys(details).sort()).toEqual([
    'F1Long_MR_TestDetail',
    'F1Short_MR_TestDetail',
    'F22Long_RM_TestDetail',
    'F22Short_RM_TestDetail',
  ])
  expect(details.F22Short_RM_TestDetail?.TestResult).toBe('Fail*')
  expect(findPriorityStatus(details)).toBe('Fail*')
  expect(findPriorityStatus({ f1: {}, f2: details })).toBe('Fail*')
  expect(findPriorityStatus({})).toBe('Info')
})

test('states have one order', () => {
  const worstFirst: Status[] = ['Fail', 'Fail*', 'Pass*', 'Pass', 'Info']
  for (const [i, worst] of worstFirst.entries()) {
    expect(getFinalStatus(worstFirst.slice(i).reverse())).toBe(worst)
  }
})

test.each([
  ['a wavelength without a limit', '-', 100, 500, 300, ['Info', 'Info', 'Info']],
  ['no reading', undefined, 100, 500, 300, ['Fail', 'Fail', 'Fail']],
  ['no length', 1, undefined, 500, 300, ['Fail', 'Pass', 'Fail']],
  ['no delay', 1, 100, undefined, 300, ['Fail', 'Pass', 'Pass']],
  ['no maximum length', 1, 100, 500, undefined, ['Pass', 'Pass', 'Fail']],
  ['a link as long as it may be', 0.05, 300, 0, 300, ['Pass*', 'Pass*', 'Pass*']],
  ['too long a link', 1, 301, 500, 300, ['Pass', 'Pass', 'Fail']],
])('%s by the rule of each kind of limit', (_, margin, length, delay, maximum, expected) => {
  expect([
    getTestStatus_Certification(margin, length, delay),
    getTestStatus_LossBudget(margin),
    getTestStatus_APPCertification(margin, length, maximum),
  ]).toEqual(expected)
})
