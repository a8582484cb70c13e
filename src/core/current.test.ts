import { expect, test } from 'vitest'
import * as current from './current'
import { CurrentProfile, getCurrentProfile, setCurrentProfile } from './currentProfile'
import { DefaultSettingsInfo } from './defaultSettings'
import { DeviceInfoModel, type MPOWiremap } from './records'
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
