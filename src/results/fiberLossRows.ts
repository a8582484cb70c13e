/*
 * Turns a stored fiber result into the rows of a loss table. The configuration and test option
 * select the rows, each row names the record slots of its two wavelengths, and createLossCell
 * converts every slot into numbers or "-". smallestMargin then works on the finished rows.
 */
import { DeviceConfigurationType, type Status, TestOptionType } from '../core/constants'
import { readNumber } from '../core/numbers'
import type { DecimalValue, TestDataInfoModel, TestResultModel } from '../core/records'
import type { TestResultDetailKey } from '../core/sharedConstants'
import { strings } from '../i18n/strings'

/** One direction at one wavelength; "-" where there is no value. */
export interface FiberLossCell {
  result: Status | ''
  loss: DecimalValue
  limit: DecimalValue
  margin: DecimalValue
}

export interface FiberLossEntry {
  label: string
  short: FiberLossCell
  long: FiberLossCell
}

/**
 * The ?? keeps a loss of 0 as a number; only what readNumber cannot read becomes "-". A missing
 * detail gives a cell that is empty throughout.
 */
export const createLossCell = (detail?: TestDataInfoModel): FiberLossCell => ({
  result: detail?.TestResult ?? '',
  loss: readNumber(detail?.LossData) ?? '-',
  limit: readNumber(detail?.Limit) ?? '-',
  margin: readNumber(detail?.Margin) ?? '-',
})

type Label = 'F1' | 'F2' | 'F1STAR' | 'F2STAR' | 'F1STARSTAR' | 'F2STARSTAR'
type Row = readonly [label: Label, short: TestResultDetailKey, long: TestResultDetailKey]

const there = ['F1Short_MR_TestDetail', 'F1Long_MR_TestDetail'] as const
const back = ['F2Short_RM_TestDetail', 'F2Long_RM_TestDetail'] as const
const pair: readonly Row[] = [
  ['F1', ...there],
  ['F2', ...back],
]

/**
 * A configuration without an entry here, such as SIMPLEX, ends up with no rows.
 */
const rowsOf: Partial<Record<DeviceConfigurationType, readonly Row[]>> = {
  [DeviceConfigurationType.LL]: pair,
  [DeviceConfigurationType.DEUD]: pair,
  [DeviceConfigurationType.DEBD]: [
    ['F1STAR', ...there],
    ['F2STAR', ...back],
    ['F1STARSTAR', 'F11Short_MR_TestDetail', 'F11Long_MR_TestDetail'],
    ['F2STARSTAR', 'F22Short_RM_TestDetail', 'F22Long_RM_TestDetail'],
  ],
}

/** A row for each direction in which the result's job measures. */
export function buildFiberLossRows(
  result: TestResultModel | null | undefined,
  configuration: DeviceConfigurationType,
  testOption: TestOptionType,
): FiberLossEntry[] {
  if (!result) return []
  const isOneFiber =
    configuration === DeviceConfigurationType.LL && testOption === TestOptionType.SINGLEFIBER
  // A loop over a single fiber keeps only F1. An end of undefined makes slice keep all rows.
  const rows = (rowsOf[configuration] ?? []).slice(0, isOneFiber ? 1 : undefined)
  return rows.map(([label, short, long]) => ({
    label: strings.SummaryAutoTestScreen[label],
    short: createLossCell(result[short]),
    long: createLossCell(result[long]),
  }))
}

/** The margin that is nearest to its limit; "-" without any. */
export function smallestMargin(
  rows: readonly FiberLossEntry[],
  wavelength: 'short' | 'long',
): DecimalValue {
  // An unreadable margin becomes an empty array, which flatMap drops, so "-" never reaches
  // Math.min. The length check is needed because Math.min of nothing is Infinity.
  const margins = rows.flatMap(row => readNumber(row[wavelength].margin) ?? [])
  return margins.length > 0 ? Math.min(...margins) : '-'
}
