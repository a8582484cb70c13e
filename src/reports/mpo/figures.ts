// What the readings of all fibers of an MPO cable say together.
import { Status } from '../../core/constants'
import { listOf } from '../../core/lists'
import type { MPOFiberResult, MPOTestResult } from '../../core/records'
import { getMPOLimitStatus } from '../../mpo/limits'
import { findLengthLimit } from '../../results/mpoValues'
import { isMpoFail, isMpoPass, toFiniteMpoNumber } from '../values'

type Way = 'main' | 'remote'
type Slot = 'shortData' | 'longData'

/** One fiber with its names at both ends. Its values are null where nothing was measured. */
export interface MpoFiber {
  /** The remote one is empty where no light arrived. */
  names: readonly [main: string, remote: string]
  losses: Readonly<Record<Way, Readonly<Record<Slot, number | null>>>>
  limits: Readonly<Record<Way, Readonly<Record<Slot, number | null>>>>
  delay: number | null
  /** Metres. */
  length: number | null
  delaySkew: number | null
  isPass: boolean
  /** Its light does not arrive where the job says. */
  isMisled: boolean
  /** By wavelength, whether a direction fails. */
  isFail: Readonly<Record<Slot, boolean>>
}

/** "F01" */
const nameFiber = (number: number): string => `F${String(number).padStart(2, '0')}`

/** From main to remote, and back. */
const ways = ['main', 'remote'] as const
const slots = ['shortData', 'longData'] as const

/** The remote fiber for each main one; none where the map of the cable is as it should be. */
function readExpected(result: MPOTestResult): ReadonlyMap<number, number> {
  const pairs = isMpoFail(result.PortMapTestStatus)
    ? listOf(result.ProjectProfileDetail?.wiremapConfiguration)
    : []
  return new Map(pairs.map(({ main, remote }) => [main, remote]))
}

function readFiber(
  fiber: MPOFiberResult,
  index: number,
  expected: ReadonlyMap<number, number>,
): MpoFiber {
  const { lossLimitMarginData: data, mainMeasurement: main, remoteMeasurement: remote } = fiber
  const number = toFiniteMpoNumber(main?.fiberCount) ?? index + 1
  const remoteNumber = toFiniteMpoNumber(remote?.fiberCount)
  // Of an open position the record holds zeros and noise.
  const read = (value: unknown) => (remoteNumber === 0 ? null : toFiniteMpoNumber(value))
  const each = (field: 'LossData' | 'Limit') => {
    const of = (way: Way) => ({
      shortData: read(data?.[way]?.shortData?.[field]),
      longData: read(data?.[way]?.longData?.[field]),
    })
    return { main: of('main'), remote: of('remote') }
  }
  const verdictsAt = (slot: Slot) => ways.map(way => data?.[way]?.[slot]?.TestResult)
  const isFail = {
    shortData: verdictsAt('shortData').some(isMpoFail),
    longData: verdictsAt('longData').some(isMpoFail),
  }
  return {
    names: [nameFiber(number), remoteNumber ? nameFiber(remoteNumber) : ''],
    losses: each('LossData'),
    limits: each('Limit'),
    delay: read(fiber.delay),
    length: read(main?.LengthMeasurement ?? remote?.LengthMeasurement),
    delaySkew: read(fiber.delaySkew),
    isPass: !isFail.shortData && !isFail.longData && slots.flatMap(verdictsAt).some(isMpoPass),
    isMisled: (expected.get(number) ?? remoteNumber) !== remoteNumber,
    isFail,
  }
}

/** A value of the whole cable beside its limit. */
export interface JudgedLoss {
  value: number | null
  limit: number | null
  /** What is left to the limit. */
  margin: number | null
  /** The fiber that it was measured on. */
  fiber?: string
  status?: Status
}

function judgeLoss(value: number | null, limit: number | null, fiber?: string): JudgedLoss {
  if (value === null || limit === null) return { value, limit, margin: null, fiber }
  // Without the noise of an average: 0.1 is not beyond 0.1.
  const margin = Number((limit - value).toFixed(6))
  return { value, limit, margin, fiber, status: margin < 0 ? Status.FAIL : Status.PASS }
}

const known = (values: readonly (number | null)[]): number[] =>
  values.filter(value => value !== null)

const largest = (values: readonly (number | null)[]): number | null =>
  known(values).reduce<number | null>((most, value) => Math.max(most ?? value, value), null)

const average = (values: readonly number[]): number | null =>
  values.length > 0 ? values.reduce((sum, value) => sum + value, 0) / values.length : null

export type MpoReportStatistics = ReturnType<typeof readMpoStatistics>

export function readMpoStatistics(result: MPOTestResult) {
  const expected = readExpected(result)
  const fibers = listOf(result.fiberResults).map((fiber, index) =>
    readFiber(fiber, index, expected),
  )
  const at = (field: 'losses' | 'limits', slot: Slot) =>
    fibers.flatMap(fiber => ways.map(way => fiber[field][way][slot]))
  const limits = {
    shortData: largest(at('limits', 'shortData')),
    longData: largest(at('limits', 'longData')),
  }
  const averageOf = (slot: Slot) => judgeLoss(average(known(at('losses', slot))), limits[slot])
  /** The first of equal ones. */
  const worstOf = (way: Way): JudgedLoss => {
    const losses = fibers.flatMap(({ names: [name], losses, limits }) =>
      slots.map(slot => judgeLoss(losses[way][slot], limits[way][slot], name)),
    )
    const worst = largest(losses.map(({ value }) => value))
    return losses.find(({ value }) => value !== null && value === worst) ?? judgeLoss(null, null)
  }

  const skew = largest(fibers.map(({ delaySkew }) => delaySkew))
  const limit = result.ProjectProfileDetail?.Limit
  const enabled = (isEnabled: boolean | undefined, value: unknown) =>
    isEnabled ? toFiniteMpoNumber(value) : null
  const skewLimit = enabled(limit?.isMPODelaySkewLimitEnabled, limit?.MPODelaySkewLimit)
  return {
    fibers,
    limits,
    averageShort: averageOf('shortData'),
    averageLong: averageOf('longData'),
    worstMain: worstOf('main'),
    worstRemote: worstOf('remote'),
    /** Metres. */
    lengthLimit: findLengthLimit(result) ?? null,
    delayLimit: enabled(limit?.isMPODelayLimitEnabled, limit?.MPODelayLimit),
    /** In whole percent. */
    passRate: Math.round(
      (100 * fibers.filter(({ isPass }) => isPass).length) / Math.max(1, fibers.length),
    ),
    worstDelaySkew: {
      value: skew,
      limit: skewLimit,
      fiber: fibers.find(({ delaySkew }) => skew !== null && delaySkew === skew)?.names[0],
      status: getMPOLimitStatus(skew, skewLimit !== null, skewLimit) || undefined,
    },
  }
}
