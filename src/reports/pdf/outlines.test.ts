/*
 * Checks that `svgPath` makes relative steps absolute and ends only closed paths with `h`.
 */
import { expect, test } from 'vitest'
import { svgPath } from './outlines'

test.each([
  ['M1 2h3V6', '1 2 m 4 2 l 4 6 l'],
  ['M1 2h3V6z', '1 2 m 4 2 l 4 6 l h'],
  ['M0 0C0 1.25 2 3 4 4', '0 0 m 0 1.25 2 3 4 4 c'],
])('the path %s is drawn as it is: open ones stay open', (path, outline) =>
  expect(svgPath(path)).toBe(outline),
)
