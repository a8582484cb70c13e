/*
 * Gives `matchLabels` misread lines and expects a label of the job only where a single one fits.
 */
import { expect, test } from 'vitest'
import { matchLabels } from './matchLabels'

/**
 * B-1 and 8-1 look the same to a camera.
 */
const labels = ['PP04-23', 'PP04-24', 'B-1', '8-1', 'Rack 3-12']

test.each([
  [['PPO4-23'], ['PP04-23']],
  [['rack 3.12'], ['Rack 3-12']],
  [
    ['OM4', 'PP04 24'],
    ['PP04-24', 'OM4'],
  ],
  // Either could be meant.
  [['8 1'], ['8 1']],
  [['8-1'], ['8-1']],
  [['PPO4-23', 'PP04-23'], ['PP04-23']],
])('%j reads %j', (lines, read) => {
  expect(matchLabels(lines, labels)).toEqual(read)
  expect(matchLabels(lines, [])).toEqual(lines)
})
