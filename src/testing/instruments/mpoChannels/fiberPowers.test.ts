import { beforeEach, expect, test } from 'vitest'
import { setCurrentDeviceInfo, setSetRefDetailInfo } from '../../../core/current'
import { DeviceInfoModel, type MPOFiberEntry } from '../../../core/records'
import { store } from '../../../core/store'
import { ungradedFiber } from '../../../measurement/mpoGrading'
import { listFiberPowers } from './fiberPowers'

/** What the list of the live fibers calls a loss depends on when it was made. */
const end = (short: number, long = short) => ({
  Power_ShortWaveLength: 10 ** (short / 10 - 3),
  Power_LongWaveLength: 10 ** (long / 10 - 3),
  Loss_ShortWaveLength: 99,
  ActualLoss_ShortWaveLength: 99,
})
/** What its length and its connectors may lose; 1550 nm has no limit. */
const limits = {
  shortData: { ...ungradedFiber.main.shortData, Limit: 0.75 },
  longData: { ...ungradedFiber.main.longData, Limit: '-' },
}
const fiber = (main: number, remote: number, near: object, far = near): MPOFiberEntry => ({
  rawData: { main: { fiber_count: main }, remote: { fiber_count: remote } },
  lossLimitMarginData: { main: limits, remote: limits },
  NearMeasurement: near,
  FarMeasurement: { ...far, fiberCount: remote },
})
const levels = (short: number, long: number, TimeStamp = 1) => ({
  ...{ Loss_ShortWaveLength: short, Loss_LongWaveLength: long, TimeStamp },
})

beforeEach(() => {
  store.dispatch({ type: 'SET_DEVICEID', payload: 'A' })
  const CALIBRATION_1310 = [{ Offset_Error: 0.5 }, { Offset_Error: 0.5 }, { Offset_Error: -0.25 }]
  const tester = { IsConnected: true, MPOTesterON: true, CALIBRATION_1310, CALIBRATION_1550: [] }
  setCurrentDeviceInfo(Object.assign(new DeviceInfoModel(), tester))
  setSetRefDetailInfo({
    A: [
      fiber(1, 1, levels(-10, -11), levels(-9, -11)),
      fiber(2, 0, levels(-70, -70)),
      fiber(3, 3, levels(-10.25, -11)),
    ],
  })
})

test('a fiber has the power that arrives, and loses what the reference had more', () => {
  const [first, , third] = [
    fiber(1, 12, end(-11), end(-10.5)),
    fiber(2, 2, end(-10)),
    fiber(3, 3, end(-9.95)),
  ]
  const short = listFiberPowers([first, third], '1310')
  expect(short).toEqual([
    {
      ...{ main: 1, remote: 12, limit: 0.75 },
      ends: {
        main: { power: -10.5, loss: 0.5, margin: 0.25 },
        remote: { power: -10, loss: 1, margin: -0.25 },
      },
    },
    // A tiny gain is noise.
    {
      ...{ main: 3, remote: 3, limit: 0.75 },
      ends: {
        main: { power: -10.2, loss: 0, margin: 0.75 },
        remote: { power: -10.2, loss: 0, margin: 0.75 },
      },
    },
  ])
  const [long] = listFiberPowers([first], '1550')
  expect(long?.ends.main).toEqual({ power: -11, loss: 0, margin: undefined })
})

test('a fiber that the reference does not hold has a power, but loses nothing', () => {
  const fibers = listFiberPowers([fiber(2, 2, end(-10)), fiber(4, 4, end(-10))], '1310')
  expect(fibers.map(({ ends }) => ends.main)).toEqual([{ power: -9.5 }, { power: -10 }])
})

test('only fibers that reach the other end are listed', () => {
  const unnamed = { NearMeasurement: end(-10), FarMeasurement: end(-10) }
  const fibers = listFiberPowers([null, fiber(2, 0, {}), undefined, unnamed], '1310')
  expect(fibers.map(({ main, remote }) => [main, remote])).toEqual([[4, 4]])
  expect(listFiberPowers(0, '1310')).toEqual([])
})
