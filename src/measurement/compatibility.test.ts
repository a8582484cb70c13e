import { expect, test } from 'vitest'
import {
  ConnectionType,
  CopperDeviceType,
  DeviceConfigurationType,
  FiberDeviceType,
  ProfileType,
  SelectedSetup,
} from '../core/constants'
import { setCurrentDeviceInfo, setSetRefDetailInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel, SetRefrenceModel } from '../core/records'
import {
  checkIfSetrefDone,
  prepareDeviceAndConfigAlertMessage,
  validateDeviceAndConfig,
} from './compatibility'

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

test('a reference counts from its time', () => {
  setSetRefDetailInfo(new SetRefrenceModel())
  expect(checkIfSetrefDone()).toBe(false)
  setSetRefDetailInfo(Object.assign(new SetRefrenceModel(), { TimeStamp: 1 }))
  expect(checkIfSetrefDone()).toBe(true)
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
