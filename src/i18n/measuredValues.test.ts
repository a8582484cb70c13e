import { expect, test } from 'vitest'
import { useMemoryPlatform } from '../platform/standIns/memory'
import { decibels } from './measuredValues'

test.each([
  [1234.567, '1234.57'],
  ['2.5', '2.50'],
  ['', '-'],
  [null, '-'],
  ['abc', '-'],
])('%j is shown as %s', (value, expected) => {
  useMemoryPlatform()
  expect(decibels(value).text).toBe(expected)
})
