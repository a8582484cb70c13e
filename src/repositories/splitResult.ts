// A loop of two fibers is measured as one. Here each fiber gets half of its length, delay and loss, and
// a limit for that half; but only on the maker's bench. The results that the user sees are split by
// `testRun/fiberRun.ts`, labelled by `testRun/labelAdvance.ts` and judged by `measurement/grading.ts`.
import {
  DeviceConfigurationType,
  Status,
  TestOptionDetails,
  TestOptionType,
} from '../core/constants'
import { deepCopy } from '../core/json'
import {
  type AnyTestResult,
  type DecimalValue,
  type ProjectProfileModel,
  TestDataInfoModel,
  type TestResultModel,
  type TRCModel,
} from '../core/records'
import { getJobLimits } from '../measurement/jobLimits'
import { getNextNumberedLabel } from './labelRanges'
import { labelSuffixes, withSuffixes } from './pairLabels'

const firstPass = {
  towardsRemote: ['F1Short_MR_TestDetail', 'F1Long_MR_TestDetail'],
  towardsMain: ['F2Short_RM_TestDetail', 'F2Long_RM_TestDetail'],
} as const
const secondPass = {
  towardsRemote: ['F11Short_MR_TestDetail', 'F11Long_MR_TestDetail'],
  towardsMain: ['F22Short_RM_TestDetail', 'F22Long_RM_TestDetail'],
} as const
const slots = [firstPass, secondPass].flatMap(pass => [...pass.towardsRemote, ...pass.towardsMain])
type Slot = (typeof slots)[number]

/** What is missing or has no number stays so. */
const half = (value: DecimalValue | null | undefined): DecimalValue =>
  value == null || value === '' ? '' : value === '-' ? '-' : Number(value) / 2

function halve(result: TestResultModel): TestResultModel {
  const halved = deepCopy(result)
  halved.Length = half(result.Length) as number
  halved.Delay = half(result.Delay) as number
  for (const slot of slots) {
    const detail = halved[slot]
    halved[slot] = {
      ...detail,
      LossData: half(detail?.LossData),
      Limit: half(detail?.Limit),
      Margin: half(detail?.Margin),
    }
  }
  return halved
}

/** `cord` are the limits of the reference cord that was tested, if it was one. */
type LimitRule = (result: TestResultModel, slot: Slot, cord?: TRCModel) => DecimalValue

/** The limit of one fiber, by the length that the result now has. */
const limitOf: LimitRule = ({ ProjectProfileDetail: job, Length }, slot, cord) => {
  const side = slot.includes('Short') ? 'short' : 'long'
  if (cord) return Number(side === 'short' ? cord.ShortWL : cord.LongWL) / 2
  const allowed = getJobLimits(job, Length)[side]
  return allowed === '-' ? '-' : allowed.toFixed(2)
}

const noLimitForInfo: LimitRule = (result, slot, cord) =>
  result[slot]?.TestResult === Status.INFO ? '-' : limitOf(result, slot, cord)

/** A reference cord keeps half of the limit that it was tested by. */
const ownLimitOfCord: LimitRule = (result, slot, cord) =>
  cord ? result[slot]?.Limit || '-' : limitOf(result, slot)

function grade(
  result: TestResultModel,
  graded: readonly Slot[],
  cord: TRCModel | undefined,
  limitBy = limitOf,
): void {
  for (const slot of graded) {
    const Limit = limitBy(result, slot, cord)
    const Margin = Limit === '-' ? '-' : Number(Limit) - Number(result[slot]?.LossData)
    result[slot] = { ...result[slot], Limit, Margin }
  }
}

const empty = (result: TestResultModel, emptied: readonly Slot[]): void => {
  for (const slot of emptied) result[slot] = new TestDataInfoModel()
}

/** Undefined when the job does not say how. */
function labelsOf(
  label: string,
  details: ProjectProfileModel['TestOptionDetails'],
): string[] | undefined {
  if (details && labelSuffixes[details]) return withSuffixes(label, 2, details)
  if (details === TestOptionDetails.SEQUENTIAL_LId) return [label, getNextNumberedLabel(label)]
  return undefined
}

/** Without the last digits that only binary fractions bring. */
const toText = (value: DecimalValue | undefined): string =>
  typeof value === 'number' ? String(Number(value.toPrecision(12))) : (value ?? '')

