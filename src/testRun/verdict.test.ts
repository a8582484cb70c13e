import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ProfileType, type Status } from '../core/constants'
import { setCurrentDeviceInfo, setCurrentSettingsInfo } from '../core/current'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import { DeviceInfoModel } from '../core/records'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { type MemoryPlatform, useMemoryPlatform } from '../platform/standIns/memory'
import { takeTestedJob } from './testedJob'
import { calculateMajorityPassFailInfo } from './verdict'

let phone: MemoryPlatform

beforeEach(async () => {
  vi.useFakeTimers()
  phone = useMemoryPlatform()
  setCurrentSettingsInfo({})
  setCurrentDeviceInfo(new DeviceInfoModel())
  setCurrentProfile({ ...CurrentProfile, ProfileType: ProfileType.MMF, ISTRCON: false })
  const connected = DeviceManagerProxy().deviceConnect('AA:10:0B:FC:7A:9E')
  await vi.runAllTimersAsync()
  await connected
})
afterEach(() => vi.useRealTimers())

const run = (...statuses: Status[]) => ({
  results: statuses.map(TestResult => ({
    f1: { F1Short_MR_TestDetail: { TestResult }, F1Long_MR_TestDetail: { TestResult: 'Pass' } },
  })) as never,
})

test.each([
  ['Pass', 'testpasstone', 1],
  ['Pass*', 'testpasstone', 3],
  ['Fail*', 'testfailtone', 4],
  ['Fail', 'testfailtone', 2],
] as const)(
  '"%s", if only of one fiber, sounds and shows on the tester',
  async (status, tone, code) => {
    const graded = await calculateMajorityPassFailInfo(run('Pass', status), takeTestedJob())
    expect(graded.results.map(({ TestStatus }) => TestStatus)).toEqual(['Pass', status])
    await vi.advanceTimersByTimeAsync(800)
    expect(phone.ble.written('6600/6609')).toEqual([[code]])
    await vi.runAllTimersAsync()
    expect(phone.ble.written('6600/6609')).toEqual([[code], [9]])
    expect(phone.sound.played).toEqual([`sounds/${tone}.wav`])
  },
)

test('a reference cord has no marginal verdict, a copper job no fiber tester', async () => {
  setCurrentProfile({ ...CurrentProfile, ISTRCON: true, ProfileType: ProfileType.LPCU })
  const graded = await calculateMajorityPassFailInfo(run('Fail*'), takeTestedJob())
  expect(graded.results[0]?.TestStatus).toBe('Fail')
  await vi.runAllTimersAsync()
  expect(phone.ble.written('6600/6609')).toEqual([])
})

test('a tester that does not show the verdict is not told to end its display', async () => {
  phone.ble.respond('write 6600/6609', new Error('refused'))
  await calculateMajorityPassFailInfo(run('Pass'), takeTestedJob())
  await vi.runAllTimersAsync()
  expect(phone.ble.written('6600/6609')).toEqual([[1]])
})

test('a test without results has no verdict', async () => {
  await expect(calculateMajorityPassFailInfo({ results: [] }, takeTestedJob())).rejects.toThrow()
  await vi.runAllTimersAsync()
  expect(phone.sound.played).toEqual([])
})
