import { expect, test } from 'vitest'
import type { LimitModel, ProjectProfileModel } from '../core/records'
import { getEditedLimitDisplayName } from './limitNames'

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