/** Both fibers of a loop in one result: each direction shows the half of the loop. */
function asOneLoop(result: TestResultModel, cord?: TRCModel): TestResultModel {
  const split = halve(result)
  for (const slot of [...secondPass.towardsRemote, ...secondPass.towardsMain]) {
    split[slot] = result[slot]
  }
  firstPass.towardsRemote.forEach((slot, index) => {
    split[slot] = { ...split[firstPass.towardsMain[index]!] }
  })
  const graded = [...firstPass.towardsRemote, ...firstPass.towardsMain]
  grade(split, graded, cord)
  // Results of this kind store these two as texts, which are not rounded.
  for (const slot of graded) {
    const detail = split[slot]
    split[slot] = {
      ...detail,
      LossData: toText(detail?.LossData),
      Margin: toText(detail?.Margin),
    }
  }
  return split
}

function asOne(
  result: TestResultModel,
  isBidirectional: boolean,
  cord?: TRCModel,
): TestResultModel {
  const split = halve(result)
  const passes = isBidirectional ? [firstPass, secondPass] : [firstPass]
  const graded = passes.flatMap(pass => [...pass.towardsRemote, ...pass.towardsMain])
  grade(split, graded, cord, noLimitForInfo)
  return split
}

function asTwoOfLoop(result: TestResultModel, cord?: TRCModel): [TestResultModel, TestResultModel] {
  const first = halve(result)
  const second = halve(result)
  grade(first, firstPass.towardsMain, cord)
  grade(second, firstPass.towardsMain, cord, ownLimitOfCord)
  firstPass.towardsRemote.forEach((slot, index) => {
    second[slot] = second[firstPass.towardsMain[index]!]
  })
  empty(second, firstPass.towardsMain)
  return [first, second]
}

function asTwo(
  result: TestResultModel,
  isBidirectional: boolean,
  cord?: TRCModel,
): [TestResultModel, TestResultModel] {
  const first = halve(result)
  const second = halve(result)
  for (const pass of isBidirectional ? [firstPass, secondPass] : [firstPass]) {
    grade(first, pass.towardsMain, cord)
    empty(first, pass.towardsRemote)
    grade(second, pass.towardsRemote, cord)
    empty(second, pass.towardsMain)
  }
  return [first, second]
}

interface SplitOptions {
  /** Takes the place of the job's label. */
  scannedLabel?: string
  /** Allowed dB of the loop, when it was a reference cord. */
  cord?: TRCModel
}

/**
 * Only `createTestResult` calls this, which nothing calls. The results that a finished test is stored as,
 * by the job's test option, each with its label in `ID`.
 */
export function splitResult(
  test: AnyTestResult,
  { scannedLabel, cord }: SplitOptions = {},
): AnyTestResult[] {
  const job = test.ProjectProfileDetail
  const isLoop = job.Configuration === DeviceConfigurationType.LL
  const isBidirectional = job.Configuration === DeviceConfigurationType.DEBD
  const given = scannedLabel ?? test.ID
  const current = scannedLabel ?? job.LabelScheme?.CurrentLabel ?? test.ID
  const labelled = (result: AnyTestResult, ID = given): AnyTestResult => ({ ...result, ID })

  if (job.TestOption === TestOptionType.DUPLEXFIBER_SAMEID) {
    const fiber = test as TestResultModel
    if (isLoop) return [labelled(asOneLoop(fiber, cord))]
    return [labelled(asOne(fiber, isBidirectional, cord), current)]
  }
  if (job.TestOption === TestOptionType.DUPLEXFIBER_SEPARATEID) {
    const fiber = test as TestResultModel
    const two = isLoop ? asTwoOfLoop(fiber, cord) : asTwo(fiber, isBidirectional, cord)
    const labels = labelsOf(current, job.TestOptionDetails)
    return two.map((result, index) => labelled(result, labels?.[index]))
  }
  return [labelled(deepCopy(test))]
}

/**
 * What a new tester has measured through a loop, as each of its two fibers would have it; any other test
 * stays as it is.
 */
export function splitForPreProduction(test: TestResultModel): TestResultModel {
  const configuration: string = test.ProjectProfileDetail.Configuration
  return ['Loopback', 'Loop Back'].includes(configuration) ? asOneLoop(test) : test
}
