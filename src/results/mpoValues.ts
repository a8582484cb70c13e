// What the record of an MPO result says of its cable as a whole.
import { Polarities, Status } from '../core/constants'
import { readNumber } from '../core/numbers'
import type { DecimalValue, MPOFiberResult, MPOTestResult } from '../core/records'
import { decibels, lengthOf, type MeasuredValue, nanoseconds } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { judgeLength } from './fiberValues'
import { readMPOFigures } from './statistics/figures'

const polarityTexts = {
  [Polarities.POLARITY_A]: 'POLARITY_A',
  [Polarities.POLARITY_B]: 'POLARITY_B',
  [Polarities.POLARITY_C]: 'POLARITY_C',
  [Polarities.CUSTOM]: undefined,
} as const satisfies Record<Polarities, string | undefined>

/** "-" for a wiremap of the user's own. */
function polarityOf(polarity: Polarities | undefined): string {
  const key = polarity && polarityTexts[polarity]
  return key ? strings.AdapterPolarityScreen[key] : '-'
}

/** No verdict where the job sets no limit. */
export function judge(
  value: unknown,
  isLimited: boolean | undefined,
  limit: unknown,
): Status | undefined {
  const [measured, allowed] = [readNumber(value), readNumber(limit)]
  if (!isLimited || measured === undefined || allowed === undefined) return undefined
  return measured <= allowed ? Status.PASS : Status.FAIL
}

/** How much later the slowest fiber answers than the fastest; it takes two to tell. */
function delaySkewOf(fibers: readonly MPOFiberResult[]): number | undefined {
  const skews = fibers
    .filter(({ remoteMeasurement }) => remoteMeasurement?.fiberCount !== 0)
    .flatMap(({ delaySkew }) => readNumber(delaySkew) ?? [])
  return skews.length > 1 ? Math.max(...skews) : undefined
}

function marginOf(smallest: unknown): MeasuredValue {
  const margin = smallest as DecimalValue | undefined
  return { ...decibels(margin), status: judge(0, margin !== undefined, margin) }
}

/** Metres: that of the job, or of the application for which it certifies if that is shorter. */
export function findLengthLimit(result: MPOTestResult): number | undefined {
  const { Limit: limit } = result.ProjectProfileDetail ?? {}
  const own = limit?.isMPOLengthLimitEnabled ? readNumber(limit.MPOLengthLimit) : undefined
  const lengths = [own, judgeLength(result)?.maximum].filter(length => length !== undefined)
  return lengths.length > 0 ? Math.min(...lengths) : undefined
}

export function readMPOCable(result: MPOTestResult) {
  const { ProjectProfileDetail: job, fiberResults, Length = 0, Delay = 0 } = result
  const { Limit: limit } = job
  const figures = readMPOFigures(result)
  const skew = delaySkewOf(fiberResults)
  return {
    polarity: { text: polarityOf(job.polarityType), status: result.PortMapTestStatus },
    shortMargin: marginOf(figures.shortMargins[0]),
    longMargin: marginOf(figures.longMargins[0]),
    length: {
      ...lengthOf(Length),
      status: judge(Length, true, findLengthLimit(result)),
    },
    delay: {
      ...nanoseconds(Delay),
      status: judge(Delay, limit.isMPODelayLimitEnabled, limit.MPODelayLimit),
    },
    delaySkew: {
      ...nanoseconds(skew),
      status: judge(skew, limit.isMPODelaySkewLimitEnabled, limit.MPODelaySkewLimit),
    },
  }
}
