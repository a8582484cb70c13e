// From margins to verdicts.
import { ProfileLimit_Type, Status } from '../core/constants'
import { readNumber } from '../core/numbers'
import type {
  AutoTestMeasurement,
  MPOTestResult,
  TestDataInfoModel,
  TestResultModel,
} from '../core/records'
import { readDecimal } from '../i18n/decimals'
import { bleFormula } from './formulas'
import {
  getCordLimits,
  getJobLimits,
  getMaximumLength,
  getProfileLimitType,
  hasCordLimits,
  type TestedJob,
} from './jobLimits'
import { type BySide, bothSides } from './opticalPower'

/** The detail records of a fiber result, one for each direction and wavelength, in order. */
export const TEST_RESULT_DETAIL_KEYS = [
  'F1Short_MR_TestDetail',
  'F1Long_MR_TestDetail',
  'F2Short_RM_TestDetail',
  'F2Long_RM_TestDetail',
  'F11Short_MR_TestDetail',
  'F11Long_MR_TestDetail',
  'F22Short_RM_TestDetail',
  'F22Long_RM_TestDetail',
] as const
type TestResultDetailKey = (typeof TEST_RESULT_DETAIL_KEYS)[number]

/** Half the width in dB of the band in which measuring uncertainty could turn the verdict. */
const BORDER = 0.1

/** Margins are compared as computed, never rounded. */
function bandOf(margin: number): Status {
  if (margin >= BORDER) return Status.PASS
  if (margin >= 0) return Status.PASS_BORDER
  return margin > -BORDER ? Status.FAIL_BORDER : Status.FAIL
}

export const isPassed = (status: string | undefined): boolean =>
  status === Status.PASS || status === Status.PASS_BORDER

/** Both in metres. Only an application for which the job certifies limits the length of a link. */
export const isLinkTooLong = (length: number, maximum = Number.POSITIVE_INFINITY): boolean =>
  length > maximum

interface GradedLink {
  /** dB; "-" where the limit leaves the wavelength open. */
  margin: unknown
  /** Metres. */
  length?: unknown
  /** Nanoseconds. */
  delay?: unknown
  maximumLength?: unknown
}

/** What becomes of values that are missing. */
interface GapRule<T extends string> {
  /** Grade where no margin could be computed. */
  noMargin?: T
  /** A link without delay or maximum length may still pass. */
  isTolerant?: boolean
}

/** Every fiber measurement of the app is graded here, by the kind of its job's limit. */
export function getTestStatus<T extends string = never>(
  type: string,
  link: GradedLink,
  { noMargin, isTolerant = false }: GapRule<T> = {},
): Status | T {
  if (link.margin === '-') return Status.INFO
  const isBudget = type === ProfileLimit_Type.LossBudget
  const margin = readNumber(link.margin)
  if (margin === undefined) return noMargin ?? (isBudget ? Status.FAIL : Status.INFO)
  if (isBudget) return bandOf(margin)

  const length = readNumber(link.length)
  if (type === ProfileLimit_Type.AppCertification) {
    const maximum = readNumber(link.maximumLength) ?? (isTolerant ? undefined : -1)
    return length !== undefined && !isLinkTooLong(length, maximum) ? bandOf(margin) : Status.FAIL
  }
  const delay = readNumber(link.delay) ?? (isTolerant ? 0 : undefined)
  if (length === undefined || delay === undefined) return isTolerant ? Status.FAIL : Status.INFO
  return length >= 0 && delay >= 0 ? bandOf(margin) : Status.FAIL
}

const { Certification, LossBudget, AppCertification } = ProfileLimit_Type

// Nothing calls these three: the rule of each kind of limit by itself. Without a value that it needs, a link fails.

export const getTestStatus_Certification = (margin: unknown, length: unknown, delay: unknown) => {
  const link = { margin, length: readNumber(length) ?? -1, delay: readNumber(delay) ?? -1 }
  return getTestStatus(Certification, link, { noMargin: Status.FAIL })
}
export const getTestStatus_LossBudget = (margin: unknown) => getTestStatus(LossBudget, { margin })
export const getTestStatus_APPCertification = (
  margin: unknown,
  length: unknown,
  maximumLength: unknown,
) => getTestStatus(AppCertification, { margin, length, maximumLength }, { noMargin: Status.FAIL })

const withoutBorder: Partial<Record<Status, Status>> = {
  [Status.PASS_BORDER]: Status.PASS,
  [Status.FAIL_BORDER]: Status.FAIL,
}

/** A reference cord passes or fails; it has no marginal verdict. */
export const normalizeTRCTestStatus = (status: Status, isCord: boolean): Status =>
  (isCord && withoutBorder[status]) || status

