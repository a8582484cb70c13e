import { expect, test } from 'vitest'
import * as current from './current'
import { CurrentProfile, getCurrentProfile, setCurrentProfile } from './currentProfile'
import { DefaultSettingsInfo } from './defaultSettings'
import { DeviceInfoModel, type MPOWiremap, SetRefrenceModel } from './records'
import { store } from './store'

test('settings fall back to their defaults', () => {
  current.setCurrentSettingsInfo()
  expect(current.CurrentSettingsInfo).toEqual(DefaultSettingsInfo)
  // Saved settings of foreign origin may hold null.
  current.setCurrentSettingsInfo(JSON.parse('{"unitValue":"FEET","isPowerUsingTemperature":null}'))
  expect(current.CurrentSettingsInfo).toEqual({
    ...DefaultSettingsInfo,
    unitValue: 'FEET',
  })
})

test('a current record shares nothing with what it was set to', () => {
  const tester = Object.assign(new DeviceInfoModel(), { Name: 'NoX 1' })
  const before = current.CurrentDeviceInfo
  current.setCurrentDeviceInfo(tester)
  tester.Name = 'NoX 2'
  expect([before.Name, current.CurrentDeviceInfo.Name]).toEqual([undefined, 'NoX 1'])
})

test('a plain refresh token is not kept for the next start', () => {
  const user = { Email: 'a@b.example', oneDriveRefreshToken: 'odrt:v1:x' }
  current.setCurrentUser({ ...user, refreshToken: 'plain' })
  expect(current.CurrentUser.refreshToken).toBe('plain')
  expect(store.getState().userInfo.user_cloud_info).toEqual(user)
})

test('the current job starts as the multimode job and is replaced whole', () => {
  expect([CurrentProfile.ProfileName, CurrentProfile.Project.Name]).toEqual([
    'MM Fiber Certification',
    'Local Default',
  ])
  const CreatedOn = new Date(0)
  setCurrentProfile({ ...CurrentProfile, Project: { Name: 'Tower', CreatedOn } })
  expect(getCurrentProfile()).toBe(CurrentProfile)
  expect(CurrentProfile.Project).toEqual({ Name: 'Tower', CreatedOn: '1970-01-01T00:00:00.000Z' })
})

test('an MPO wiremap keeps its flag, which JSON drops', () => {
  const wiremap: MPOWiremap = Object.assign([{ Delay: 1 }], { flag: false })
  current.setWiremapInfo(wiremap)
  expect(current.CurrentWireMapInfo).toHaveProperty('flag', false)
  expect(current.CurrentWireMapInfo).not.toBe(wiremap)
  current.setWiremapInfo(current.getCopperWiremap())
  expect(current.CurrentWireMapInfo).not.toHaveProperty('flag')
  expect(current.getCopperWiremap()).toBe(current.CurrentWireMapInfo)
})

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
  current.setSetRefDetailInfo(references)
  expect(current.getMPODeviceSetRefData(ids)).toEqual(expected)
  expect(current.getMPODeviceSetRefTimeStamp(ids)).toBe(time)
  current.setSetRefDetailInfo({})
  expect(current.getMPODeviceSetRefDataFromSources(ids, {}, references)).toEqual(expected)
})

test('fiber and MPO references are told apart', () => {
  const fiber = Object.assign(new SetRefrenceModel(), { Delay: 12 })
  current.setSetRefDetailInfo(fiber)
  expect(current.getFiberSetReference().Delay).toBe(12)
  expect(current.getMPOSetReferences()).toEqual({})
  current.setSetRefDetailInfo({ ...current.getMPOSetReferences(), AABB: taken })
  expect(current.getFiberSetReference().Delay).toBe(0)
  expect(current.getMPOSetReferences()).toEqual({ AABB: taken })
})
