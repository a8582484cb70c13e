// What the readings of all fibers of an MPO cable say together.
import { Status } from '../../core/constants'
import type { MPOTestResult } from '../../core/records'
import { getMPOLimitStatus } from '../../measurement/mpoGrading'
import {
  type FiberFigures,
  readFibers,
  type Slot,
  slots,
  type Way,
  ways,
} from '../../results/mpo/fiberFigures'
import { findLengthLimit } from '../../results/mpo/mpoValues'
import { toFiniteMpoNumber } from '../values'

/** One fiber with its names at both ends. */
export interface MpoFiber extends FiberFigures {
  /** The remote one is empty where no light arrived. */
  names: readonly [main: string, remote: string]
}

/** "F01" */
const nameFiber = (number: number): string => `F${String(number).padStart(2, '0')}`

const addNames = (fiber: FiberFigures): MpoFiber => ({
  ...fiber,
  names: [nameFiber(fiber.main), fiber.remote ? nameFiber(fiber.remote) : ''],
})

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
  const fibers = readFibers(result).map(addNames)
  // A smaller cable leaves positions of the adapter open, where no fiber could pass.
  const tested = fibers.filter(({ isDark, isMisled }) => !isDark || isMisled)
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
    testedCount: tested.length,
    /** In whole percent. */
    passRate: Math.round(
      (100 * tested.filter(({ isPass }) => isPass).length) / Math.max(1, tested.length),
    ),
    worstDelaySkew: {
      value: skew,
      limit: skewLimit,
      fiber: fibers.find(({ delaySkew }) => skew !== null && delaySkew === skew)?.names[0],
      status: getMPOLimitStatus(skew, skewLimit !== null, skewLimit) || undefined,
    },
  }
}
