import { expect, test } from 'vitest'
import { dragFrame, type Hold } from './cropFrame'

const frame = { left: 0.25, top: 0.25, right: 0.75, bottom: 0.75 }

test.each<[string, Hold, [right: number, down: number], object]>([
  ['moved', {}, [0.125, -0.125], { left: 0.375, top: 0.125, right: 0.875, bottom: 0.625 }],
  ['moved out of the picture', {}, [9, -9], { left: 0.5, top: 0, right: 1, bottom: 0.5 }],
  ['drawn larger', { x: 'left', y: 'top' }, [-0.125, -9], { ...frame, left: 0.125, top: 0 }],
  [
    'drawn smaller',
    { x: 'right', y: 'bottom' },
    [-0.125, 9],
    { ...frame, right: 0.625, bottom: 1 },
  ],
  [
    'turned inside out',
    { x: 'left', y: 'bottom' },
    [9, -9],
    { ...frame, left: expect.closeTo(0.55), bottom: expect.closeTo(0.45) },
  ],
])('the frame of a crop is %s', (_, hold, way, expected) => {
  expect(dragFrame(frame, hold, ...way)).toEqual(expected)
})
