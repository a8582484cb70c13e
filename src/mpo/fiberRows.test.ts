/*
 * Covers what happens to fiber rows between the tester's report and the screen: sorting, the
 * options for it, the summary, and the step from one report to the next. Sorting and summary work
 * on handmade rows with display texts, because the functions read their numbers back out of such
 * texts. The last test converts real entries and passes each result on as the previous one.
 */
import { beforeEach, expect, test } from 'vitest'
import { UnitOptions } from '../core/constants'
import { setCurrentSettingsInfo } from '../core/current'
import type { MPOFiberEntry, MPOWiremap } from '../core/records'
import { initialWiremapDisplaySettings } from '../core/state/mpoWiremapDisplay'
import {
  getNumber,
  nextFiberRows,
  noFibers,
  type SortKey,
  sortFibers,
  sortOptions,
  summarizeFibers,
} from './fiberRows'
import type { MPOWireRow, WavelengthLoss } from './mpoRows'

/**
 * The first value is that of W1, a second one that of W2.
 */
const losses = (...values: string[]): WavelengthLoss[] =>
  values.map((value, index) => ({ wavelength: index === 0 ? 'W1' : 'W2', value }))

/**
 * Fiber 1 counts with 0.50, the largest loss of both its ends. Fiber 2 is dark, and fiber 3 lacks
 * a delay and writes its loss with a comma.
 */
const rows: MPOWireRow[] = [
  {
    main_fiber: 1,
    remote_fiber: 12,
    mainLoss: losses('0.50', '0.20'),
    remoteLoss: losses('0.30'),
    length: '32.81 (ft)',
    delay: '50.00ns',
  },
  { main_fiber: 2, remote_fiber: 0 },
  { main_fiber: 3, remote_fiber: 5, mainLoss: losses('0,90'), length: '9.84 (ft)' },
]

// Remote fibers compare as numbers, so 5 comes before 12. A dark fiber counts as 0 for loss,
// length and delay, whereas an arrived one without the value counts as infinite: ascending by
// delay gives 2, 1, 3.
test.each<[SortKey, boolean, number[]]>([
  ['fiber_main', false, [3, 2, 1]],
  ['fiber_remote', true, [2, 3, 1]],
  // A dark fiber comes first, a comma is a point.
  ['loss', true, [2, 1, 3]],
  ['length', true, [2, 3, 1]],
  // Fiber 3 has no delay.
  ['delay', true, [2, 1, 3]],
  ['delay', false, [3, 1, 2]],
])('sorted by %s, ascending: %s', (key, isAscending, fibers) => {
  expect(sortFibers(rows, key, isAscending).map(row => row.main_fiber)).toEqual(fibers)
})

test('a list can be sorted only by what it shows', () => {
  const settings = { ...initialWiremapDisplaySettings, showLoss: false }
  const keys = sortOptions(settings).map(({ value }) => value)
  expect(keys).toEqual(['fiber_main', 'fiber_remote', 'length', 'delay'])
})

// Fiber 4 copies the 0.90 of fiber 3. The sort is stable, so the earlier row wins the tie.
test('the summary names the longest length and the first fiber with the worst loss', () => {
  expect(summarizeFibers([...rows, { ...rows[2]!, main_fiber: 4 }])).toEqual({
    length: '32.81',
    worstLoss: '0.90',
    worstFiber: { main_fiber: 3, remote_fiber: 5 },
  })
  // A dark row alone has neither length nor loss: the length falls to zero and no worst fiber is
  // named.
  expect(summarizeFibers([rows[1]!])).toEqual({ length: '0.00', worstLoss: '-' })
  expect(getNumber('-')).toBeUndefined()
})

const entry = (main: number, remote: number): MPOFiberEntry => ({
  rawData: { main: { fiber_count: main }, remote: { fiber_count: remote } },
  NearMeasurement: { Loss_LongWaveLength: 0.4, LengthMeasurement: 10 },
  FarMeasurement: {},
  Delay: 50,
})
/**
 * The flag sits on the array itself. Only false makes a wiremap invalid, so one without a flag is
 * valid.
 */
const wiremap = (fibers: MPOFiberEntry[], flag?: boolean): MPOWiremap =>
  Object.assign(fibers, flag === undefined ? {} : { flag })

beforeEach(() => setCurrentSettingsInfo({ unitValue: UnitOptions.FEET }))

test('an invalid wiremap shows dark fibers, the same until a valid one comes', () => {
  // The remotes 7 and 8 are dropped, as an invalid wiremap tells only which fibers exist. The
  // zeros are no finding, so nothing is coloured.
  const invalid = nextFiberRows(noFibers, wiremap([entry(1, 7), entry(2, 8)], false))
  expect(invalid.rows).toEqual([
    { main_fiber: 1, remote_fiber: 0 },
    { main_fiber: 2, remote_fiber: 0 },
  ])
  expect(invalid.colors).toEqual({})
  // The very same object must come back, not an equal one, so that React sees no change of state
  // and the fibers stay put, here even though the new report has one fiber less.
  expect(nextFiberRows(invalid, wiremap([entry(1, 7)], false))).toBe(invalid)
  expect(nextFiberRows(invalid, wiremap([]))).toBe(invalid)

  const valid = nextFiberRows(invalid, wiremap([entry(1, 7), entry(2, 0)]))
  expect(valid.colors).toEqual({ 2: '#f83838' })
  // In the user's unit, once.
  expect(summarizeFibers(valid.rows).length).toBe('32.81')
})
