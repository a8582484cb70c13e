import { expect, test } from 'vitest'
import type { LimitModel, ProjectProfileModel } from '../core/records'
import {
  capitalize,
  formatString,
  formatTimeStamp,
  getEditedLimitDisplayName,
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

test('only a date has a date text', () => {
  expect([formatTimeStamp(null), formatTimeStamp('soon')]).toEqual([null, null])
  expect(formatTimeStamp('2025-06-01T12:00:00Z')).toContain('2025')
})

const values = { ShortLoss: 1.5, LongLoss: 3.5, EndAdapterLoss: '0.75' }

test.each<[string, Partial<LimitModel>, string | undefined, string]>([
  ['no standard limit', { IsEditedLimit: true }, undefined, 'OM3'],
  ['equal values', { ...values, isTIAorISO: true, OriginalValues: values }, undefined, 'OM3'],
  [
    'the same number as text',
    { ...values, EndAdapterLoss: 0.75, isTIAorISO: true, OriginalValues: values },
    undefined,
    'OM3',
  ],
  [
    'a changed adapter loss',
    { ...values, EndAdapterLoss: 0.5, isTIAorISO: true, OriginalValues: values },
    undefined,
    '#OM3#',
  ],
  [
    'a changed adapter loss of an application limit',
    { ...values, EndAdapterLoss: 0.5, OriginalValues: values },
    'App Certification',
    'OM3',
  ],
  ['a changed field without originals', { EditedLimitFields: ['x'] }, 'App Certification', '#OM3#'],
])('a limit with %s', (_, limit, Type, expected) => {
  const jobLimit = { Type } as ProjectProfileModel['ProfileLimit']
  expect(getEditedLimitDisplayName({ Name: '*#OM3#*', ...limit }, jobLimit)).toBe(expected)
})

test('copper jobs have a pinout, fiber jobs a test option', () => {
  const label = (ProfileType: string) =>
    getTestOptionLabel({ ProfileType } as ProjectProfileModel, null)
  expect([label('LCU'), label('SMF')]).toEqual(['Pinout', 'Test option'])
  expect([getTestOptionText('T568B'), getTestOptionText('other')]).toEqual(['T568B', 'other'])
})
