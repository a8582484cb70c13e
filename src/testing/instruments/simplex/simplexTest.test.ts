import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { ActionFileType, DeviceConfigurationType } from '../../../core/constants'
import {
  CurrentDeviceInfo,
  setAutoTestDetailInfo,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
  setCurrentUser,
  setSimplexSetRefInfo,
} from '../../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../../core/currentProfile'
import { DeviceInfoModel, SetRefrenceModel } from '../../../core/records'
import { ToastService } from '../../../core/toastService'
import { DeviceManagerProxy } from '../../../drivers/deviceManager'
import { raiseTesterEvent } from '../../../drivers/testerEvents'
import { simplexReadingFrame } from '../../../packets/instruments'
import { type MemoryPlatform, useMemoryPlatform } from '../../../platform/standIns/memory'
import { pathOfJob } from '../../../repositories/jobFiles'
import { TestResultRepo } from '../../../repositories/testResultRepo'
import { StorageManager } from '../../../storage/storageManager'
import { SoundManager } from '../../../ui/soundManager'
import { hears, simplexTester } from './simplexFixture'
import { SimplexTest } from './simplexTest'

const READING = '6600/6646'
const original = CurrentProfile

const report = (count: number) => raiseTesterEvent('SIMPLEX_POWER_METER_READ_STATUS', hears(count))

let phone: MemoryPlatform

beforeEach(async () => {
  phone = useMemoryPlatform()
  for (const target of ['6600/6644', '6600/6645']) phone.ble.respond(`read ${target}`, [0, 0])
  phone.ble.respond(`read ${READING}`, simplexReadingFrame.encode(hears(10_000)))
  setCurrentUser({ isLocal: true })
  setCurrentSettingsInfo({})
  setAutoTestDetailInfo({})
  setCurrentDeviceInfo(simplexTester)
  setCurrentProfile({ ...original, Configuration: DeviceConfigurationType.SIMPLEX })
  const storage = new StorageManager()
  const path = pathOfJob(CurrentProfile)
  const CurrentLabel = CurrentProfile.LabelScheme.CurrentLabel
  await storage.writeFile([CurrentLabel, 'Next'], ActionFileType.LABELS, path)
  await storage.writeFile({ CurrentLabel }, ActionFileType.CURRENTLABEL, path)
  await DeviceManagerProxy().deviceConnect('A')
})
afterEach(() => vi.restoreAllMocks())

const running = ({ powerMeter, lightSource }: SimplexTest) =>
  [powerMeter, lightSource].map(({ state }) => state.read().running !== null)
const runOf = (simplex: SimplexTest) => simplex.state.read().run
const settle = (simplex: SimplexTest) =>
  vi.waitFor(() => expect(['referring', 'saving']).not.toContain(runOf(simplex)))

/** Its power meter runs already, and its reference is taken. */
async function openTest(): Promise<SimplexTest & { leave: () => void }> {
  phone.ble.respond('read 6600/6645', [1, 3])
  const simplex = new SimplexTest()
  const leave = simplex.enter()
  onTestFinished(leave)
  await vi.waitFor(() => expect(running(simplex)).toEqual([true, false]))
  report(10_000)
  simplex.send('refer')
  simplex.send('confirm')
  await settle(simplex)
  expect(runOf(simplex)).toBe('referenceShown')
  simplex.send('dismiss')
  report(9000)
  return Object.assign(simplex, { leave })
}

const readStored = () =>
  TestResultRepo.getAllTestResultDataByProjectAndProfile(
    original.Project.Name,
    original.ProfileName,
  )

function listen() {
  const toasts = vi.spyOn(ToastService, 'show')
  const pass = vi.spyOn(SoundManager.prototype, 'resultPassSound')
  const fail = vi.spyOn(SoundManager.prototype, 'resultFailSound')
  return () => [toasts.mock.lastCall?.[1], pass.mock.calls.length, fail.mock.calls.length]
}

test('a result is saved as it is shown, with a tone for its verdict', async () => {
  const simplex = await openTest()
  simplex.changeLength('85.04')
  const heard = listen()
  simplex.send('save')
  await settle(simplex)
  expect(heard()).toEqual(['success', 1, 0])
  expect(CurrentProfile.LabelScheme.CurrentLabel).toBe('Next')
  expect(await readStored()).toMatchObject([
    {
      Id: original.LabelScheme.CurrentLabel,
      TestStatus: 'Pass',
      Length: 85,
      Delay: '',
      MainDeviceData: { Serial_Number: 'M1' },
      ProjectProfileDetail: { TestOption: 'Single Fiber', Limit: { Name: 'Simplex' } },
      F1Short_MR_TestDetail: { LossData: '0.46', TestResult: 'Pass' },
    },
  ])
  // It tells the app whose the reference is, and has no place in a stored file.
  expect(JSON.stringify(await readStored())).not.toContain('TakenBy')
})

