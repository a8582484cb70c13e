/*
 * Replays short strings of taps through tapPosition and compares the final wiring, written back as
 * text. Pairs keep their order in that text, so a newly made wire is expected after the ones that
 * stay.
 */
import { expect, test } from 'vitest'
import type { Polarities } from '../../core/constants'
import { type End, tapPosition, type Wiring } from './wiringEdits'

/**
 * The polarity B cases depend on this number: 1 pairs with 12, and 2 with 11.
 */
const COUNT = 12

/** Wires as "3-5", and the selected main position. */
const write = ({ pairs, selected }: Wiring): string =>
  [...pairs.map(({ main, remote }) => `${main}-${remote}`), selected].filter(Boolean).join(' ')

/** Taps such as "M3" and "R5", one after the other. */
const tapAll = (polarity: Polarities, wires: string, taps: string): string => {
  const pairs = wires.split(' ').map(wire => {
    const [main, remote] = wire.split('-').map(Number)
    return { main: main!, remote: remote! }
  })
  // Starts with nothing selected and hands each result to the next tap: in "M3 R5" the first
  // leaves 3 selected, the second joins it to 5.
  const wiring = taps.split(' ').reduce<Wiring>(
    (before, tap) => {
      const end: End = tap[0] === 'M' ? 'main' : 'remote'
      return tapPosition(before, end, Number(tap.slice(1)), polarity, COUNT)
    },
    { pairs },
  )
  return write(wiring)
}

// In the last case 1-1 shares an end with both 1-2 and 2-1, so both go.
test.each<[string, Polarities, string, string, string]>([
  ['a free main end waits for its remote one', 'CUSTOM', '1-1', 'M3', '1-1 3'],
  ['a second tap lets go of it', 'CUSTOM', '1-1', 'M3 M3', '1-1'],
  ['both ends make a wire', 'CUSTOM', '1-1', 'M3 R5', '1-1 3-5'],
  ['a wired main end loses its wire', 'CUSTOM', '1-1 2-2', 'M1', '2-2'],
  ['a wired remote end loses its wire, and is not wired anew', 'CUSTOM', '1-1 2-5', 'M3 R5', '1-1'],
  ['a remote end alone does nothing', 'CUSTOM', '1-1', 'R4', '1-1'],
  ['the polarity knows the other end', 'POLARITY_B', '2-11', 'M1', '2-11 1-12'],
  ['from the remote end too', 'POLARITY_B', '2-11', 'R12', '2-11 1-12'],
  ['its wire goes with a tap on either end', 'POLARITY_B', '1-12 2-11', 'R12', '2-11'],
  ['its wire takes the place of others', 'POLARITY_A', '1-2 2-1 3-3', 'M1', '3-3 1-1'],
])('%s', (_, polarity, wires, taps, expected) => {
  expect(tapAll(polarity, wires, taps)).toBe(expected)
})
