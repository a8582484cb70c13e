import { beforeEach, describe, expect, test, vi } from 'vitest'
import { calibratedAt, mpoAnswers } from '../ble/scriptedMpoTester'
import { DeviceRole, FiberDeviceType, ProfileType } from '../core/constants'
import {
  CalibrationDetailInfo,
  CurrentDeviceInfo,
  CurrentWireMapInfo,
  setSetRefDetailInfo,
} from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import type { MPOFiberEntry, ProjectProfileModel } from '../core/records'
import { store } from '../core/store'
import { getMPODeviceSetRefData } from '../measurement/mpoReference'
import { deviceTypeFrame, encodeVersion } from '../packets/deviceInfo'
import { decodeMpoWiremapCommand } from '../packets/mpo'
import { encodeDualEndedData } from '../packets/testData'
import type { ScriptedAnswer } from '../platform/standIns/bleScripted'
import {
  central,
  connect,
  peripheral,
  referenceReading,
  script,
  setUpRadio,
  toasts,
} from './connectFixture'
// Loading it late would take longer than the clock of the tests.
import './connectMpo'
import { connection } from './connection'
import { connectTester } from './connectTester'
import { readAdapter } from './mpoStream'
import { getTesterContext, tellHalfCalibrated } from './testerContext'
import { kindOfPeripheral } from './testerKinds'
import { noteUnfinished } from './unfinishedCalibration'

vi.mock('../core/constants', async original => ({
  ...(await original<object>()),
  isMPOFeatureEnabled: true,
}))

setUpRadio()

const mpo = peripheral('MPO-3', FiberDeviceType.MPO, 70)

const useJob = (adapterType: number, changes: Partial<ProjectProfileModel> = {}): void =>
  setCurrentProfile({ ...CurrentProfile, ProfileType: ProfileType.MPOF, adapterType, ...changes })

/** How many fibers the tester was told to read, each time. */
const commanded = () =>
  central.written('8800/8821').map(bytes => decodeMpoWiremapCommand(bytes!).number_of_fiber)

beforeEach(() => {
  script(mpoAnswers)
  useJob(12)
})

test('a main tester is identified with all its channels, and reads the fibers of the job', async () => {
  await connect(mpo)
  expect(toasts).toEqual([])
  expect(connection.read()).toEqual({ phase: 'idle' })
  expect(CurrentDeviceInfo).toMatchObject({
    IsConnected: true,
    MPOTesterON: true,
    CopperTesterON: false,
    Name: 'MPO-3',
    Model: 'MPO Tester',
    FiberDeviceType: FiberDeviceType.MPO,
    Responsivity_W1: 0.25,
    Responsivity_W2: 0.5,
    CALIBRATION_850: 0,
    CalibrationDate: 1_750_000_032,
  })
  // The next job may have more fibers than this one.
  const rows = CurrentDeviceInfo.CALIBRATION_1550 as object[]
  expect([rows.length, rows[31]]).toEqual([32, expect.objectContaining({ Offset_Error: -1.5 })])
  expect(CalibrationDetailInfo.Calibration_1550).toEqual(rows)
  expect(store.getState().fiberDeviceWireMap).toMatchObject({ deviceRole: DeviceRole.Main })
  expect(CurrentWireMapInfo).toEqual([])

  const listened = central.calls.filter(({ operation }) => operation === 'startNotification')
  expect(listened.map(({ target }) => target)).not.toContain('8800/8822')
  const last = central.calls.filter(({ target }) => target?.startsWith('8800/882')).slice(-2)
  expect(last).toMatchObject([
    { operation: 'startNotification', target: '8800/8823' },
    { operation: 'write', target: '8800/8821' },
  ])
  expect(commanded()).toEqual([12])
})

test('a remote tester only listens', async () => {
  script({ '180A/7710': [DeviceRole.Remote] })
  await connect(mpo)
  useJob(24)
  await vi.advanceTimersByTimeAsync(5000)
  expect(CurrentDeviceInfo.IsConnected).toBe(true)
  expect(store.getState().fiberDeviceWireMap.deviceRole).toBe(DeviceRole.Remote)
  expect(central.calls.map(({ target }) => target)).toContain('8800/8823')
  expect(commanded()).toEqual([])
})

