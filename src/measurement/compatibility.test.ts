import { beforeEach, describe, expect, test } from 'vitest'
import {
  ConnectionType,
  CopperDeviceType,
  DeviceConfigurationType,
  FiberDeviceType,
  ProfileType,
  SelectedSetup,
} from '../core/constants'
import { setCurrentDeviceInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel } from '../core/records'
import {
  areNoxelFirmwareVersionsMatching,
  checkIfSetrefDone,
  prepareDeviceAndConfigAlertMessage,
  validateDeviceAndConfig,
} from './compatibility'
import { findReference, setOwnReference } from './setReference'

const { LOCAL_LOOP_CONNECTED: loop, DUAL_END_CONNECTED: dual, NOTHING_UNKNOWN } = ConnectionType
const { LL, DEUD, DEBD } = DeviceConfigurationType

const connect = (tester: Partial<DeviceInfoModel>) =>
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), tester))
const openJob = (jobType: ProfileType, Configuration: DeviceConfigurationType = LL) =>
  setCurrentProfile({ ...CurrentProfile, ProfileType: jobType, Configuration })

const mm = { FiberDeviceType: FiberDeviceType.MM }
const mpo = { FiberDeviceType: FiberDeviceType.MPO }
const lite = { CopperDeviceType: CopperDeviceType.COPPER_LITE }
const poe = { CopperDeviceType: CopperDeviceType.COPPER_POE }

test.each([
  ['a loop for a loopback job', mm, ProfileType.MMF, LL, loop, true],
  ['two ends for a loopback job', mm, ProfileType.MMF, LL, dual, false],
  ['no cable yet', mm, ProfileType.MMF, LL, NOTHING_UNKNOWN, false],
  ['only the tester asked about', mm, ProfileType.MMF, LL, undefined, true],
  ['a loop for a dual-ended job', mm, ProfileType.MMF, DEUD, loop, false],
  ['two ends for a bidirectional job', mm, ProfileType.MMF, DEBD, dual, true],
  ['a multimode tester in a single-mode job', mm, ProfileType.SMF, LL, loop, false],
  ['an MPO tester', mpo, ProfileType.MPOF, LL, dual, true],
  ['a PoE tester in a plain copper job', poe, ProfileType.LPCU, LL, dual, true],
  ['a plain copper tester in a PoE job', lite, ProfileType.CUPOE, LL, undefined, false],
  ['no tester', {}, ProfileType.MMF, LL, undefined, false],
])('%s', (_, tester, jobType, configuration, connection, expected) => {
  connect(tester)
  openJob(jobType, configuration)
  expect(validateDeviceAndConfig(CurrentProfile, connection)).toBe(expected)
})

describe('a reference of a loop', () => {
  const inBrowser = { ...mm, SerialNumber: '', Name: 'MM-7', CalibrationDate: 1_710_000_000 }
  beforeEach(() => {
    openJob(ProfileType.MMF, LL)
    connect({ ...inBrowser, MacAddress: 'page 1' })
    const { JumperMethod } = CurrentProfile
    setOwnReference({ NearMeasurement: {}, ReferenceSetup: SelectedSetup.LL, JumperMethod })
  })

  test.each<[string, object, DeviceConfigurationType, boolean]>([
    ['its tester under another address', { ...inBrowser, MacAddress: 'page 2' }, LL, true],
    ['another tester of the kind', { ...inBrowser, Name: 'MM-8' }, LL, false],
    [
      'its tester with a new calibration',
      { ...inBrowser, CalibrationDate: 1_720_000_000 },
      LL,
      false,
    ],
    ['a link', inBrowser, DEUD, false],
    ['no tester', {}, LL, false],
  ])('for %s', (_, tester, configuration, expected) => {
    connect(tester)
    openJob(ProfileType.MMF, configuration)
    expect(checkIfSetrefDone(CurrentProfile)).toBe(expected)
  })
})

test.each([
  ['the one of the reference', 'NoXMM-2000001', 'NoXMM-2000001', true],
  ['another one', 'NoXMM-2000001', 'NoXMM-2000002', false],
  ['one that does not tell its number', 'NoXMM-2000001', 'NoXMM-\0\0\0\0\0\0\0', true],
  ['one that did not tell it then', 'NoXMM-\0\0\0\0\0\0\0', 'NoXMM-2000001', true],
])('a reference of a link counts with this tester at the far end: %s', (_, then, now, expected) => {
  connect(mm)
  openJob(ProfileType.MMF, DEUD)
  setOwnReference({ NearMeasurement: {}, FarMeasurement: { Serial_Number: then } })
  expect(findReference(CurrentProfile, now) !== undefined).toBe(expected)
})

test.each([
  ['the same versions', ['4.1.46', '4.2.28'], [' 4.1.46 ', '4.2.28'], true],
  ['another radio', ['4.1.46', '4.2.28'], ['4.1.46', '4.2.27'], false],
  ['two unknown radios', ['4.1.46', ''], ['4.1.46', ''], false],
  ['nothing known', [], [], false],
])('two testers with %s', (_, near, far, isMatch) => {
  const versions = ([STM_Version, NRF_Version]: string[]) => ({ STM_Version, NRF_Version })
  expect(areNoxelFirmwareVersionsMatching(versions(near), versions(far))).toBe(isMatch)
})

test('the explanation names the connected tester, the job and the chosen set-up', () => {
  connect(mm)
  openJob(ProfileType.MMF, DEUD)
  expect(prepareDeviceAndConfigAlertMessage(CurrentProfile, SelectedSetup.LL)).toBe(
    [
      '**Device Type:** MM Device',
      '**Job Type:** MM Fiber Certification',
      '',
      '**Current Selection :** Loopback',
      '**Project Configuration :** Dual Ended Unidirection',
      '',
      'Current Selection : Loopback. Project Configuration : Dual Ended Unidirection. Please change the project configuration to Loopback before starting the test.',
    ].join('\n'),
  )
  connect(poe)
  expect(prepareDeviceAndConfigAlertMessage(CurrentProfile, SelectedSetup.DE)).toMatch(
    /^\*\*Device Type:\*\* Copper \+ POE\n.*MM Fiber/,
  )
  openJob(ProfileType.LPCU)
  expect(
    prepareDeviceAndConfigAlertMessage(CurrentProfile, SelectedSetup.LL).split('\n'),
  ).toHaveLength(2)
})
