/*
 * Ranges, single labels and the counting up of a label are tested on plain texts, with no platform
 * or stored state behind them. Both ends of a range are read by `parseLabel`, and what it makes of
 * them decides whether `getLabelRange` and `validateRange` accept them.
 */
import { expect, test } from 'vitest'
import { getLabelRange, getNextAdHocLabel, parseLabel, validateRange } from './labelRanges'

test('the usual range has 5000 labels of four digits each', () => {
  const labels = getLabelRange('A-0001', 'A-5000')
  expect(labels).toHaveLength(5000)
  expect([labels[0], labels[9], labels[4999]]).toEqual(['A-0001', 'A-0010', 'A-5000'])
  expect(new Set(labels.map(label => label.length))).toEqual(new Set([6]))
})

// The last number counts: "Rack 2-008-B" splits into "Rack 2-", "008" and "-B". Of twenty digits
// the first five stay text, so 678901234567890 to 678901234567899 are counted, exactly.
test.each([
  ['Room 12', 'Room 20', 9],
  ['A-001', 'A-001', 1],
  ['7', '9', 3],
  ['Rack 2-008-B', 'Rack 2-011-B', 4],
  ['Überbau 1', 'Überbau 3', 3],
  ['12345678901234567890', '12345678901234567899', 10],
])('%s to %s has %3$i labels, both ends included', (start, end, count) => {
  const labels = getLabelRange(start, end)
  expect(labels).toHaveLength(count)
  expect([labels[0], labels.at(-1)]).toEqual([start, end])
  expect(validateRange(start, end)).toEqual({ isValid: true })
})

// "A-9" and "A-10" have the patterns "A-0" and "A-00", so they differ.
test.each([
  ['the end comes first', 'A-010', 'A-001'],
  ['the texts differ', 'A-001', 'Rack-3'],
  ['the numbers differ in length', 'A-9', 'A-10'],
  ['the ends differ in what follows the number', '1-A', '3-B'],
  ['it would fill the phone', 'A-0000000', 'A-9999999'],
  ['a label is none', 'A_1', 'A_3'],
])('no range: %s', (_, start, end) => {
  expect(validateRange(start, end)).toEqual({ isValid: false })
  expect(getLabelRange(start, end)).toEqual([])
})

test.each(['', 'Rack', 'A_1', 'A-1$&', 'A-1\n', 'A/1'])('%j is no label', label => {
  expect(parseLabel(label)).toBeFalsy()
})

test('labels out of order agree in their pattern, so that the user can be told', () => {
  const [start, end] = [parseLabel('A-010')!, parseLabel('A-001')!]
  expect(start.pattern).toBe(end.pattern)
  expect(start.numericValue).toBeGreaterThan(end.numericValue)
})

// No width is kept: "Rack-09" gives 9 + 1, written as 10.
test.each([
  ['', '-1'],
  ['Cable', 'Cable-1'],
  ['A-B', 'A-B-1'],
  ['A-9', 'A-10'],
  ['Rack-09', 'Rack-10'],
  ['A-1-2', 'A-1-3'],
  ['12', '13'],
  ['Port 99999999999999999999', 'Port 100000000000000000000'],
])('after the label "%s" comes "%s"', (label, next) => expect(getNextAdHocLabel(label)).toBe(next))