test('a double tap saves one result, although the tester goes on measuring', async () => {
  const simplex = await openTest()
  simplex.changeLength('85')
  simplex.send('save')
  await settle(simplex)
  report(9000)
  report(9000)
  simplex.send('save')
  await settle(simplex)
  expect(await readStored()).toHaveLength(1)
  expect(CurrentProfile.LabelScheme.CurrentLabel).toBe('Next')
})

test('the next result waits until the tester has measured again', async () => {
  const simplex = await openTest()
  simplex.changeLength('85')
  const save = async () => {
    await vi.waitFor(() => expect(runOf(simplex)).toBe('idle'), { timeout: 2000 })
    simplex.send('save')
    await settle(simplex)
  }
  await save()
  await save()
  expect([runOf(simplex), await readStored()]).toEqual(['noData', [expect.anything()]])
  simplex.send('dismiss')
  report(9000)
  report(9000)
  await save()
  expect(await readStored()).toHaveLength(2)
})

test('after the last label the user is asked before the first one gets another result', async () => {
  const simplex = await openTest()
  simplex.changeLength('85')
  const save = async () => {
    await vi.waitFor(() => expect(runOf(simplex)).toBe('idle'), { timeout: 2000 })
    report(9000)
    report(9000)
    simplex.send('save')
    await settle(simplex)
  }
  await save()
  await save()
  await save()
  expect([runOf(simplex), (await readStored()).length]).toEqual(['confirmingRepeat', 2])
  simplex.send('confirm')
  await settle(simplex)
  expect([runOf(simplex), (await readStored()).length]).toEqual(['saved', 3])
})

test('a verdict does not outlast the readings, and the tester is asked why they end', async () => {
  const simplex = await openTest()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  report(9000)
  report(9000)
  phone.ble.respond('read 6600/6645', [0, 0])
  vi.advanceTimersByTime(29_000)
  expect(simplex.meter.measured.read()).not.toBeNull()
  vi.advanceTimersByTime(2000)
  expect([simplex.meter.measured.read(), simplex.meter.isFlowing.read()]).toEqual([null, false])
  vi.useRealTimers()
  await vi.waitFor(() => expect(running(simplex)).toEqual([false, false]))
})

test('without a reference a result says that nothing was graded', async () => {
  const simplex = await openTest()
  setSimplexSetRefInfo(new SetRefrenceModel())
  report(9000)
  report(9000)
  simplex.changeLength('85')
  simplex.send('save')
  await settle(simplex)
  expect(await readStored()).toMatchObject([
    {
      TestStatus: 'Info',
      Networks: [],
      F1Short_MR_TestDetail: { TestResult: '', LossData: '-', Margin: '-' },
    },
  ])
})

test('a save that is refused says so, plays no tone and can be tried again', async () => {
  const simplex = await openTest()
  simplex.changeLength('85')
  const heard = listen()
  vi.spyOn(phone.files, 'apply').mockRejectedValueOnce(new Error('full'))
  simplex.send('save')
  await settle(simplex)
  expect([runOf(simplex), ...heard()]).toEqual(['idle', 'error', 0, 0])
  expect(await readStored()).toEqual([])
  simplex.send('save')
  await settle(simplex)
  expect(heard()).toEqual(['success', 1, 0])
})

test.each(['', '0', '-3', 'x'])('nothing is saved for a fiber of the length "%s"', async length => {
  const simplex = await openTest()
  simplex.changeLength(length)
  simplex.send('save')
  await settle(simplex)
  expect([runOf(simplex), await readStored()]).toEqual(['lengthInvalid', []])
})

test('a lost tester is shown as off, and what it has measured can still be saved', async () => {
  const simplex = await openTest()
  simplex.changeLength('85')
  setCurrentDeviceInfo({ ...new DeviceInfoModel(), IsConnected: false })
  simplex.leave()
  expect([running(simplex), simplex.meter.isFlowing.read()]).toEqual([[false, false], false])
  simplex.send('save')
  await settle(simplex)
  expect(await readStored()).toMatchObject([{ MainDeviceData: { Serial_Number: 'M1' } }])
})

test('another tester begins without what the one before has measured', async () => {
  const simplex = await openTest()
  simplex.leave()
  setCurrentDeviceInfo({ ...CurrentDeviceInfo, MacAddress: 'B', SerialNumber: 'M2' })
  onTestFinished(simplex.enter())
  expect(simplex.meter.measured.read()).toBeNull()
})
