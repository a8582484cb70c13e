import { beforeEach, expect, test, vi } from 'vitest'
import { CopperDeviceType, UnitOptions } from '../../../core/constants'
import {
  CurrentWireMapInfo,
  getCopperWiremap,
  setCurrentDeviceInfo,
  setCurrentSettingsInfo,
} from '../../../core/current'
import { CurrentProfile, setCurrentProfile } from '../../../core/currentProfile'
import { type CopperWiremap, DeviceInfoModel } from '../../../core/records'
import { readWiremapNotification, rereadWiremap } from '../../../drivers/wiremapStatus'
import { encodeCopperWiremap } from '../../../packets/wiremap'
import { useMemoryPlatform } from '../../../platform/standIns/memory'
import { ProfileRepo } from '../../../repositories/profileRepo'
import { receiveCopperWiremap, startNotificationWireMapStatus } from '../../../tester/wiremapWatch'
import {
  isConstantWrong,
  isLengthZero,
  LearnedLengths,
  lengthOfPair,
  readCapacitances,
} from './learnedLengths'

const job = CurrentProfile
const straight = [0, 1, 2, 3, 4, 5, 6, 7]

/** The tester reports a cable, which the app takes over. */
function report(capacitances: number[]): void {
  const bytes = encodeCopperWiremap({
    status: 1,
    remoteId: 1,
    main: straight,
    remote: straight,
    short: straight.map(() => 8),
    resistances: [2, 0, 2, 0],
    capacitances,
  })
  receiveCopperWiremap(readWiremapNotification(bytes) as CopperWiremap)
}

const lengthsNow = () => getCopperWiremap(CurrentWireMapInfo).lengthData
const constants = (learned: LearnedLengths) => Object.values(learned.state.read().constants)

beforeEach(() => {
  useMemoryPlatform()
  setCurrentProfile({ ...job, Cable: { ...job.Cable, PairCombinations: '12 36 45 78' } })
  setCurrentSettingsInfo({ unitValue: UnitOptions.METER })
  setCurrentDeviceInfo(
    Object.assign(new DeviceInfoModel(), {
      IsConnected: true,
      CopperTesterON: true,
      CopperDeviceType: CopperDeviceType.COPPER_LITE_PLUS,
    }),
  )
})

test.each([
  ['metres', UnitOptions.METER, '120', [6165, 6100, 6050, 5990], [51.4, 50.8, 50.4, 49.9], '119.9'],
  ['feet', UnitOptions.FEET, '393.7', [6000, 6000, 6000, 6000], [50, 50, 50, 50], '393.7'],
])('a cable of known length teaches, in %s', (_, unitValue, known, readings, learnt, length) => {
  setCurrentSettingsInfo({ unitValue })
  const learned = new LearnedLengths()
  const leave = learned.enter()
  report(readings)
  learned.typeLength(known)
  expect(learned.measure()).toBe(true)
  expect(constants(learned)).toEqual(learnt)
  expect(lengthOfPair(readCapacitances()?.[0], learnt[0])).toBe(length)
  leave()
})

test.each([
  ['not of pairs that the job lacks', [2500, 2500, 0, 0], false],
  ['of one that it has', [2500, 0, 0, 0], true],
])('a length of 0 is told, %s', (_, readings, isTold) => {
  setCurrentProfile({ ...job, Cable: { ...job.Cable, PairCombinations: '12 36' } })
  const learned = new LearnedLengths()
  learned.enter()
  report(readings)
  learned.typeLength('50')
  learned.measure()
  expect(isLengthZero(learned.state.read().constants)).toBe(isTold)
})

test('picofarads never stand for metres: not in a test meanwhile, and nowhere afterwards', () => {
  const leave = new LearnedLengths().enter()
  report([2500, 2420, 2480, 2450])
  const tested = rereadWiremap(getCopperWiremap(CurrentWireMapInfo), CurrentProfile)
  expect(tested.lengthData).toEqual([50, 48.4, 49.6, 49])
  leave()
  expect(lengthsNow()).toEqual([50, 48.4, 49.6, 49])
})

test('saved constants are those of the job, and of the cable that is still there', async () => {
  const learned = new LearnedLengths()
  const leave = learned.enter()
  report([2500, 2500, 2500, 2500])
  learned.typeConstant('pair_1_2', '100')
  vi.spyOn(ProfileRepo, 'createProfile').mockRejectedValueOnce(new Error('disk full'))
  expect(await learned.save()).toBe(false)
  expect(learned.state.read()).toMatchObject({ news: { kind: 'notSaved' }, isSaving: false })
  expect(CurrentProfile.LengthConstants).toBeUndefined()

  expect(await learned.save()).toBe(true)
  leave()
  expect(CurrentProfile.LengthConstants).toMatchObject({ pair_1_2: 100, pair_3_6: 50 })
  expect(lengthsNow()).toEqual([25, 50, 50, 50])
})

test.each([
  ['12,35', '12.3', 12.3, false],
  ['1.2.3', '1.2', 1.2, false],
  ['0', '0', 0, true],
  // What the field had goes on counting.
  ['', '', 50, false],
  ['x', '', 50, false],
])('"%s" typed for a pair shows as "%s"', (typed, text, constant, isWrong) => {
  const learned = new LearnedLengths()
  learned.enter()()
  learned.typeConstant('pair_1_2', typed)
  const state = learned.state.read()
  expect([state.texts.pair_1_2, state.constants.pair_1_2]).toEqual([text, constant])
  expect(isConstantWrong(state.texts.pair_1_2)).toBe(isWrong)
})

test('a constant is changed in steps, and stays above 0', () => {
  const learned = new LearnedLengths()
  learned.enter()()
  learned.typeConstant('pair_1_2', '0')
  learned.raise('pair_1_2')
  expect(learned.state.read().texts.pair_1_2).toBe('0.1')
  learned.lower('pair_1_2')
  expect(learned.state.read().texts.pair_1_2).toBe('0.1')
})

test.each([
  ['a tester that measures', () => setCurrentDeviceInfo(new DeviceInfoModel())],
  // What the one before has measured is another cable.
  ['a report of the tester that came next', () => startNotificationWireMapStatus()],
])('without %s, nothing is learned', (_, change) => {
  const learned = new LearnedLengths()
  learned.enter()()
  report([2500, 2500, 2500, 2500])
  change()
  learned.typeLength('25')
  expect(learned.measure()).toBe(false)
  expect(learned.state.read().news).toEqual({
    kind: 'notMeasured',
    text: 'No wiremap data received',
  })
  expect(constants(learned)).toEqual([50, 50, 50, 50])
})
