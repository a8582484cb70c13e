/*
 * Checks which positions the mapping functions pair up, writing each list of pairs as text so that
 * an expectation reads like the wiring itself. Fixed polarities and a wiring of the user's own are
 * tried over a whole connector and in the middle of a larger adapter, together with the input that
 * falls back to straight.
 */
import { expect, test } from 'vitest'
import type { Polarities } from '../core/constants'
import type { FiberPair } from '../core/records'
import { generateCenteredMapping, getPolarityLabel, getPolarityMapping } from './polarity'

const write = (pairs: readonly FiberPair[]): string =>
  pairs.map(({ main, remote }) => `${main}-${remote}`).join(' ')

test.each<[Polarities | undefined, number, string]>([
  ['POLARITY_A', 3, '1-1 2-2 3-3'],
  ['POLARITY_B', 4, '1-4 2-3 3-2 4-1'],
  ['POLARITY_C', 4, '1-2 2-1 3-4 4-3'],
  // The last of an odd count has no neighbour.
  ['POLARITY_C', 5, '1-2 2-1 3-4 4-3 5-5'],
  ['POLARITY_B', 0, ''],
  [undefined, 2, '1-1 2-2'],
  ['toString' as Polarities, 2, '1-1 2-2'],
])('%s leads %i fibers', (polarity, count, pairs) => {
  expect(write(getPolarityMapping(polarity, count))).toBe(pairs)
})

test('a wiring of the user’s own counts as it is, where it names each position', () => {
  const custom = [
    { main: 2, remote: 1 },
    { main: 1, remote: 2 },
  ]
  // The same array comes back, in the user's order: it is neither copied nor sorted by main fiber.
  expect(getPolarityMapping('CUSTOM', 2, custom)).toBe(custom)
  // Both of these have the right number of pairs, so a check of the length alone would accept
  // them.
  const beyond = [custom[0]!, { main: 1, remote: 3 }]
  const below = [custom[0]!, { main: 0, remote: 1 }]
  for (const faulty of [undefined, custom.slice(1), [...custom, custom[0]!], beyond, below]) {
    expect(write(getPolarityMapping('CUSTOM', 2, faulty))).toBe('1-1 2-2')
  }
})

// With 7 fibers in 12 positions, floor(5 / 2) = 2 stay free before them, so main positions 3 to 9
// are cut from the mapping of all 12. That is why a cut can begin inside a crossed pair, as in 2-1
// for 3 of 6.
test.each<[Polarities, number, number, string]>([
  ['POLARITY_A', 8, 12, '3-3 4-4 5-5 6-6 7-7 8-8 9-9 10-10'],
  ['POLARITY_B', 8, 12, '3-10 4-9 5-8 6-7 7-6 8-5 9-4 10-3'],
  ['POLARITY_B', 7, 12, '3-10 4-9 5-8 6-7 7-6 8-5 9-4'],
  ['POLARITY_C', 7, 12, '3-4 4-3 5-6 6-5 7-8 8-7 9-10'],
  ['POLARITY_C', 3, 6, '2-1 3-4 4-3'],
  ['POLARITY_B', 1, 8, '4-5'],
  ['POLARITY_B', 4, 2, '1-4 2-3 3-2 4-1'],
  // Never in the middle.
  ['CUSTOM', 3, 12, '1-1 2-2 3-3'],
])('%s with %i fibers in an adapter of %i', (polarity, fibers, adapter, pairs) => {
  expect(write(generateCenteredMapping(polarity, fibers, adapter))).toBe(pairs)
})

test('polarities have their name', () => {
  expect(getPolarityLabel('POLARITY_C')).toBe('Polarity C')
  expect(getPolarityLabel(undefined)).toBe('')
})
