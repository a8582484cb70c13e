import { expect, test } from 'vitest'
import { ProfileLimit_Type } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import type { LimitModel, MPOFiberResult, MPOTestResult } from '../../core/records'
import { setApplicationLimits } from '../../measurement/jobLimits'
import { readMPOCable } from './mpoValues'

/** With so much margin at the main end, and so many ns behind the fastest fiber. */
const fiber = (Margin: number | string, delaySkew: number, fiberCount = 1) => {
  const data = { shortData: { Margin }, longData: { Margin: '-' } }
  const remoteMeasurement = { fiberCount }
  return { lossLimitMarginData: { main: data, remote: data }, delaySkew, remoteMeasurement }
}

const read = (
  fibers: object[],
  limit: Partial<LimitModel> = {},
  polarityType?: string,
  Type: ProfileLimit_Type = ProfileLimit_Type.Certification,
) => {
  const Limit = { ...CurrentProfile.Limit, ...limit }
  const ProfileLimit = { ...CurrentProfile.ProfileLimit, Type }
  const result = {
    PortMapTestStatus: 'Fail',
    Length: 120,
    Delay: 600,
    fiberResults: fibers as MPOFiberResult[],
    ProjectProfileDetail: { ...CurrentProfile, Limit, ProfileLimit, polarityType },
  } as MPOTestResult
  const cable = readMPOCable(result)
  return Object.fromEntries(
    Object.entries(cable).map(([name, { text, status }]) => [name, [text, status]]),
  )
}

test('an MPO cable is as good as its worst fiber', () => {
  expect(read([fiber('0.4', 2), fiber(-0.2, 1.5), fiber(3, 9, 0)], {}, 'POLARITY_B')).toEqual({
    polarity: ['Polarity B', 'Fail'],
    shortMargin: ['-0.20', 'Fail'],
    longMargin: ['-', undefined],
    length: ['120.00', undefined],
    delay: ['600.00', undefined],
    delaySkew: ['2.00', undefined],
  })
  expect(read([fiber(0, 2)]).shortMargin).toEqual(['0.00', 'Pass'])
})

test('a cable is too long for its application, though not for its job', () => {
  const limit = { Name: '100GBASE-PSM4', Standard: 'MSA', Type: 'OS2' }
  const application = { LimitName: limit.Name, Standard: 'MSA', FiberGrade: 'OS2' }
  const statusFor = (Length: number) => {
    setApplicationLimits([{ ...application, Length }])
    const own = { isMPOLengthLimitEnabled: true, MPOLengthLimit: '500' }
    return read([fiber(1, 0)], { ...limit, ...own }, undefined, ProfileLimit_Type.AppCertification)
      .length
  }
  expect([statusFor(119), statusFor(120)]).toEqual([
    ['120.00', 'Fail'],
    ['120.00', 'Pass'],
  ])
})

test('a cable is as long as its longest fiber', () => {
  const limits = {
    isMPOLengthLimitEnabled: true,
    MPOLengthLimit: '125',
    isMPODelayLimitEnabled: true,
    MPODelayLimit: '620',
  }
  const measured = (length: number, delay: number, fiberCount = 1) => ({
    ...fiber(1, 0, fiberCount),
    mainMeasurement: { LengthMeasurement: length },
    delay,
  })
  const open = measured(900, 4500, 0)
  expect(read([measured(120, 600), measured(130, 650), open], limits)).toMatchObject({
    length: ['130.00', 'Fail'],
    delay: ['650.00', 'Fail'],
  })
})

test('length, delay and skew are judged where the job limits them', () => {
  const limits = {
    isMPOLengthLimitEnabled: true,
    MPOLengthLimit: '120',
    isMPODelayLimitEnabled: true,
    MPODelayLimit: '599.5',
    isMPODelaySkewLimitEnabled: true,
    MPODelaySkewLimit: '1',
  }
  expect(read([fiber(1, 0), fiber(1, 1.5)], limits, 'CUSTOM')).toMatchObject({
    polarity: ['-', 'Fail'],
    length: ['120.00', 'Pass'],
    delay: ['600.00', 'Fail'],
    delaySkew: ['1.50', 'Fail'],
  })
  // One fiber alone is not behind any other.
  expect(read([fiber(1, 1.5)], limits).delaySkew).toEqual(['-', undefined])
})
