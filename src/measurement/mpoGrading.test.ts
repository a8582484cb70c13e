import { expect, test } from 'vitest'
import type { MPOFiberResult } from '../core/records'
import { takeTestedJob } from '../testRun/testedJob'
import {
  calculateMPODelaySkew,
  getFiniteMPONumber,
  getMinimumMPOMargin,
  getMPOLimitStatus,
  getMPOMarginStatus,
  getWiremapPassFailResult,
  gradeMpoFiber,
  isConfiguredMPOLimit,
  isValidEnabledMPOLimit,
} from './mpoGrading'

test.each([
  [0, 0],
  ['-0,2', -0.2],
  [' 3.5 ', 3.5],
  ['1,234', 1.234],
  ['', undefined],
  ['  ', undefined],
  ['12 m', undefined],
  ['1.2.3', undefined],
  [Number.POSITIVE_INFINITY, undefined],
  [null, undefined],
  [true, undefined],
])('%j reads %s', (value, number) => expect(getFiniteMPONumber(value)).toBe(number))

const margins = (main: unknown, remote?: unknown) => ({
  lossLimitMarginData: {
    main: { shortData: { Margin: main }, longData: { Margin: -9 } },
    remote: { shortData: { Margin: remote } },
  },
})
const fibers = (...list: unknown[]) => list as MPOFiberResult[]

test('the worst margin is the smallest of all fibers and directions at its wavelength', () => {
  expect(getMinimumMPOMargin(fibers(margins('0,4'), margins(1.2, -0.2)), 'shortData')).toBe(-0.2)
  expect(getMinimumMPOMargin(fibers(margins('-'), {}, null), 'shortData')).toBeUndefined()
  const open = { ...margins(-71.9), remoteMeasurement: { fiberCount: 0 } }
  expect(getMinimumMPOMargin(fibers(margins(1.2), open), 'shortData')).toBe(1.2)
  expect(getMinimumMPOMargin('none' as unknown as [], 'longData')).toBeUndefined()
})

const skew = (delaySkew: unknown, fiberCount?: number) => ({
  delaySkew,
  remoteMeasurement: { fiberCount },
})

test.each([
  ['two connected fibers', [skew(0, 1), skew(1.25, 2)], 1.25],
  ['a dark one beside them', [skew(0, 1), skew('1,25', 2), skew(4, 0)], 1.25],
  ['one connected fiber', [skew(1, 1), skew(0, 0)], undefined],
  ['one without a value', [skew(1, 1), skew('', 2)], undefined],
  ['an unknown remote end', [skew(0), { delaySkew: 2 }], 2],
])('the delay skew of %s', (_, list, worst) => {
  expect(calculateMPODelaySkew(fibers(...list))).toBe(worst)
})

test('a margin of 0 passes', () => {
  expect([0, -0.01, '', undefined].map(getMPOMarginStatus)).toEqual(['Pass', 'Fail', '', ''])
})

test.each([
  [50, true, '50', 'Pass'],
  [50.01, true, '50', 'Fail'],
  [50.01, false, '50', ''],
  [50.01, undefined, '50', ''],
  [undefined, true, '50', ''],
  [50, true, '', ''],
])('%s with a limit (on: %s) of "%s" is "%s"', (value, isEnabled, limit, verdict) => {
  expect(getMPOLimitStatus(value, isEnabled, limit)).toBe(verdict)
})

test.each([
  [false, '', true, false],
  [false, '10', true, false],
  [true, '10', true, true],
  [true, '0,5', true, true],
  [true, '0', false, false],
  [true, -1, false, false],
  [true, '', false, false],
])(
  'an optional limit (on: %s) of "%s" may be saved: %s, and judges: %s',
  (isEnabled, limit, isValid, isConfigured) => {
    expect(isValidEnabledMPOLimit(isEnabled, limit)).toBe(isValid)
    expect(isConfiguredMPOLimit(isEnabled, limit)).toBe(isConfigured)
  },
)

const arriving = (main: number, remote: number) =>
  ({
    mainMeasurement: { fiberCount: main },
    remoteMeasurement: { fiberCount: remote },
  }) as MPOFiberResult

test.each([
  ['as expected', [arriving(1, 1), arriving(2, 3)], 'Pass'],
  ['elsewhere', [arriving(1, 1), arriving(2, 2)], 'Fail'],
  ['not at all', [arriving(1, 1)], 'Fail'],
])('fibers that arrive %s', (_, fibers, expected) => {
  const pairs = [{ main: 1, remote: 1 }, { main: 2, remote: 3 }, { main: 3 }]
  expect(getWiremapPassFailResult(fibers, pairs)).toBe(expected)
})

test('an open MPO position has no verdict of its own', () => {
  const end = (fiberCount: number) => ({
    ActualLoss_ShortWaveLength: Number.POSITIVE_INFINITY,
    ActualLoss_LongWaveLength: Number.POSITIVE_INFINITY,
    LengthMeasurement: 0,
    fiberCount,
  })
  const open = gradeMpoFiber(
    { NearMeasurement: end(4), FarMeasurement: end(0), Delay: 0 },
    takeTestedJob(),
  )
  expect(open.main.shortData.TestResult).toBe('Info')
  const lost = gradeMpoFiber(
    { NearMeasurement: end(4), FarMeasurement: end(4), Delay: 0 },
    takeTestedJob(),
  )
  expect(lost.remote.longData.TestResult).toBe('Fail')
})
