import { beforeEach, expect, test } from 'vitest'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { isShielded, isSplitDetected } from '../packets/wiremap'
import {
  calculateCapacitancePerMeter,
  calculateLengthFromCapacitance,
  calculateLengthsFromCapacitance,
  compactWiremapByPairCombinations,
  getValidPairIndexes,
  LearnLengthConstantInfo,
  preparePairCombinations,
  setLearnLengthConstantInfo,
} from './copperPairs'

const straight = [0, 1, 2, 3, 4, 5, 6, 7]

test.each([
  ['12  36  45  78', [0, 1, 2, 5, 3, 4, 6, 7], [0, 1, 2, 3]],
  ['12 36', [0, 1, 2, 5], [0, 1]],
  ['3', [2], [1]],
  ['1x9 0', [0, 8], [0]],
  ['', [], []],
])('the pairs "%s" name the wires %j', (text, wires, pairs) => {
  expect(preparePairCombinations(text)).toEqual(wires)
  expect(getValidPairIndexes(text)).toEqual(pairs)
})

test.each([
  ['the first two pairs', straight, '12 36', 2, [0, 1, 2, 3]],
  ['the last two pairs, counted anew', straight, '45 78', 2, [0, 1, 2, 3]],
  ['a crossed pair', [0, 1, 2, 3, 5, 4, 8, 8], '45 78', 2, [1, 0, 8, 8]],
  ['a pair that arrives at an untested one', [4, 5, 2, 3, 0, 1, 6, 7], '45', 1, [8, 8]],
  ['no named pairs', [0, 1, 8, 8, 8, 8, 8, 8], '', 2, [0, 1, 8, 8]],
  ['no named pairs but connected ones', [8, 8, 2, 8, 4, 5, 8, 8], '', 1, [8, 8, 2, 8]],
])('a wiremap is cut down to %s', (_, wiremap, text, pairs, expected) =>
  expect(compactWiremapByPairCombinations(wiremap, text, pairs)).toEqual(expected),
)

test('the status byte says shielded by a clear bit', () => {
  expect([isShielded(0), isShielded(128), isSplitDetected(16), isSplitDetected(8)]).toEqual([
    true,
    false,
    true,
    false,
  ])
})

const original = CurrentProfile
beforeEach(() => setCurrentProfile(original))

test.each([
  [6165, 120, 51.4],
  [5200, 30.48, 170.6],
  [0, 100, 50],
  [5000, -1, 50],
  [5000, 'abc', 50],
])('%j pF over %j m teach %f pF per metre', (capacitance, meters, expected) =>
  expect(calculateCapacitancePerMeter(capacitance, meters)).toBe(expected),
)

test.each([
  [6165, 51.4, 119.9416],
  [5000, 0, 100],
  [-5000, 50, 0],
])('%j pF at %j pF per metre are %f m', (capacitance, perMeter, expected) =>
  expect(calculateLengthFromCapacitance(capacitance, perMeter)).toBe(expected),
)

test("lengths go by the current job's constants, but stay raw while those are learned", () => {
  const LengthConstants = { pair_1_2: '40', pair_3_6: 0, pair_4_5: null, pair_7_8: 'abc' }
  setCurrentProfile({ ...original, LengthConstants })
  const readings = [4000, 4000, 0, 5000, 7]
  expect(calculateLengthsFromCapacitance(readings)).toEqual([100, 80, 0, 100, 7])
  setLearnLengthConstantInfo({ ...LearnLengthConstantInfo, isCalibrating: true })
  expect(calculateLengthsFromCapacitance(readings)).toEqual(readings)
  setLearnLengthConstantInfo({ ...LearnLengthConstantInfo, isCalibrating: false })
})