test('a main tester follows the job in use, also after a refusal, until it is gone', async () => {
  await connect(mpo)
  useJob(24)
  await vi.advanceTimersByTimeAsync(100)
  // Another label, and a job for other testers: the fibers stay the same.
  useJob(24, { ProfileName: 'Other' })
  setCurrentProfile({ ...CurrentProfile, ProfileType: ProfileType.MMF, adapterType: undefined })
  await vi.advanceTimersByTimeAsync(5000)
  expect(commanded()).toEqual([12, 24])

  central.respond('write 8800/8821', new Error('busy'))
  useJob(8)
  await vi.advanceTimersByTimeAsync(500)
  central.respond('write 8800/8821', undefined)
  useJob(16)
  await vi.advanceTimersByTimeAsync(5000)
  expect(commanded()).toEqual([12, 24, 8, 16])

  central.drop(mpo.id)
  useJob(32)
  await vi.advanceTimersByTimeAsync(5000)
  expect(commanded()).toHaveLength(4)
})

test('another adapter is read for a while, then again that of the job', async () => {
  await connect(mpo)
  const end = readAdapter(24)
  await vi.advanceTimersByTimeAsync(100)
  end()
  await vi.advanceTimersByTimeAsync(100)
  readAdapter(12)()
  await vi.advanceTimersByTimeAsync(100)
  expect(commanded()).toEqual([12, 24, 12])
})

test('a channel is asked twice; without an answer it has no calibration, and the others have', async () => {
  let asked = 0
  central.respond('read 180A/7762', () =>
    ++asked === 1 ? new Error('busy') : mpoAnswers['180A/7762'],
  )
  script({ '180A/7764': 'silence' })
  await connect(mpo)
  expect(CurrentDeviceInfo.IsConnected).toBe(true)
  const rows = CurrentDeviceInfo.CALIBRATION_1310 as { Offset_Error: number }[]
  expect(rows.slice(0, 6).map(row => row.Offset_Error)).toEqual([-1, -1, -1, -1, 0, -1])
  expect(rows[4]).toMatchObject({ Calibration_Timestamp: 0, Calibration_WaveLength: 1310 })
})

test('a half calibrated tester is told as such at each connect, until all of it is newer', async () => {
  const isTold = async () => {
    tellHalfCalibrated()
    await connect(mpo)
    return getTesterContext().halfCalibrated === mpo.id
  }
  expect(await isTold()).toBe(false)
  await noteUnfinished([
    { channelNumber: 1, wavelength: 1310 },
    { channelNumber: 2, wavelength: 1550 },
  ])
  const now = Math.floor(Date.now() / 1000)
  expect([await isTold(), await isTold()]).toEqual([true, true])
  script({ '180A/7760': calibratedAt(now) })
  expect(await isTold()).toBe(true)
  script({ '180A/7761': calibratedAt(now) })
  expect(await isTold()).toBe(false)
  // By then nothing is left of it.
  script(mpoAnswers)
  expect(await isTold()).toBe(false)
})

test('nobody waits for minutes until all channels have been silent', async () => {
  const silent = Object.keys(mpoAnswers).filter(target => /^180A\/77[67]/.test(target))
  script(Object.fromEntries(silent.slice(12).map(target => [target, 'silence'])))
  void connect(mpo, 0)
  await vi.advanceTimersByTimeAsync(30_000)
  expect([connection.read().phase, CurrentDeviceInfo.IsConnected]).toEqual(['idle', true])
  const rows = CurrentDeviceInfo.CALIBRATION_1310 as { Offset_Error: number }[]
  expect([rows.length, rows[11]!.Offset_Error, rows[12]!.Offset_Error]).toEqual([32, -1, 0])
})

test.each([
  ['4.1.21', { phase: 'unsupportedRadio', version: '4.1.21' }, false],
  ['4.2.00', { phase: 'idle' }, true],
])('a radio of version %s leads to %j', async (version, state, isConnected) => {
  script({ '180A/2A28': encodeVersion(version) })
  await connect(mpo)
  expect(connection.read()).toEqual(state)
  expect(CurrentDeviceInfo.IsConnected).toBe(isConnected)
  expect(await central.connectedPeripherals()).toHaveLength(isConnected ? 1 : 0)
  expect(toasts).toEqual([])
})

