import { expect, test } from 'vitest'
import type { ProjectProfileModel } from '../core/records'
import {
  capitalize,
  formatString,
  getTestOptionLabel,
  getTestOptionText,
  translateString,
} from './texts'

test.each([
  ['F1 Loss M-R {0}', [1300], 'F1 Loss M-R 1300'],
  ['{0} {1}', ['A'], 'A {1}'],
  ['{1}{0}{1}', [null, '$&'], '$&null$&'],
])('"%s" with %j reads "%s"', (template, values, expected) =>
  expect(formatString(template, ...values)).toBe(expected),
)

test('replacements follow one another', () => {
  expect(translateString('a-b-a', { a: 'b', b: '$&' })).toBe('$&-$&-$&')
  expect([capitalize('PASS'), capitalize()]).toEqual(['Pass', ''])
})

test('copper jobs have a pinout, fiber jobs a test option', () => {
  const label = (ProfileType: string) =>
    getTestOptionLabel({ ProfileType } as ProjectProfileModel, null)
  expect([label('LCU'), label('SMF')]).toEqual(['Pinout', 'Test option'])
  expect([getTestOptionText('T568B'), getTestOptionText('other')]).toEqual(['T568B', 'other'])
})
