// Whether an MPO cable passes: what its fibers say of it, each and together, and how the limits of its
// job judge that. Records hold their values as numbers or texts, with a point or a comma.
import { Status } from '../core/constants'
import { listOf } from '../core/lists'
import { readNumber } from '../core/numbers'
import type {
  AutoTestMeasurement,
  FiberPair,
  LossLimitMarginData,
  MPOFiberEntry,
  MPOFiberResult,
  TestDataInfoModel,
} from '../core/records'
import { getFinalStatus, processMeasurement } from './grading'
import type { TestedJob } from './jobLimits'

/** Without the borders that single fibers have; empty where there is nothing to judge. */
export type MPOVerdict = typeof Status.PASS | typeof Status.FAIL | ''

// Each fiber by itself

const ungraded: TestDataInfoModel = { TestResult: Status.INFO, LossData: 0, Limit: 0, Margin: 0 }
const ungradedEnd = { shortData: ungraded, longData: ungraded }
export const ungradedFiber: LossLimitMarginData = { main: ungradedEnd, remote: ungradedEnd }

/** The grades of one MPO fiber, at the connected tester and at the far one. */
export function gradeMpoFiber(
  {
    NearMeasurement: near,
    FarMeasurement: far,
    Delay = 0,
  }: Pick<MPOFiberEntry, 'NearMeasurement' | 'FarMeasurement' | 'Delay'>,
  tested: TestedJob,
): LossLimitMarginData {
  // A position without a fiber has no verdict; the fiber map tells whether one belongs there.
  const isOpen = far?.fiberCount === 0
  const gradeEnd = (measurement: AutoTestMeasurement | undefined) => {
    const graded = processMeasurement(measurement, Delay, tested)
    const settle = (detail: TestDataInfoModel = ungraded): TestDataInfoModel =>
      isOpen ? { ...detail, TestResult: Status.INFO } : { ...detail }
    return { shortData: settle(graded?.short), longData: settle(graded?.long) }
  }
  return { main: gradeEnd(near), remote: gradeEnd(far) }
}

/** Grades fibers for a run: other limits may have been in force when they were reported. */
export const reCalculateWithUpdatedLimit = <E extends MPOFiberEntry>(
  entries: readonly E[],
  tested: TestedJob,
): E[] => entries.map(entry => ({ ...entry, lossLimitMarginData: gradeMpoFiber(entry, tested) }))

// All fibers of a cable

type Fibers = readonly MPOFiberResult[] | undefined

export const getFiniteMPONumber = (value: unknown): number | undefined =>
  readNumber(typeof value === 'string' ? value.replaceAll(',', '.') : value)

const readAll = (values: readonly unknown[]): number[] =>
  values.flatMap(value => getFiniteMPONumber(value) ?? [])

/** Of an open position the record holds zeros and noise. */
export const listConnected = (fibers: Fibers): MPOFiberResult[] =>
  listOf(fibers).filter(fiber => fiber?.remoteMeasurement?.fiberCount !== 0)

/** In dB, of all fibers that arrive, in both directions. */
export function getMinimumMPOMargin(
  fibers: Fibers,
  wavelength: 'shortData' | 'longData',
): number | undefined {
  const margins = readAll(
    listConnected(fibers).flatMap(({ lossLimitMarginData: data }) => [
      data?.main?.[wavelength]?.Margin,
      data?.remote?.[wavelength]?.Margin,
    ]),
  )
  return margins.length > 0 ? Math.min(...margins) : undefined
}

/** How many ns the slowest fiber answers after the fastest; it takes two to tell. */
export function calculateMPODelaySkew(fibers: Fibers): number | undefined {
  const skews = readAll(listConnected(fibers).map(({ delaySkew }) => delaySkew))
  return skews.length > 1 ? Math.max(...skews) : undefined
}

/**
 * Metres of the longest fiber and ns of the slowest, which limits judge: a record has the smallest in
 * `Length` and `Delay`. Absent where no fiber says.
 */
