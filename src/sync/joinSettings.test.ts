/*
 * Checks how two changed copies of settings become one, with marks of their last common state
 * telling which side has changed a field. Each row lays both sides' changes over the same base;
 * the flag for whose change goes first matters only where both touched the same field.
 */
import { expect, test } from 'vitest'
import { joinSettings, marksOf, type Settings } from './joinSettings'

const common = { IsLock: false, Limit: 1, Users: { ann: 'OPERATOR', bob: 'OPERATOR' }, Old: 1 }

test.each<[string, Settings, Settings, boolean, Settings]>([
  ['a lock beside new limits', { IsLock: true }, { Limit: 2 }, true, { IsLock: true, Limit: 2 }],
  ['limits that both have changed, sent', { Limit: 2 }, { Limit: 3 }, true, { Limit: 2 }],
  ['limits that both have changed, received', { Limit: 2 }, { Limit: 3 }, false, { Limit: 3 }],
  ['what only the phone has changed, received', { Limit: 2 }, {}, false, { Limit: 2 }],
  ['a field that is gone', {}, { Old: undefined }, true, { Old: undefined }],
  [
    'members who came and went on two phones',
    { Users: { ann: 'OPERATOR', bob: 'OPERATOR', eve: 'VIEWER' } },
    { Users: { bob: 'VIEWER' } },
    true,
    { Users: { bob: 'VIEWER', eve: 'VIEWER' } },
  ],
  ['what belongs to the phone', { IsLocal: true }, { IsLocal: false }, false, { IsLocal: true }],
])('joins %s', (_, mine, theirs, isMineFirst, joined) => {
  // Members are joined one by one: ann is gone on one side, eve is new on the other, and bob takes
  // the only change made to him.
  const result = joinSettings(
    marksOf(common),
    { ...common, ...mine },
    { ...common, ...theirs },
    isMineFirst,
  )
  // toEqual treats an undefined field like a missing one, so the row for Old accepts either.
  expect(result).toEqual({ ...common, ...joined })
})

test('a job goes on at the label that the phone has come to', () => {
  const scheme = (End: string, CurrentLabel: string) => ({ LabelScheme: { End, CurrentLabel } })
  const mine = scheme('9', '4')
  // End comes from the other side, which alone changed it, yet the label stays at 4 and doesn't
  // fall back to 1.
  expect(joinSettings(marksOf(mine), mine, scheme('20', '1'), false)).toEqual(scheme('20', '4'))
  expect(marksOf(scheme('9', '7'))).toEqual(marksOf(mine))
})

test('without anything in common one side counts whole', () => {
  // Nothing is mixed: b is dropped though the other side never had it.
  expect(joinSettings(undefined, { a: 1, b: 1 }, { a: 2, c: 2 }, false)).toEqual({ a: 2, c: 2 })
  expect(joinSettings(undefined, { a: 1, b: 1 }, { a: 2, c: 2 }, true)).toEqual({ a: 1, b: 1 })
})
