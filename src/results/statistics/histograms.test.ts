import { afterEach, expect, test } from 'vitest'
import { UnitOptions } from '../../core/constants'
import { CurrentSettingsInfo, setCurrentSettingsInfo } from '../../core/current'
import type { MPOFiberResult } from '../../core/records'
import type { MeasuredResult } from './figures'
import {
  buildBarDataFromLengths,
  buildBarDataFromValues,
  buildRoundBarData,
  type ChartData,
  getMarginWLLabelsValues,
  getMPOMarginWLLabelsValues,
  getResistanceLabelsValues,
  roundToMeaningfulValue,
} from './histograms'

const settings = { ...CurrentSettingsInfo }
afterEach(() => setCurrentSettingsInfo(settings))

const write = ({ labels, datasets }: ChartData): string =>
  labels.map((label, bar) => `${label}:${datasets[0].data[bar]}`).join(' ')

test.each([
  ['three margins', [0.5, 1.2, 3.4], '0-1:1 1-2:1 2-3:0 3-4:1 4-5:0'],
  ['a negative one', [-1.5, 4.7], '-2-0:1 0-2:0 2-4:0 4-6:1 6-8:0'],
  ['a single one', [2.3], '2-3:1 3-4:0 4-5:0 5-6:0 6-7:0'],
  ['a little below 0', [-0.4], '-1-0:1 0-1:0 1-2:0 2-3:0 3-4:0'],
  ['the top value, which the last bar takes', [0, 10], '0-2:1 2-4:0 4-6:0 6-8:0 8-10:1'],
  ['a top value beyond all bars', [5, 55], '0-10:1 10-20:0 20-30:0 30-40:0 40-55:1'],
  [
    'what is no number, which is left out',
    ['7', Number.NaN, undefined, 2.3, '-'],
    '2-3:1 3-4:0 4-5:0 5-6:0 6-7:0',
  ],
  ['nothing, which has no bars', ['-'], ''],
])('whole bars for %s', (_, values, bars) => {
  expect(write(buildBarDataFromValues(values))).toBe(bars)
})

test.each([
  ['margins', [0.5, 3.4], '0-10:2 10-20:0 20-30:0 30-40:0 40-50:0'],
  ['a margin below 0', [-0.4], '-10-0:1 0-10:0 10-20:0 20-30:0 30-40:0'],
  ['lengths', [12, 60, 180], '0-50:1 50-100:1 100-150:0 150-200:1 200-250:0'],
  ['a top value beyond all bars', [9, 58.3], '0-10:1 10-20:0 20-30:0 30-40:0 40-59:1'],
  ['nothing', [], '0-10:0 10-20:0 20-30:0 30-40:0 40-50:0'],
])('round bars for %s', (_, values, bars) => {
  expect(write(buildRoundBarData(values))).toBe(bars)
})

test.each([
  [0, 10],
  [10, 10],
  [10.5, 20],
  [5000, 5000],
  [6000, 6000],
])('a width of %d becomes %d', (width, round) => {
  expect(roundToMeaningfulValue(width)).toBe(round)
})

test('lengths count in the unit that the user has chosen', () => {
  setCurrentSettingsInfo({ ...settings, unitValue: UnitOptions.FEET })
  expect(buildBarDataFromLengths([100, '-', undefined]).labels[0]).toBe('328-329')
})

type Margin = string | number | undefined
const fiber = (f1?: Margin, f2?: Margin, f11?: Margin, f22?: Margin): MeasuredResult => ({
  Length: '12.5 m',
  ...(f1 !== undefined && { F1Long_MR_TestDetail: { Margin: f1 } }),
  ...(f2 !== undefined && { F2Long_RM_TestDetail: { Margin: f2 } }),
  ...(f11 !== undefined && { F11Long_MR_TestDetail: { Margin: f11 } }),
  ...(f22 !== undefined && { F22Long_RM_TestDetail: { Margin: f22 } }),
})

test.each([
  ['only the way back', [fiber(undefined, 0.5), fiber(undefined, '1.5'), fiber()], [1, 1, 0, 0, 0]],
  ['only the way out', [fiber('0.5'), fiber('-'), fiber(3.2)], [1, 0, 0, 1, 0]],
  [
    'both ways, where one lacks a number',
    [fiber(0.5, 4.5), fiber(0.5, '-'), fiber(4.5, 4.2)],
    [1, 0, 0, 0, 1],
  ],
  [
    'in pairs whose fibers have a result each',
    [fiber(0.5), fiber(undefined, 2.5), fiber('-'), fiber(undefined, 4.5)],
    [1, 0, 1, 0, 1],
  ],
  [
    'fibers swapped too',
    [fiber(3, 4, 0.5, 5), fiber(4.5, '-'), fiber('-', '-', '-', '-')],
    [1, 0, 0, 0, 1],
  ],
  ['no limit at all', [fiber('-', '-')], []],
])('margins of results that were measured %s', (_, results, counts) => {
  const histograms = getMarginWLLabelsValues(results)
  expect(histograms.valuesLongWL).toEqual(counts)
  expect(histograms.labelsShortWL).toEqual([])
  expect(histograms.valuesLength[0]).toBe(results.length)
})

const mpoFiber = (main: Margin, remote: Margin, length?: number) =>
  ({
    lossLimitMarginData: {
      main: { shortData: { Margin: main }, longData: { Margin: '-' } },
      remote: { shortData: { Margin: remote }, longData: {} },
    },
    mainMeasurement: length === undefined ? undefined : { LengthMeasurement: length },
    remoteMeasurement: { LengthMeasurement: 7 },
  }) as unknown as MPOFiberResult

test('an MPO result counts by its worst margin and its longest fiber', () => {
  const fiberResults = [mpoFiber('3.5', 1.2, 20), mpoFiber('-', 2, 21), mpoFiber(4, 4)]
  const histograms = getMPOMarginWLLabelsValues([{ fiberResults }, {}])
  expect(histograms).toEqual({
    labelsShortWL: ['1-2', '2-3', '3-4', '4-5', '5-6'],
    valuesShortWL: [1, 0, 0, 0, 0],
    labelsLongWL: [],
    valuesLongWL: [],
    labelsLength: ['21-22', '22-23', '23-24', '24-25', '25-26'],
    valuesLength: [1, 0, 0, 0, 0],
  })
})

test('damaged results count as far as they go', () => {
  const results = [
    { Resistance: '7', fiberResults: [null, {}], F1Short_MR_TestDetail: null },
    { Resistance: [null, 3.5] },
  ] as unknown as MeasuredResult[]
  expect(getResistanceLabelsValues(results).valuesResistance).toEqual([1, 0, 0, 0, 0])
  expect(getMarginWLLabelsValues(results).valuesShortWL).toEqual([])
  expect(getMPOMarginWLLabelsValues(results).valuesShortWL).toEqual([])
})

test('a copper result counts by its lowest resistance and its first length', () => {
  const results = [
    { Resistance: ['8.5', '-', 2.1], Length: [30, 31] },
    { Resistance: ['-'], Length: ['-', 31] },
    { Length: [34.5] },
  ]
  expect(getResistanceLabelsValues(results).valuesResistance).toEqual([1, 0, 0, 0, 0])
  expect(getMarginWLLabelsValues(results).valuesLength).toEqual([1, 0, 0, 0, 1])
})