export function findMPOExtent(fibers: Fibers): { length?: number; delay?: number } {
  const largest = (values: readonly unknown[]): number | undefined => {
    const numbers = readAll(values)
    return numbers.length > 0 ? Math.max(...numbers) : undefined
  }
  const connected = listConnected(fibers)
  return {
    length: largest(
      connected.map(
        ({ mainMeasurement: main, remoteMeasurement: remote }) =>
          main?.LengthMeasurement ?? remote?.LengthMeasurement,
      ),
    ),
    delay: largest(connected.map(({ delay }) => delay)),
  }
}

export function getMPOMarginStatus(margin: unknown): MPOVerdict {
  const left = getFiniteMPONumber(margin)
  if (left === undefined) return ''
  return left >= 0 ? Status.PASS : Status.FAIL
}

export function getMPOLimitStatus(
  measured: unknown,
  isEnabled: boolean | undefined,
  limit: unknown,
): MPOVerdict {
  const [value, allowed] = [getFiniteMPONumber(measured), getFiniteMPONumber(limit)]
  if (isEnabled !== true || value === undefined || allowed === undefined) return ''
  return value <= allowed ? Status.PASS : Status.FAIL
}

/** Whether every fiber of the job arrives where it should. */
export function getWiremapPassFailResult(
  fibers: readonly MPOFiberResult[],
  expected: readonly Partial<FiberPair>[] = [],
): typeof Status.PASS | typeof Status.FAIL {
  const isRight = expected.every(({ main, remote }) => {
    if (remote == null) return true
    const fiber = fibers.find(({ mainMeasurement }) => mainMeasurement.fiberCount === main)
    return fiber?.remoteMeasurement.fiberCount === remote
  })
  return isRight ? Status.PASS : Status.FAIL
}

/** Those that the cable exceeds of the limits that its job may set. A reference cord has none. */
function findExceededLimits(
  fibers: readonly MPOFiberResult[],
  { job: { Limit: limit }, cord }: TestedJob,
): Status[] {
  if (cord) return []
  const { length, delay } = findMPOExtent(fibers)
  return [
    getMPOLimitStatus(length, limit.isMPOLengthLimitEnabled, limit.MPOLengthLimit),
    getMPOLimitStatus(delay, limit.isMPODelayLimitEnabled, limit.MPODelayLimit),
    getMPOLimitStatus(
      calculateMPODelaySkew(fibers),
      limit.isMPODelaySkewLimitEnabled,
      limit.MPODelaySkewLimit,
    ),
  ].filter(status => status === Status.FAIL)
}

/**
 * The fiber map and the job's limits for the whole cable count as much as the worst fiber. A cable
 * without light has neither.
 */
export function getMPOMajorityStatus(fibers: readonly MPOFiberResult[], tested: TestedJob) {
  const { wiremapConfiguration: expected } = tested.job
  const wiremapPassFailStatus = getWiremapPassFailResult(fibers, expected)
  const states = fibers.flatMap(({ lossLimitMarginData: { main, remote } }) =>
    [main.shortData, main.longData, remote.shortData, remote.longData].map(
      detail => detail.TestResult,
    ),
  )
  const light = listConnected(fibers).length > 0 ? [] : [Status.FAIL]
  return {
    wiremapPassFailStatus,
    testStatus: getFinalStatus([
      wiremapPassFailStatus,
      ...light,
      ...findExceededLimits(fibers, tested),
      ...states,
    ]),
  }
}

/** Whether an optional limit judges anything. */
export const isConfiguredMPOLimit = (isEnabled: boolean | undefined, limit: unknown): boolean =>
  isEnabled === true && (getFiniteMPONumber(limit) ?? 0) > 0

/** Whether an optional limit may be saved: one that is off always may. */
export const isValidEnabledMPOLimit = (isEnabled: boolean | undefined, limit: unknown): boolean =>
  isEnabled !== true || isConfiguredMPOLimit(isEnabled, limit)

const says = (value: unknown, word: string): boolean =>
  String(value ?? '')
    .toLowerCase()
    .includes(word)

/** "Pass*" counts too. Reports ask it of every kind of cable. */
export const isMpoPass = (value: unknown): boolean => says(value, 'pass')

/** "Fail*" counts too. */
export const isMpoFail = (value: unknown): boolean => says(value, 'fail')
