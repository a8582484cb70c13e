import { afterEach, expect, test, vi } from 'vitest'
import {
  getLittleEndianEpochTimestamp,
  isVersionAtLeast,
  normalizeDecimalInput,
  readNumber,
  safeNumber,
} from './numbers'

afterEach(() => vi.useRealTimers())

test.each([
  [' 2.5 ', 2.5],
  ['-', undefined],
  ['', undefined],
  ['2 dB', undefined],
  [Number.POSITIVE_INFINITY, undefined],
  [null, undefined],
])('the cell %j reads %j', (cell, expected) => expect(readNumber(cell)).toBe(expected))

test.each([
  ['4.4', '4.4.0', true],
  ['4.3.9', '4.4.0', false],
  ['10.0', '9.9', true],
  ['4.4.1', '4.4', true],
  ['', '4.4.0', false],
])('version %s is at least %s: %s', (version, minimum, expected) =>
  expect(isVersionAtLeast(version, minimum)).toBe(expected),
)

test('input is made harmless', () => {
  expect(normalizeDecimalInput(' 1,5 ')).toBe('1.5')
  expect([safeNumber('7'), safeNumber(-1), safeNumber('x')]).toEqual([7, 0, 0])
})

test('testers take the time in seconds, least significant byte first', () => {
  vi.useFakeTimers({ now: 0x01020304 * 1000 + 999 })
  expect(getLittleEndianEpochTimestamp()).toEqual([4, 3, 2, 1])
})
