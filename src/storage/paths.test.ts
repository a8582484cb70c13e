/*
 * Checks how the first field of a result name is read and which device letters mean inspection
 * records.
 */
import { expect, test } from 'vitest'
import { hasCombinedPrefix, hasInspectionPrefix, parseResultPrefix } from './paths'

// Digits stay text, so "007" keeps its zeros.
test.each<[unknown, object | undefined]>([
  ['F3', { deviceType: 'F', version: '3' }],
  [' fi1 ', { deviceType: 'FI', version: '1' }],
  ['F007', { deviceType: 'F', version: '007' }],
  ['F', undefined],
  ['3F', undefined],
  ['F3a', undefined],
  ['F-3', undefined],
  ['', undefined],
  [3, undefined],
])('the prefix %j reads %j', (text, expected) => expect(parseResultPrefix(text)).toEqual(expected))

// Only the field before the first "$&" counts, so "FI1" in second place changes nothing.
test.each([
  ['FI1$&A-1$&Pass', true, true],
  ['I1$&A-1$&Pass', false, true],
  ['F1$&FI1', false, false],
  ['FI2', true, true],
  ['Rack 7', false, false],
  [undefined, false, false],
])('inspection records in %j', (name, combined, any) => {
  expect([hasCombinedPrefix(name), hasInspectionPrefix(name)]).toEqual([combined, any])
})
