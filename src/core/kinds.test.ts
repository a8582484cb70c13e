import { expect, test } from 'vitest'
import { describeUserForLog, fieldsToExcludeForCurrentUserInfo } from './cloudUser'
import {
  getDeviceLabel,
  getResolvedFiberDeviceType,
  isCopperConfig,
  resolveProfileType,
} from './kinds'
import { DeviceInfoModel } from './records'

const tester = (fields: Partial<DeviceInfoModel>) => Object.assign(new DeviceInfoModel(), fields)
const copper = tester({ IsConnected: true, DeviceType: 'CUD', CopperDeviceType: 5 })

test.each([
  ['a copper job', { ProfileType: 'CUPOE' }, null, true],
  ['a pinout alone', { TestOption: 'T568A' }, null, true],
  ['a fiber job with a copper tester', { ProfileType: 'MPOF' }, copper, false],
  ['no job with a copper tester', null, copper, true],
  ['no job with a disconnected one', null, { ...copper, IsConnected: false }, false],
] as const)('copper or not: %s', (_, job, device, expected) =>
  expect(isCopperConfig(job, device)).toBe(expected),
)

test.each([
  [{ deviceType: 1 }, [850, 1300]],
  [{ deviceType: 3 }, [980, 850]],
  [{ deviceType: 2 }, []],
  [{ profileType: 'MPOF' }, [1310, 1550]],
  [{ profileType: 'SMF' }, [850, 1300]],
])('%j measures at %j', (kind, expected) =>
  expect(getResolvedFiberDeviceType(kind)).toEqual(expected),
)

test('job types have a family and a label', () => {
  const types = ['ATF', 'LCU', 'CUPOE', 'constructor', undefined]
  expect(types.map(resolveProfileType)).toEqual(['MMF', 'LPCU', 'CUPOE', null, null])
  expect(types.map(getDeviceLabel)).toEqual(['AT', 'Tavik-I', 'Tavik-III', '', ''])
})

test('the log learns who the user is, but no credential', () => {
  const secrets = fieldsToExcludeForCurrentUserInfo.map(field => [field, 'secret'])
  const text = describeUserForLog({ Email: 'a@b.c', ...Object.fromEntries(secrets) })
  expect(text).toBe('{"Email":"a@b.c"}')
  expect(secrets).toHaveLength(7)
})
