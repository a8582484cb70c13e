import { expect, test } from 'vitest'
import { setSetRefDetailInfo } from '../core/current'
import {
  getMPODeviceSetRefData,
  getMPODeviceSetRefDataFromSources,
  getMPODeviceSetRefTimeStamp,
} from './mpoReference'

const taken = [{ Delay: 5, NearMeasurement: { TimeStamp: 70 } }]
const old = [{ TimeStamp: 9 }]

test.each([
  ['the very id', 'AABB', { AABB: taken }, taken, 70],
  ['lower case and colons', 'aa:bb', { AABB: taken }, taken, 70],
  ['the second id', [null, 'CC', 'AABB'], { AABB: old }, old, 9],
  ['a reference without time', 'AABB', { AABB: [{ Delay: 5 }] }, [], null],
  ['an exact match without time', 'AABB', { AABB: [], 'AA:BB': taken }, [], null],
  ['an unknown tester', 'DD', { AABB: taken }, [], null],
  ['no id', '', { AABB: taken, '': taken }, [], null],
])('MPO references by %s', (_, ids, references, expected, time) => {
  setSetRefDetailInfo(references)
  expect(getMPODeviceSetRefData(ids)).toEqual(expected)
  expect(getMPODeviceSetRefTimeStamp(ids)).toBe(time)
  setSetRefDetailInfo({})
  expect(getMPODeviceSetRefDataFromSources(ids, {}, references)).toEqual(expected)
})
