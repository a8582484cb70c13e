/*
 * Pins down which log rows count as recent: those from three days ago up to now, with both ends
 * included. A time in the text decides over the date in the Id, and a date that can be read in two
 * ways counts if either reading is recent.
 */
import { expect, test } from 'vitest'
import { buildLogTimestamp, getRecentLogs } from './recentLogs'

const HOUR = 3_600_000
/**
 * Months count from 0, so this is noon on 5 April 2024, local time, and the window opens at noon
 * on 2 April.
 */
const now = new Date(2024, 3, 5, 12).getTime()
const written = (hoursAgo: number) => `"${now - hoursAgo * HOUR} | Moved"`

// For example, 03/04 is recent as 3 April and 04/03 as April 3, while 03/03 is in March either
// way.
test.each<[string, { Id?: string; LogText?: string }, boolean]>([
  ['a time in the text', { LogText: written(48) }, true],
  ['exactly three days ago', { LogText: written(72) }, true],
  ['a moment earlier', { LogText: `${now - 72 * HOUR - 1}` }, false],
  ['now', { LogText: written(0) }, true],
  ['the future', { LogText: `${now + 1}` }, false],
  ['an old text under a recent date', { Id: '4/5/2024, 11:00:00 AM', LogText: written(96) }, false],
  ['12 digits are no time', { Id: '4/4/2024, 11:00:00 AM', LogText: '171231120000' }, true],
  ['a day, then a month', { Id: '03/04/2024 10:00' }, true],
  ['a month, then a day', { Id: '04/03/2024 10:00' }, true],
  ['neither is recent', { Id: '03/03/2024 10:00' }, false],
  ['13 is no month', { Id: '13/04/2024 10:00' }, false],
  ['dots, a short year and a narrow blank', { Id: '4.4.24, 9:05:07\u202fpm' }, true],
  ['a date of a machine', { Id: '2024-04-04T10:00:00Z' }, true],
  ['more than a date', { Id: 'at 04/04/2024 10:00 or so' }, false],
  ['nothing', {}, false],
])('%s', (_, row, isRecent) => expect(getRecentLogs([row], now)).toEqual(isRecent ? [row] : []))

// The parts are day, month, year, hour, minute, second and marker. 12 AM is hour 0, 12 PM stays
// 12, and 1 PM becomes 13. 31 February must give nothing, although Date itself would roll it over
// to 2 March.
test.each([
  [[31, 1, 24, 9, 5], new Date(2024, 0, 31, 9, 5)],
  [[1, 1, 2024, 12, 0, 0, 'AM'], new Date(2024, 0, 1, 0, 0)],
  [[1, 1, 2024, 12, 0, 0, 'pm'], new Date(2024, 0, 1, 12, 0)],
  [[1, 1, 2024, 1, 0, 9, 'PM'], new Date(2024, 0, 1, 13, 0, 9)],
  [[31, 2, 2024, 9, 5], undefined],
  [[1, 1, 2024, 9, 75], undefined],
  [[1, 1, 2024, 24, 0], undefined],
] as const)('%j is a time or none', (parts, date) => {
  const [day, month, year, hour, minute, second, marker] = parts
  expect(buildLogTimestamp(day, month, year, hour, minute, second, marker)).toBe(date?.getTime())
})
