/*
 * Feeds the detection with short lists of remote fibers and compares the polarity, the fiber count
 * and the wires it returns.
 */
import { expect, test } from 'vitest'
import { detectCablePolarity } from './cablePolarity'

/** Where each main fiber arrives, from the first on; 0 where it is dark. */
const read = (...remotes: number[]) =>
  detectCablePolarity(
    remotes.map((remote_fiber, index) => ({ main_fiber: index + 1, remote_fiber })),
  )

// The count is the highest lit main fiber, so the larger adapter still gives 4. In the middle,
// reversing 5 positions would send fiber 2 to 4, yet it arrives at 5, hence CUSTOM. A single fiber
// fits several rules and gets the first.
test.each<[string, number[], string, number, string]>([
  ['a straight cable', [1, 2, 3, 4], 'POLARITY_A', 4, '1-1 2-2 3-3 4-4'],
  ['a reversed one in a larger adapter', [4, 3, 2, 1, 0, 0], 'POLARITY_B', 4, '1-4 2-3 3-2 4-1'],
  ['swapped pairs', [2, 1, 4, 3], 'POLARITY_C', 4, '1-2 2-1 3-4 4-3'],
  ['a straight one in the middle', [0, 0, 3, 4, 0, 0], 'POLARITY_A', 4, '3-3 4-4'],
  ['a reversed one in the middle', [0, 5, 4, 3, 2, 0], 'CUSTOM', 5, '2-5 3-4 4-3 5-2'],
  ['two crossed fibers', [1, 3, 2, 4], 'CUSTOM', 4, '1-1 2-3 3-2 4-4'],
  ['a single fiber', [1, 0], 'POLARITY_A', 1, '1-1'],
])('%s is recognised', (_, remotes, polarity, fiberCount, wires) => {
  const found = read(...remotes)
  expect(found).toMatchObject({ polarity, fiberCount })
  expect(found.mapping.map(({ main, remote }) => `${main}-${remote}`).join(' ')).toBe(wires)
})

// No rule may be tried here, since any would fit an empty list.
test('a cable without light has no polarity', () => {
  expect(read(0, 0, 0)).toEqual({ polarity: undefined, fiberCount: 0, mapping: [] })
})
