// What the fibers of an MPO cable say of it together, and how the limits of its job judge that.
// Records hold their values as numbers or texts, with a point or a comma.
import { Status } from '../core/constants'
import { listOf } from '../core/lists'
import { readNumber } from '../core/numbers'
import type { MPOFiberResult } from '../core/records'

/** Without the borders that single fibers have; empty where there is nothing to judge. */
export type MPOVerdict = typeof Status.PASS | typeof Status.FAIL | ''

type Fibers = readonly MPOFiberResult[] | undefined

export const getFiniteMPONumber = (value: unknown): number | undefined =>
  readNumber(typeof value === 'string' ? value.replaceAll(',', '.') : value)

const readAll = (values: readonly unknown[]): number[] =>
  values.flatMap(value => getFiniteMPONumber(value) ?? [])

/** Of an open position the record holds zeros and noise. */
const listConnected = (fibers: Fibers): MPOFiberResult[] =>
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

/** "Pass*" counts too. */
export const isMpoPass = (value: unknown): boolean => says(value, 'pass')

/** "Fail*" counts too. */
export const isMpoFail = (value: unknown): boolean => says(value, 'fail')
