import { beforeEach, describe, expect, test } from 'vitest'
import { CopperDeviceType, ProfileType } from '../../core/constants'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../core/currentProfile'
import { DeviceInfoModel } from '../../core/records'
import { getCalibrationDate, getFirmwareVersion, hasOtherFirmware } from './testerFacts'

function connect(device: Partial<DeviceInfoModel>, job: ProfileType = ProfileType.MMF): void {
  setCurrentProfile({ ...CurrentProfile, ProfileType: job })
  const identity = { IsConnected: true, Name: 'Tester', SerialNumber: 'M1' }
  const versions = { STMVersion: '4.1.46', NRFVersion: '4.2.28' }
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), identity, versions, device))
}
const poe = { CopperTesterON: true, CopperDeviceType: CopperDeviceType.COPPER_POE }

beforeEach(() => setCurrentSettingsInfo({}))

const noon = new Date(2024, 2, 7, 12, 5, 9).getTime() / 1000
test.each<[string, Partial<DeviceInfoModel>, string]>([
  ['a fiber tester', { CalibrationDate: noon }, '07/03/2024 12:05:09'],
  ['a fiber tester never calibrated', { CalibrationDate: 0 }, '-'],
  ['a fiber tester that did not say', {}, ''],
  ['a copper tester', { ...poe, CalibrationTime: { year: 24, month: 3 } }, '03/2024'],
  ['one with a whole year', { ...poe, CalibrationTime: { year: 2024, month: 11 } }, '11/2024'],
  ['one of the far future', { ...poe, CalibrationTime: { year: 99, month: 1 } }, '01/2099'],
  ['a copper tester that did not say', { ...poe, CalibrationDate: noon }, ''],
  ['a tester that has gone', { IsConnected: false, CalibrationDate: noon }, ''],
])('the calibration date of %s', (_, device, expected) => {
  connect(device)
  expect(getCalibrationDate()).toBe(expected)
})

describe('the firmware of a tester', () => {
  test('a copper tester names one version, a fiber tester two', () => {
    connect({})
    expect(getFirmwareVersion()).toBe('4.2.28 / 4.1.46')
    connect(poe)
    expect(getFirmwareVersion()).toBe('4.1.46')
  })

  test.each<[string, Partial<DeviceInfoModel>, boolean]>([
    ['is the same', {}, false],
    ['has an older processor part', { STMVersion: '4.1.45' }, true],
    ['has a newer processor part', { STMVersion: '4.2.0' }, true],
    // Weighed as one number with hundreds for the middle part, both would count the same.
    ['only seems the same', { STMVersion: '4.0.146' }, true],
    ['has another radio part', { NRFVersion: '4.2.29' }, true],
    ['is unknown', { STMVersion: undefined }, true],
    ['is that of a copper tester', { ...poe, STMVersion: '1.0.17', NRFVersion: '1.0.0' }, false],
    ['is that of an MPO tester', { MPOTesterON: true, STMVersion: '1.0.17' }, false],
    ['belongs to a tester of an unknown kind', { SerialNumber: undefined, STMVersion: '' }, false],
    ['belongs to no tester', { Name: '', STMVersion: '1.0.0' }, false],
  ])('is marked when it differs: it %s', (_, device, expected) => {
    connect(device)
    expect(hasOtherFirmware()).toBe(expected)
  })

  test('is never marked on a simulated tester', () => {
    connect({ STMVersion: '1.0.0' })
    setCurrentSettingsInfo({ demoMode: true })
    expect(hasOtherFirmware()).toBe(false)
  })
})
