/*
 * Pins the exact, case-sensitive lookup from table names to profile numbers.
 */
import { expect, test } from 'vitest'
import { isSingleMode, LIMITS, Profile, profileFromTable } from './limitChoices'

test('a table leads to its profile, any other text to none', () => {
  const tables = ['A.1', 'A.2', 'A.3', 'A.4', 'A.5', 'A.6', 'a.1', undefined]
  // 'A.1' gives profile 0, which `||` in place of `??` would turn into null.
  expect(tables.map(profileFromTable)).toEqual([0, 1, 2, 3, 4, null, null, null])
  expect(LIMITS.filter(isSingleMode)).not.toContain(Profile.MULTIMODE)
})
