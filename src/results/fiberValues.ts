// What the record of a fiber result says. Its wavelengths, and whether it lacks a reference, are asked
// of MPO results, too.
import { DeviceConfigurationType, Status, TestOptionType } from '../core/constants'
import { getJobWavelengths, isMultimodeJob } from '../core/kinds'
import {
  type AnyTestResult,
  isMPOResult,
  type MPOTestResult,
  type TestDataInfoModel,
  type TestResultModel,
} from '../core/records'
import { readDecimal } from '../i18n/decimals'
import { decibels, lengthOf, type MeasuredValue } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { formatString } from '../i18n/texts'
import type { Side } from '../measurement/formulas'
import { type Direction, directionSlots, judgeLength } from '../measurement/grading'
import { Limit_Simplex } from '../measurement/jobLimits'
import { isResultReferenced } from '../measurement/mpoReference'
import { type BySide, bothSides } from '../measurement/opticalPower'

type Measured = Pick<TestResultModel | MPOTestResult, 'DeviceInfoDetail' | 'ProjectProfileDetail'>

/** Nanometres, by the tester that measured the result. */
export function wavelengthsOf(result: Measured): BySide<number | undefined> {
  const { DeviceInfoDetail: tester, ProjectProfileDetail: job } = result
  const [short, long] = getJobWavelengths(job, tester)
  return { short, long }
}

/** Such as "Margin 850 nm". */
export function marginLabels(result: Measured): BySide<string> {
  const { MARGIN850, MARGIN1300, MARGI1310, MARGIN1550 } = strings.SummaryAutoTestScreen
  if (!isMultimodeJob(result.ProjectProfileDetail)) return { short: MARGI1310, long: MARGIN1550 }
  const { short, long } = wavelengthsOf(result)
  return { short: formatString(MARGIN850, short), long: formatString(MARGIN1300, long) }
}

/** Whether the user went on without one. The record then has an empty one, in which a date is all. */
export function lacksReference(result: AnyTestResult): boolean {
  if (isMPOResult(result)) return !isResultReferenced(result)
  // Copper is measured without any.
  const reference = 'SetRefDetail' in result ? result.SetRefDetail : undefined
  return reference != null && Object.keys(reference.NearMeasurement ?? {}).length === 0
}

/** What belongs beside the verdict of a result, wherever that is read; usually nothing. */
export const reservationOf = (result: AnyTestResult): string | undefined =>
  lacksReference(result) ? strings.SetReference.MISSINGSETREFTITLE : undefined

/** Marked when it is too long for its application. */
export function linkLength(result: TestResultModel): MeasuredValue {
  const isTooLong = judgeLength(result)?.status === Status.FAIL
  return { ...lengthOf(result.Length), status: isTooLong ? Status.FAIL : undefined }
}

/** One direction at one wavelength. */
export interface FiberLossCell {
  result: Status | ''
  loss: MeasuredValue
  limit: MeasuredValue
  margin: MeasuredValue
}

export function createLossCell(detail?: TestDataInfoModel | null): FiberLossCell {
  const { TestResult, LossData, Limit, Margin } = detail ?? {}
  const result = TestResult || ''
  const margin = readDecimal(Margin)
  // Light that never arrived leaves no margin, only the verdict.
  const isTooHigh = margin === undefined ? result === Status.FAIL : margin < 0
  const status = isTooHigh ? Status.FAIL : undefined
  return {
    result,
    loss: { ...decibels(LossData), status },
    limit: decibels(Limit),
    margin: { ...decibels(Margin), status },
  }
}

const lossAt = (result: TestResultModel, direction: Direction, side: Side): FiberLossCell =>
  createLossCell(result[directionSlots[direction][side]])

export interface FiberLossEntry extends BySide<FiberLossCell> {
  label: string
}

type Label = 'F1' | 'F2' | 'F1STAR' | 'F2STAR' | 'F1STARSTAR' | 'F2STARSTAR'
type Entries = readonly (readonly [label: Label, direction: Direction])[]

const pair: Entries = [
  ['F1', 'F1'],
  ['F2', 'F2'],
]

const entriesOf: Partial<Record<DeviceConfigurationType, Entries>> = {
  [DeviceConfigurationType.LL]: pair,
  [DeviceConfigurationType.DEUD]: pair,
  [DeviceConfigurationType.DEBD]: [
    ['F1STAR', 'F1'],
    ['F2STAR', 'F2'],
    ['F1STARSTAR', 'F11'],
    ['F2STARSTAR', 'F22'],
  ],
}

/** An entry for each direction in which the result's job measures. */
export function buildFiberLossRows(result: TestResultModel): FiberLossEntry[] {
  const { Configuration, TestOption, Limit: limit } = result.ProjectProfileDetail
  // A simplex test measures one fiber after the other, as a loop does.
  const setup = limit?.Name === Limit_Simplex ? DeviceConfigurationType.LL : Configuration
  const isOneFiber =
    setup === DeviceConfigurationType.LL && TestOption === TestOptionType.SINGLEFIBER
  const entries = (entriesOf[setup] ?? []).slice(0, isOneFiber ? 1 : undefined)
  return entries.map(([label, direction]) => ({
    label: strings.SummaryAutoTestScreen[label],
    ...bothSides(side => lossAt(result, direction, side)),
  }))
}

/** The margin that is nearest to its limit or furthest beyond it; none at all is worst. */
export function smallestMargin(result: TestResultModel, side: Side): MeasuredValue {
  const directions = Object.keys(directionSlots) as Direction[]
  const margins = directions
    .map(direction => lossAt(result, direction, side).margin)
    .filter(({ value }) => value !== undefined && value !== '')
  const worth = ({ value }: MeasuredValue) => readDecimal(value) ?? Number.NEGATIVE_INFINITY
  // A direction without light counts before one that the limit leaves open.
  const isUnmarked = ({ status }: MeasuredValue) => Number(status === undefined)
  const byWorth = (one: MeasuredValue, other: MeasuredValue) =>
    worth(one) - worth(other) || isUnmarked(one) - isUnmarked(other)
  return margins.sort(byWorth)[0] ?? decibels('-')
}
