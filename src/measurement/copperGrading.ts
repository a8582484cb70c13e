import { Status } from '../core/constants'
import { readNumber } from '../core/numbers'
import type { DecimalValue, LimitModel } from '../core/records'

/** Percent by which a pair may be longer than its limit and still pass, with a mark. */
const LENGTH_TOLERANCE = 10

export type CopperLimits = Pick<
  LimitModel,
  'isLengthEnabled' | 'Length' | 'isResistanceEnabled' | 'Resistance'
>

type Limit = DecimalValue | undefined
type Values = readonly DecimalValue[]

/** A status for each value. What could not be measured meets no limit. */
export function getTestStatus_Copper(limit: Limit, values: Values, tolerance = 0): Status[] {
  const allowed = readNumber(limit) ?? Number.NaN
  return values.map(entry => {
    const value = readNumber(entry) ?? Number.NaN
    if (value <= allowed) return Status.PASS
    return value <= allowed * (1 + tolerance / 100) ? Status.PASS_BORDER : Status.FAIL
  })
}

/** The statuses of each pair's length and resistance; what has no limit passes. */
export const gradePairs = (lengths: Values, resistances: Values, limits: CopperLimits) => ({
  lengths: limits.isLengthEnabled
    ? getTestStatus_Copper(limits.Length, lengths, LENGTH_TOLERANCE)
    : lengths.map(() => Status.PASS),
  resistances: limits.isResistanceEnabled
    ? getTestStatus_Copper(limits.Resistance, resistances)
    : resistances.map(() => Status.PASS),
})

function gradeExtreme(limit: Limit, values: Values, pick: typeof Math.max, tolerance = 0): Status {
  const numbers = values.flatMap(value => readNumber(value) ?? [])
  if (numbers.length === 0 || numbers.length < values.length) return Status.FAIL
  return getTestStatus_Copper(limit, [pick(...numbers)], tolerance)[0]!
}

/**
 * The lengths that tell how short a cable is. A pair of 0 m beside longer ones would let the longest
 * cable pass; older results hold it where a pair could not be measured.
 */
export function measuredLengths<T extends DecimalValue>(lengths: readonly T[]): readonly T[] {
  const measured = lengths.filter(length => readNumber(length) !== 0)
  return measured.length > 0 ? measured : lengths
}

/** The verdict of a whole cable: its largest resistance and its shortest pair decide. */
export function copperMajorityStatusFn(
  isWiredRight: boolean,
  lengths: Values,
  resistances: Values,
  limits: CopperLimits,
): Status {
  if (!isWiredRight) return Status.FAIL
  const isTooResistive =
    limits.isResistanceEnabled &&
    gradeExtreme(limits.Resistance, resistances, Math.max) === Status.FAIL
  if (isTooResistive) return Status.FAIL
  if (!limits.isLengthEnabled) return Status.PASS
  return gradeExtreme(limits.Length, measuredLengths(lengths), Math.min, LENGTH_TOLERANCE)
}

/** Nothing calls this. The same for a wiremap that is told as patched or not; what is missing of it fails. */
export const copperResultStatus = (
  limits: CopperLimits,
  isPatched = false,
  lengths: Values = [],
  resistances: Values = [],
): Status => copperMajorityStatusFn(isPatched, lengths, resistances, limits)
