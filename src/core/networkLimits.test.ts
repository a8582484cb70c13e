import { expect, test } from 'vitest'
import {
  calculateMPONetworkRows,
  calculateNetworkRows,
  getPassedMPONetworkNames,
  getPassedNetworkNames,
} from './networkLimits'
import type { MPOFiberResult, ProjectProfileModel } from './records'

const row = (short: string, long: string, Length = '100') => ({
  Limit_Name: '10GBASE-SR',
  Fiber_Grade: 'OM3/OM4',
  Limit_Fiber_Network_850_1310: short,
  Limit_Fiber_Network_1300_1550: long,
  Length,
})
const link = { networkType: 'OM4', lossShortWaveLength: 2, lossLongWaveLength: 3, length: 100 }

test.each([
  ['equal to its limits', row('2.0', '3.0'), link, 'Pass'],
  ['over the long limit', row('-', '3.0'), { ...link, lossLongWaveLength: 3.01 }, 'Fail'],
  ['judged by one wavelength', row('-', '3'), { ...link, lossShortWaveLength: 99 }, 'Pass'],
  ['without any limit', row('-', ''), link, 'Fail'],
  ['too long', row('2', '3'), { ...link, length: 100.1 }, 'Fail'],
  ['of no length where none is given', row('2', '3', ''), { ...link, length: 0 }, 'Pass'],
  ['without a length limit', row('2', '3', '-'), { ...link, length: 0 }, 'Fail'],
  ['without a measured loss', row('2', '3'), { ...link, lossShortWaveLength: '-' }, 'Fail'],
])('a link %s', (_, limit, measured, expected) => {
  expect(calculateNetworkRows([limit], measured)).toEqual([{ ...limit, RESULT: expected }])
})

test('only limits of the fiber grade count, and a name passes once with any of its rows', () => {
  const rows = [
    row('1', '1'),
    row('2', '3'),
    { ...row('9', '9'), Fiber_Grade: 'OS2' },
    row('9', '9'),
  ]
  const evaluated = calculateNetworkRows(rows, link)
  expect(evaluated.map(({ RESULT }) => RESULT)).toEqual(['Fail', 'Pass', 'Pass'])
  expect(getPassedNetworkNames(evaluated)).toEqual(['10GBASE-SR'])
  expect(calculateNetworkRows(rows, { ...link, networkType: 'OM5' })).toEqual([])
})

const job = (PerformanceGrade: string) => ({
  Cable: { PerformanceGrade } as ProjectProfileModel['Cable'],
})

const fiber = (main?: number, remote?: number, length = 50) =>
  ({
    mainMeasurement: { ActualLoss_ShortWaveLength: main, LengthMeasurement: length },
    remoteMeasurement: { Loss_ShortWaveLength: remote, LengthMeasurement: length / 2 },
  }) as MPOFiberResult

test.each([
  ['enough passing fibers', '2', 'OM4', [fiber(1.9, 1.8), fiber(0, 0), fiber(1, 2)], 'Pass', 2],
  ['too few passing fibers', '2', 'OM4', [fiber(1.8, 1.9), fiber(2, 1)], 'Fail', 1],
  ['a fiber without main loss', '1', 'OM4', [fiber(undefined, 0)], 'Fail', 0],
  ['a fiber of no length', '1', 'OM4', [fiber(0, 0, 0)], 'Fail', 0],
  ['a fiber beyond the reach', '1', 'OM4', [fiber(0, 0, 101)], 'Fail', 0],
  ['no required number', '-', 'OM4', [fiber(0, 0)], 'Fail', 1],
])('an MPO link with %s', (_, RequiredFibers, grade, fiberResults, RESULT, PassingFibers) => {
  const limit = {
    LimitName: '100GBASE-SR4',
    FiberGrades: 'OM3 | OM4',
    RequiredFibers,
    MaxChannelLossDb: '1.9',
    ReachMeters: '100',
  }
  const rows = calculateMPONetworkRows([limit], { fiberResults, profileDetail: job(grade) })
  expect(rows).toEqual([{ ...limit, Limit_Name: '100GBASE-SR4', PassingFibers, RESULT }])
  expect(getPassedMPONetworkNames(rows)).toEqual(RESULT === 'Pass' ? ['100GBASE-SR4'] : [])
  // The grade must match exactly, and a job needs one.
  for (const other of ['OM', '']) {
    expect(calculateMPONetworkRows([limit], { fiberResults, profileDetail: job(other) })).toEqual(
      [],
    )
  }
})