/** Grades both wavelengths of one end; null without a measurement. */
export function processMeasurement(
  measurement: AutoTestMeasurement | null | undefined,
  delay: number | undefined,
  tested: TestedJob,
  /** Both fibers of a pair share the loss of one loop. */
  isHalved = false,
): BySide<TestDataInfoModel> | null {
  if (!measurement) return null
  const limitType = getProfileLimitType(tested)
  const isCord = hasCordLimits(tested)
  const length = measurement.LengthMeasurement
  const limits = isCord ? getCordLimits(tested) : getJobLimits(tested.job, length)
  const { maximumLength } = tested
  const losses = {
    long: measurement.ActualLoss_LongWaveLength,
    short: measurement.ActualLoss_ShortWaveLength,
  }
  return bothSides(side => {
    const loss = readNumber(losses[side])
    const Limit = limits[side]
    // No light came through: the loss is infinite, which a stored record cannot hold.
    if (loss === undefined) return { LossData: '-', Limit, Margin: '-', TestResult: Status.FAIL }
    const LossData = isHalved ? loss / 2 : loss
    const Margin = bleFormula.actulaMargin(Limit, LossData)
    const status = getTestStatus(limitType, { margin: Margin, length, delay, maximumLength })
    return { LossData, Limit, Margin, TestResult: normalizeTRCTestStatus(status, isCord) }
  })
}

export type DetailSlots = Partial<Record<TestResultDetailKey, TestDataInfoModel>>

/** Light from main to remote is F1, back F2; F11 and F22 follow after the cables were swapped. */
export const directionSlots = {
  F1: { short: 'F1Short_MR_TestDetail', long: 'F1Long_MR_TestDetail' },
  F2: { short: 'F2Short_RM_TestDetail', long: 'F2Long_RM_TestDetail' },
  F11: { short: 'F11Short_MR_TestDetail', long: 'F11Long_MR_TestDetail' },
  F22: { short: 'F22Short_RM_TestDetail', long: 'F22Long_RM_TestDetail' },
} as const satisfies Record<string, BySide<TestResultDetailKey>>

export type Direction = keyof typeof directionSlots

/** The detail records of a result, from the measurement that was made in each direction. */
export function gradeDirections(
  measurements: Partial<Record<Direction, AutoTestMeasurement | null>>,
  delay: number | undefined,
  tested: TestedJob,
  isHalved = false,
): DetailSlots {
  const details: DetailSlots = {}
  for (const [direction, measurement] of Object.entries(measurements)) {
    const graded = processMeasurement(measurement, delay, tested, isHalved)
    const slots = directionSlots[direction as Direction]
    if (!graded) continue
    details[slots.short] = graded.short
    details[slots.long] = graded.long
  }
  return details
}

/** Enough light came through a wavelength, and it has failed all the same. */
const isBlamedOnLength = ({ TestResult, Margin }: TestDataInfoModel): boolean =>
  TestResult === Status.FAIL && (readDecimal(Margin) ?? -1) >= 0

interface JudgedLength {
  /** Metres; unknown of an application that is no longer there, and of a single fiber. */
  maximum?: number
  status: Status
}

/** How long the application may be for which the job certifies. No other limit judges a length. */
export function judgeLength(result: TestResultModel | MPOTestResult): JudgedLength | undefined {
  const { Length, ProjectProfileDetail: job } = result
  if (job?.ProfileLimit?.Type !== ProfileLimit_Type.AppCertification || !job.Limit) return undefined
  const maximum = getMaximumLength(job)
  if (maximum !== undefined) {
    return { maximum, status: isLinkTooLong(Length, maximum) ? Status.FAIL : Status.PASS }
  }
  const details = TEST_RESULT_DETAIL_KEYS.map(key => (result as TestResultModel)[key] ?? {})
  return details.some(isBlamedOnLength) ? { status: Status.FAIL } : undefined
}

// Many grades make one verdict

const priority = [
  Status.FAIL,
  Status.FAIL_BORDER,
  Status.PASS_BORDER,
  Status.PASS,
  Status.INFO,
] as const

/** The worst of the given states. */
export const getFinalStatus = (states: readonly (string | undefined)[]): Status =>
  priority.find(status => states.includes(status)) ?? Status.INFO

/** One result of a test: its detail records, or groups of them by fiber. */
export interface ResultEntry extends DetailSlots {
  f1?: DetailSlots
  f2?: DetailSlots
}

const statesOf = (slots: DetailSlots | undefined): string[] =>
  TEST_RESULT_DETAIL_KEYS.flatMap(key => slots?.[key]?.TestResult || [])

export function findPriorityStatus(entry: ResultEntry): Status {
  const own = statesOf(entry)
  return getFinalStatus(own.length > 0 ? own : [...statesOf(entry.f1), ...statesOf(entry.f2)])
}
