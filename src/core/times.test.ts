/*
 * Checks how times are read from numbers and texts, and how they are written in the phone's own
 * time zone.
 */
import { expect, test } from 'vitest'
import {
  formatEpochDateTime,
  formatTestTime,
  formatTimeStamp,
  normalizeEpochSeconds,
} from './times'

/**
 * Month 2 is March. Built from local parts, so the expected texts hold in any time zone.
 */
const local = new Date(2024, 2, 7, 9, 5, 1).getTime() / 1000

// The border is 100,000,000,000: that value is still seconds, one more is milliseconds and is
// divided and rounded down. 31 February 2024 rolls over to 2 March, and blanks count as 0.
test.each<[unknown, number | undefined]>([
  [1_700_000_000, 1_700_000_000],
  [1_700_000_000_000, 1_700_000_000],
  [' 1700000000000 ', 1_700_000_000],
  [100_000_000_000, 100_000_000_000],
  [100_000_000_001, 100_000_000],
  [-1.5, -1.5],
  ['7/3/2024, 9:05:01', local],
  ['07/03/2024 09:05:01', local],
  ['31/2/2024 0:00:00', new Date(2024, 2, 2).getTime() / 1000],
  ['2024-03-07T09:05:01Z', Date.UTC(2024, 2, 7, 9, 5, 1) / 1000],
  ['  ', 0],
  ['-', undefined],
  ['', undefined],
  [null, undefined],
  ['soon', undefined],
  [Number.NaN, undefined],
  [true, undefined],
])('%j is a time of %j seconds', (value, seconds) => {
  expect(normalizeEpochSeconds(value)).toBe(seconds)
})

test('a time is written as the clock of the phone shows it', () => {
  expect(formatTestTime(local * 1000)).toBe('07/03/2024, 09:05:01')
  expect(formatEpochDateTime(String(local))).toBe('07/03/2024 09:05:01')
})

// Zero counts as no time, and 1e300 lies beyond what a Date can hold.
test.each([0, '0', ' ', '-', undefined, 'soon', 1e300])('%j is no time to write', value => {
  expect(formatEpochDateTime(value, '-')).toBe('-')
  expect(formatTestTime(value)).toBe('')
})

test('only a date has a date text', () => {
  expect([formatTimeStamp(null), formatTimeStamp('soon')]).toEqual([null, null])
  expect(formatTimeStamp('2025-06-01T12:00:00Z')).toContain('2025')
})
