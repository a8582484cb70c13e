// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { type Axis, lengthAxis, lossAxis, placeOn } from './axes'
import { sortFibers } from './fiberOrder'

/**
 * Joins the tick texts, so one string checks range, step and decimals together.
 */
const say = (axis: Axis) => axis.ticks.map(({ text }) => text).join(' ')

// For -3.2 and 4.5 the axis starts at -4; the span of 4.5 picks step 2, and the top is rounded up
// to 6.
test.each([
  [[null, null], '0.0 0.2 0.4 0.6 0.8 1.0'],
  [[0.35, 0.8], '0.0 0.2 0.4 0.6 0.8 1.0'],
  [[1.3, null], '0.0 0.2 0.4 0.6 0.8 1.0 1.2 1.4'],
  [[2.7], '0 1 2 3'],
  [[6.1], '0 2 4 6 8'],
  [[12], '0 5 10 15'],
  [[33], '0 10 20 30 40'],
  [[55], '0 10 20 30 40 50 60'],
  [[150], '0 100 200'],
  [[-0.3, 0.9], '-1.0 -0.8 -0.6 -0.4 -0.2 0.0 0.2 0.4 0.6 0.8 1.0'],
  [[-3.2, 4.5], '-4 -2 0 2 4 6'],
])('losses of %j dB', (losses, ticks) => expect(say(lossAxis(losses))).toBe(ticks))

// 5.01 is just above 5, so it is rounded up by halves to 5.5 and cut into five steps of 1.1.
test.each([
  [[null], '0 1 2 3 4 5'],
  [[0, 0], '0 0.2'],
  [[0.53], '0 0.2 0.4 0.6'],
  [[3.1], '0 1 2 3 4 5'],
  [[5, 5.01], '0 1.1 2.2 3.3 4.4 5.5'],
  [[7.3], '0 1.5 3 4.5 6 7.5'],
  [[12.7], '0 3 6 9 12 15'],
  [[123], '0 30 60 90 120 150'],
])('lengths of %j m', (lengths, ticks) => expect(say(lengthAxis(lengths))).toBe(ticks))

// The axis runs from -1 to 1, so 0 lies at 50 percent; 3 would lie at 200 and is held at 100.
test('a value beyond its axis ends there', () => {
  const axis = lossAxis([0.9, -0.3])
  expect([0, 0.5, 3].map(value => placeOn(axis, value))).toEqual([50, 75, 100])
})

test('equal fibers keep their order, and those without a value come last', () => {
  const losses = [0.5, null, 0.3, 0.5]
  const sort = (order?: 'asc' | 'desc') => sortFibers([0, 1, 2, 3], fiber => losses[fiber]!, order)
  expect([sort('asc'), sort('desc'), sort()]).toEqual([
    [2, 0, 3, 1],
    [0, 3, 2, 1],
    [0, 1, 2, 3],
  ])
})