test('a tester that the radio holds on to is forgotten all the same', async () => {
  script({ '180A/2A28': encodeVersion('4.1.21') })
  central.respond('disconnect', new Error('busy'))
  await connect(mpo)
  expect(central.calls).toContainEqual({ operation: 'remove', peripheral: mpo.id })
  expect(connection.read().phase).toBe('unsupportedRadio')
  expect(store.getState().bleConnectInfo.bleConnectInfo).toBe('')
})

test('one that is no MPO tester after all is let go', async () => {
  script({ '8800/8820': deviceTypeFrame.encode({ type: FiberDeviceType.SM }) })
  await connect(mpo)
  expect(toasts).toHaveLength(1)
  expect(CurrentDeviceInfo.IsConnected).toBe(false)
})

test('a browser hides what it is: it is asked for its type', async () => {
  const hidden = { ...mpo, advertising: { localName: 'LAB 1', serviceUUIDs: ['5500'] } }
  await connect(hidden)
  expect(CurrentDeviceInfo).toMatchObject({ IsConnected: true, Model: 'MPO Tester' })
  expect(kindOfPeripheral(hidden).family).toBe('mpo')
  expect(commanded()).toEqual([12])
})

test.each([
  'retrieveServices',
  'read 180A/7706',
  'read 8800/8820',
  'read 180A/7765',
  'read 180A/7710',
  'write 180A/7730',
  'requestMtu',
  'startNotification 8800/8823',
  'write 8800/8821',
])('a link that is lost during "%s" ends the connect at once', async operation => {
  central.respond(operation, 'silence')
  const done = connectTester(mpo)
  const isAsked = () =>
    central.calls.some(call =>
      [call.operation, `${call.operation} ${call.target}`].includes(operation),
    )
  while (!isAsked()) await vi.advanceTimersByTimeAsync(20)
  central.drop(mpo.id)
  await vi.advanceTimersByTimeAsync(0)
  await done
  expect(toasts).toEqual(['Device is not connected. please try again.'])
  expect(connection.read()).toEqual({ phase: 'idle' })
  expect(CurrentDeviceInfo).toMatchObject({ IsConnected: false, MPOTesterON: false })
  expect(store.getState().bleConnectInfo.bleConnectInfo).toBe('')
})

describe('the reference of an MPO tester', () => {
  const dated = encodeDualEndedData(referenceReading)
  const known = (): MPOFiberEntry[] => getMPODeviceSetRefData(store.getState().devicesInfo.deviceId)
  const timesOf = (entries: MPOFiberEntry[]) => entries.map(entry => entry.TimeStamp)
  const take = (...times: number[]) => {
    const entries = times.map(TimeStamp => ({ TimeStamp }))
    setSetRefDetailInfo({ [store.getState().devicesInfo.deviceId]: entries })
  }

  test.each<[string, ScriptedAnswer, before: number[], after: number[]]>([
    ['is the one that it took by itself', dated, [], [referenceReading.timeStamp]],
    ['stays when it is of all fibers', dated, [1, 2], [1, 2]],
    ['is a newer one of its own', dated, [2], [referenceReading.timeStamp]],
    ['stays when the tester has taken none', dated.map(() => 0), [2], [2]],
    ['stays when that of the tester cannot be read', new Error('refused'), [1, 2], [1, 2]],
  ])('%s', async (_, answer, before, after) => {
    await connect(mpo)
    take(...before)
    script({ '6600/6611': answer })
    // A browser gives it another address.
    await connect({ ...mpo, id: 'other' })
    expect(CurrentDeviceInfo.IsConnected).toBe(true)
    expect(timesOf(known())).toEqual(after)
  })

  test.each<[string, ScriptedAnswer]>([
    ['after a new calibration', calibratedAt(1_780_000_000)],
    ['while the calibration of a fiber cannot be read', new Error('busy')],
  ])('does not count %s', async (_, answer) => {
    await connect(mpo)
    take(1, 2)
    script({ '180A/7761': answer })
    await connect(mpo)
    expect([CurrentDeviceInfo.IsConnected, known()]).toEqual([true, []])
  })
})
