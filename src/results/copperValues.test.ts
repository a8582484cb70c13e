/*
 * Checks the texts and verdicts that the readers draw from a copper record, its limits and a port.
 * The cases start from the good cable of copperResult and alter a few fields, so an expected value
 * that differs from 84, 85, 86, 87 or 8.1 comes from the change.
 */
import { beforeEach, expect, test } from 'vitest'
import { Status, UnitOptions } from '../core/constants'
import { setCurrentSettingsInfo } from '../core/current'
import type { CopperTestResult, PoEData } from '../core/records'
import { readCopperWiremap } from '../drivers/copperWiremap'
import { encodeCopperWiremap } from '../packets/wiremap'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { copperResult } from './copperFixture'
import { readCable, readCopperLimits, readPairs, readPort } from './copperValues'

// The unit is shared state and one test below switches it to feet, so it has to be set again each
// time.
beforeEach(() => {
  useMemoryPlatform()
  setCurrentSettingsInfo({ unitValue: UnitOptions.METER })
})

const { PASS, PASS_BORDER, FAIL } = Status

// The two lists are the four pair lengths, then the length and resistance of the whole cable. A
// missing length with a FAIL makes the cable "-", while one with a PASS is passed over and the
// next smallest, 85.2, is told. A stored 0 appears in its pair but does not count as the shortest.
test.each<[string, Partial<CopperTestResult>, string[], string[]]>([
  ['a good cable', {}, ['84', '85', '86', '87'], ['84', '8.1']],
  [
    'a pair that could not be measured',
    { Length: ['-', 85.2, 86, 87], Length_TestStatus: [FAIL, PASS, PASS, PASS] },
    ['-', '85', '86', '87'],
    ['-', '8.1'],
  ],
  [
    'a pair that needed no measurement',
    { Length: ['-', 85.2, 86, 87] },
    ['-', '85', '86', '87'],
    ['85', '8.1'],
  ],
  [
    'a pair that an older app could not measure',
    { Length: [0, 85.2, 86, 87] },
    ['0', '85', '86', '87'],
    ['85', '8.1'],
  ],
  [
    'a crossed pair',
    { Main_Data: [0, 1, 4, 5, 2, 3, 6, 7] },
    ['84', '-', '-', '87'],
    ['84', '8.1'],
  ],
  ['a live line', { isHighVoltage: true }, ['-', '-', '-', '-'], ['-', '-']],
  ['a cable that is not plugged in', { isPatched: false }, ['84', '85', '86', '87'], ['-', '-']],
  [
    'a result without measurements',
    { Main_Data: undefined, Length: undefined, Resistance: undefined },
    ['-', '-', '-', '-'],
    ['-', '-'],
  ],
])('the lengths of %s', (_, changes, pairs, cable) => {
  const result = copperResult(changes)
  expect(readPairs(result).map(({ length }) => length.text)).toEqual(pairs)
  const { length, resistance } = readCable(result)
  expect([length.text, resistance.text]).toEqual(cable)
})

// Six wires mean that the values are stored for the three tested pairs only, so pair 7-8 reads the
// third entry, 99. Pair 1-2 is not tested and has no value. The wires 3, 2 are swapped, which
// hides the 85.2 of the second tested pair behind "-".
test('a job that tests some pairs has values for these alone', () => {
  const result = copperResult(
    {
      Main_Data: [0, 1, 3, 2, 4, 5],
      Length: [84.4, 85.2, 99],
      Length_TestStatus: [PASS, PASS_BORDER, FAIL],
      Resistance: ['8.1', '8.2', '8.3'],
      Resistance_TestStatus: [PASS, PASS, PASS],
    },
    { PairCombinations: '36  45  78' },
  )
  const values = readPairs(result).map(({ length: { value, status } }) => [value, status])
  expect(values).toEqual([
    [undefined, undefined],
    [84.4, PASS],
    ['-', undefined],
    [99, FAIL],
  ])
  expect(readCable(result).length).toMatchObject({ text: '84', status: undefined })
})

// The faulty entries, 8 and 8, sit at the fifth and sixth wire, which is the third pair of the
// result but the first one the cable names. The "-" must land in third place after encoding and
// reading back.
test('a fault is told of its own pair, in whatever order a cable names its pairs', () => {
  const main = [0, 1, 2, 3, 8, 8, 6, 7]
  const short = main.map(() => 8)
  const values = { resistances: [81, 81, 81, 81], capacitances: [4250, 4250, 4250, 4250] }
  const wires = { status: 0, remoteId: 1, main, remote: main, short }
  const bytes = encodeCopperWiremap({ ...wires, ...values })
  const cable = { PairCombinations: '45  12  36  78', NoOfPairs: '4' }
  const { Cable } = copperResult({}, cable).ProjectProfileDetail
  const { mainData: Main_Data, lengthData: Length } = readCopperWiremap(bytes, { Cable })
  const lengths = readPairs(copperResult({ Main_Data, Length }, cable)).map(
    pair => pair.length.text,
  )
  expect(lengths).toEqual(['85', '85', '-', '85'])
})

// The smallest length, 84.4, is in the first place, so the first status decides the mark.
test('a cable whose shortest pair is too long is marked', () => {
  const result = copperResult({ Length_TestStatus: [FAIL, FAIL, FAIL, FAIL] })
  expect(readCable(result).length).toMatchObject({ text: '84', status: FAIL })
})

// The limit is stored in metres: 100 becomes 328 feet. Switching the length off must leave the
// resistance limit as it was.
test('a limit that is switched off is none', () => {
  setCurrentSettingsInfo({ unitValue: UnitOptions.FEET })
  const limit = { Name: 'Cat 6', Length: '100', Resistance: '25', isResistanceEnabled: true }
  const texts = (isLengthEnabled: boolean) => {
    const { length, resistance } = readCopperLimits({ ...limit, isLengthEnabled })
    return [length.text, resistance.text]
  }
  expect(texts(true)).toEqual(['328', '25'])
  expect(texts(false)).toEqual(['-', '25'])
})

// A measured wattage wins over the type and class, which are consulted only in its absence. Type 3
// with class 5 gives 40, whereas type 1 with class 8 gives nothing to show.
test.each<[string, Partial<PoEData>, string]>([
  ['as measured', { wattage: 24.5 }, '24.5'],
  ['as type and class promise', { type: 3, class: 5 }, '40'],
  ['unknown', { type: 1, class: 8 }, '-'],
])('the power of a port, %s', (_, changes, text) => {
  const port = { isPoE: true, type: 2, class: 4, dcHigh: 0, dcLow: 0, dc: 0, voltage: 48.5 }
  const { wattage, voltage, pair } = readPort({ ...port, pair: '-', ...changes })
  expect([wattage.text, voltage.text, pair.text]).toEqual([text, '48.5', '-'])
})
