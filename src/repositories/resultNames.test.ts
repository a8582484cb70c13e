import { expect, test } from 'vitest'
import { parseFileName, rebuildResultName } from './resultNames'

test.each([
  'F1$&A-01$&Pass*$&12.5$&1700000000000$&1000',
  'F1$&A-01$&Fail$&12.5$&1700000000000$&1000$&TRC Test',
  'I1$&A.json/1$&Info$&1700000000000',
  // As written before names had six fields.
  'C1$&A-01$&Pass$&12.5$&1700000000000',
])('the listed result %s is found again by its fields', name => {
  expect(parseFileName([`${name}.json`, 'notes.txt']).map(rebuildResultName)).toEqual([name])
})
