// The statistics read four figures of each stored result, whatever its kind.
import { listOf } from '../../core/lists'
import type { MPOFiberResult, TestResultModel } from '../../core/records'
import { getMinimumMPOMargin } from '../../measurement/mpoGrading'

/** A result has up to four margins at each wavelength: F1, F2, F11 and F22. Odd values are skipped later. */
export interface ResultFigures {
  shortMargins: readonly unknown[]
  longMargins: readonly unknown[]
  /** Metres. */
  length: unknown
  /** Of the pair with the lowest one, in ohms. */
  resistance?: number
}

type Direction = 'F1Short_MR' | 'F2Short_RM' | 'F11Short_MR' | 'F22Short_RM'
type LongDirection = 'F1Long_MR' | 'F2Long_RM' | 'F11Long_MR' | 'F22Long_RM'

/** Of a stored result, the fields that are read. */
export interface MeasuredResult
  extends Partial<Pick<TestResultModel, `${Direction | LongDirection}_TestDetail`>> {
  Length?: unknown
  Resistance?: readonly unknown[]
  fiberResults?: readonly MPOFiberResult[]
}

/** The number with which a value begins; a list counts by its first entry, and "-" is none. */
function readLeadingNumber(value: unknown): number | undefined {
  const number = typeof value === 'number' ? value : Number.parseFloat(String(value ?? ''))
  return Number.isFinite(number) ? number : undefined
}

export const readNumbers = (values: readonly unknown[]): number[] =>
  values.flatMap(value => readLeadingNumber(value) ?? [])

function smallest(values: readonly unknown[]): number | undefined {
  const numbers = readNumbers(values)
  return numbers.length > 0 ? Math.min(...numbers) : undefined
}

/** Of a fiber or copper result; a copper one has no margins. */
export const readFigures = (result: MeasuredResult): ResultFigures => ({
  shortMargins: [
    result.F1Short_MR_TestDetail?.Margin,
    result.F2Short_RM_TestDetail?.Margin,
    result.F11Short_MR_TestDetail?.Margin,
    result.F22Short_RM_TestDetail?.Margin,
  ],
  longMargins: [
    result.F1Long_MR_TestDetail?.Margin,
    result.F2Long_RM_TestDetail?.Margin,
    result.F11Long_MR_TestDetail?.Margin,
    result.F22Long_RM_TestDetail?.Margin,
  ],
  // A link that could not be measured is stored with a length of 0.
  length: Number(result.Length) === 0 ? undefined : result.Length,
  resistance: smallest(listOf(result.Resistance)),
})

/** The worst margins and the longest of all its fibers. */
export function readMPOFigures({ fiberResults }: MeasuredResult): ResultFigures {
  const fibers = listOf(fiberResults)
  const lengths = readNumbers(
    fibers.map(
      ({ mainMeasurement, remoteMeasurement }) =>
        mainMeasurement?.LengthMeasurement ?? remoteMeasurement?.LengthMeasurement,
    ),
  )
  const longest = Math.max(0, ...lengths)
  return {
    shortMargins: [getMinimumMPOMargin(fibers, 'shortData')],
    longMargins: [getMinimumMPOMargin(fibers, 'longData')],
    length: longest > 0 ? longest : undefined,
  }
}

/** Margins of the results in one direction. */
type Margins = readonly unknown[]

/** The smallest margin of each result, of those that it has. */
export const compareMargins = (f1: Margins, f2: Margins, f11: Margins, f22: Margins): number[] =>
  f1.flatMap((margin, index) => smallest([margin, f2[index], f11[index], f22[index]]) ?? [])

/** The smaller margin of each result that has both. */
export const compareMarginsF1F2 = (f1: Margins, f2: Margins): number[] =>
  f1.flatMap((margin, index) => {
    const both = readNumbers([margin, f2[index]])
    return both.length === 2 ? Math.min(...both) : []
  })

export const compareMarginsF12 = readNumbers

/** One margin for each result. Which directions count is decided once, for all of them together. */
export function chooseMargins(results: readonly (readonly unknown[])[]): number[] {
  const direction = (index: number): Margins => results.map(margins => margins[index])
  const [f1, f2, f11, f22] = [direction(0), direction(1), direction(2), direction(3)]
  const has = (margins: Margins): boolean => margins.some(margin => margin != null)
  if (has(f11) || has(f22)) return compareMargins(f1, f2, f11, f22)
  if (!has(f1) || !has(f2)) return compareMarginsF12(has(f1) ? f1 : f2)
  // Where each fiber has a label of its own, its result has one margin alone.
  const fill = (margins: Margins, others: Margins): Margins =>
    margins.map((margin, index) => margin ?? others[index])
  return compareMarginsF1F2(fill(f1, f2), fill(f2, f1))
}
