/*
 * Checks the wiremap model by its numbers and texts, without rendering anything. Most cases change
 * a few fields of one good cable, and the expected heights follow from rows that are 26 apart, the
 * first at 33. From that, a wire's two ends can be read as the rows it joins.
 */
import { describe, expect, test } from 'vitest'
import { UnitOptions } from '../core/constants'
import { computeWireMapModel, type WiremapInput } from './wiremapModel'

const straight = [0, 1, 2, 3, 4, 5, 6, 7]
/**
 * An 8 stands for a wire that is not shorted to anything.
 */
const noShorts = straight.map(() => 8)
const good: WiremapInput = {
  main: straight,
  remote: straight,
  short: noShorts,
  type: 'A',
  targetWidth: 400,
  isPatched: true,
  remoteId: 1,
  length: [83.2, 82.9, 83.4, 83],
  resistance: ['8.1', '8.1', '8.1', '8.1'],
}
const textsOf = (input: Partial<WiremapInput>) =>
  computeWireMapModel({ ...good, ...input }).texts.map(({ text }) => text)

test('a good cable: eight straight wires, named by pin, with the values of each pair', () => {
  const model = computeWireMapModel(good)
  // Eight rows of 26 and another 50, the same sum that CopperSummary starts from for its picture's
  // height.
  expect(model.height).toBe(258)
  expect(model.wires.map(({ y1, y2 }) => [y1, y2])).toEqual(
    [33, 59, 85, 111, 137, 163, 189, 215].map(y => [y, y]),
  )
  // The labels come in twos, one for each end of a row, and the shield's follow last. Pin 6 comes
  // after 3 because the rows are ordered by pair.
  expect(model.labels.map(({ text }) => text)).toEqual([
    ...['1', '1', '2', '2', '3', '3', '6', '6', '4', '4', '5', '5', '7', '7', '8', '8'],
    ...['S', 'S'],
  ])
  expect(model.texts.slice(0, 4)).toMatchObject([
    { text: 'PASS' },
    { text: 'Remote ID: 1' },
    { text: '83 m', x: 165, y: 46 },
    { text: '8.1 Ω', x: 235, y: 46 },
  ])
  expect(model.shieldLine).toBeUndefined()
  // The first length, 83.2 m, is 272.97 ft. Converting the rounded 83 would give 272, so this also
  // checks that rounding comes last.
  expect(textsOf({ lengthUnit: UnitOptions.FEET })).toContain('273 ft')
})

describe('a bad cable says why', () => {
  test.each<[string, Partial<WiremapInput>, string]>([
    ['nothing named', { isPatched: false }, 'FAIL: Wiremap Failure'],
    [
      'two faults in their fixed order',
      { isPatched: false, isCrossover: true, isMiswire: true },
      'FAIL: Miswire, Crossover',
    ],
    [
      'a short although every wire arrives',
      { isShort: true, short: [11, 11, 8, 8, 8, 8, 8, 8] },
      'FAIL: Short',
    ],
  ])('%s', (_, input, header) => {
    const texts = textsOf(input)
    // The header is the first text in the model, and its faults follow a fixed order, not that of
    // the input.
    expect(texts[0]).toBe(header)
    expect(texts).not.toContain('83 m')
  })
})

test('split, crossed and open wires run as they are', () => {
  // The two tens make the split pair, and the 8 is an open wire, so these three rows have no wire.
  // The sixth and eighth wires change places and run from 163 to 215 and back.
  const model = computeWireMapModel({ ...good, isPatched: false, main: [10, 10, 2, 8, 4, 7, 6, 5] })
  expect(model.texts.filter(({ lineConfig }) => lineConfig)).toHaveLength(2)
  expect(model.wires.map(({ y1, y2 }) => [y1, y2])).toEqual([
    [85, 85],
    [137, 137],
    [163, 215],
    [189, 189],
    [215, 163],
  ])
})

test('shorted wires are tied together, and to the shield', () => {
  // Wires with the same number belong together: the elevens tie rows 1 and 2, the twelves rows 4
  // to 6. A 9 ties a wire to the shield, whose row lies at 241. The groups stand 6 apart so that
  // their lines don't overlap.
  const { shorts } = computeWireMapModel({ ...good, short: [11, 11, 9, 12, 12, 12, 8, 9] })
  expect(shorts).toEqual([
    { x: 350, lineStartY: 33, lineEndY: 59, circleYs: [33, 59] },
    { x: 356, lineStartY: 111, lineEndY: 163, circleYs: [111, 137, 163] },
    { x: 362, lineStartY: 85, lineEndY: 241, circleYs: [85, 215, 241] },
  ])
})

test('a report shows the pairs of the job in their own colours', () => {
  // expectedMain counts pins from zero, so 3, 4, 6, 7 are named 4, 5, 7, 8, while main and remote
  // count places within that shorter list.
  const model = computeWireMapModel({
    ...good,
    main: [0, 1, 2, 3],
    remote: [0, 1, 2, 3],
    short: [8, 8, 8, 8],
    expectedMain: [3, 4, 6, 7],
    showConfiguredPairsOnly: true,
  })
  // Labels alternate between the two ends, so the even ones are those of one side.
  expect(model.labels.filter((_, index) => index % 2 === 0).map(({ text }) => text)).toEqual([
    '4',
    '5',
    '7',
    '8',
    'S',
  ])
  // A dash of 9999 with no gap is a solid line; 4,6 is a broken one.
  expect(model.wires.map(({ color, dash }) => [color, dash])).toEqual([
    ['#044BD9', '9999,0'],
    ['#044BD9', '4,6'],
    ['#A54200', '4,6'],
    ['#A54200', '9999,0'],
  ])
  expect(model.texts.map(({ text }) => text)).toEqual(
    expect.arrayContaining(['PASS', '83 m', '8.1 Ω']),
  )
})

test.each([
  ['the middle pairs', [2, 5, 3, 4], [0, 1, 2, 3], ['3', '6', '4', '5']],
  ['a pair with its wires swapped', [6, 7], [1, 0], ['7', '8']],
])('a cable of fewer pairs names its pins, on screen too: %s', (_, expectedMain, main, pins) => {
  const input = { ...good, main, remote: main, short: main.map(() => 8), expectedMain }
  for (const showConfiguredPairsOnly of [false, true]) {
    const { labels, wires } = computeWireMapModel({ ...input, showConfiguredPairsOnly })
    expect(labels.filter(({ anchor }) => anchor === 'end').map(({ text }) => text)).toEqual([
      ...pins,
      'S',
    ])
    // Turns a wire's end back into its row: 59 gives 1. The swapped pair must therefore end in
    // rows 1 and 0.
    expect(wires.map(({ y2 }) => (y2 - 33) / 26)).toEqual(main)
  }
})

test('a voltage on the cable hides all else', () => {
  // With high voltage the resistance list is read as volts. The fourth value is missing here and
  // shows as "0.0V", just like the measured zero.
  const model = computeWireMapModel({ ...good, isHighVoltage: true, resistance: [12.34, 0, '7.0'] })
  expect(model.renderMode).toBe('highVoltage')
  expect(model.texts.map(({ text }) => text)).toEqual([
    'Fail: High Voltage',
    ...['Pair 1:', '12.3V', 'Pair 2:', '0.0V', 'Pair 3:', '7.0V', 'Pair 4:', '0.0V'],
  ])
})
