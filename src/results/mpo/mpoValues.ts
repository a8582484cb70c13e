// What the record of an MPO result says of its cable as a whole.
import { Polarities } from '../../core/constants'
import type { MPOFiberResult, MPOTestResult } from '../../core/records'
import { decibels, lengthOf, type MeasuredValue, nanoseconds } from '../../i18n/measuredValues'
import { judgeLength } from '../../measurement/grading'
import {
  calculateMPODelaySkew,
  findMPOExtent,
  getFiniteMPONumber,
  getMinimumMPOMargin,
  getMPOLimitStatus,
  getMPOMarginStatus,
  isMpoFail,
  type MPOVerdict,
} from '../../measurement/mpoGrading'
import { getPolarityLabel } from '../../mpo/polarity'

/** "-" for a wiremap of the user's own. */
const polarityOf = (polarity: Polarities | undefined): string =>
  (polarity !== Polarities.CUSTOM && getPolarityLabel(polarity)) || '-'

const judged = (value: MeasuredValue, verdict: MPOVerdict): MeasuredValue => ({
  ...value,
  status: verdict || undefined,
})

function marginOf(fibers: readonly MPOFiberResult[], wavelength: 'shortData' | 'longData') {
  const margin = getMinimumMPOMargin(fibers, wavelength)
  return judged(decibels(margin), getMPOMarginStatus(margin))
}

/** Metres: that of the job, or of the application for which it certifies if that is shorter. */
export function findLengthLimit(result: MPOTestResult): number | undefined {
  const { Limit: limit } = result.ProjectProfileDetail ?? {}
  const own = limit?.isMPOLengthLimitEnabled ? getFiniteMPONumber(limit.MPOLengthLimit) : undefined
  const lengths = [own, judgeLength(result)?.maximum].filter(length => length !== undefined)
  return lengths.length > 0 ? Math.min(...lengths) : undefined
}

/** The applications that the cable carries. Older records name some although fibers are in wrong places. */
export const listNetworks = ({ Networks, PortMapTestStatus }: MPOTestResult): string[] =>
  isMpoFail(PortMapTestStatus) ? [] : Networks

export function readMPOCable(result: MPOTestResult) {
  const { ProjectProfileDetail: job, fiberResults, Length = 0, Delay = 0 } = result
  const { length = Length, delay = Delay } = findMPOExtent(fiberResults)
  const { Limit: limit } = job
  const skew = calculateMPODelaySkew(fiberResults)
  return {
    polarity: { text: polarityOf(job.polarityType), status: result.PortMapTestStatus },
    shortMargin: marginOf(fiberResults, 'shortData'),
    longMargin: marginOf(fiberResults, 'longData'),
    length: judged(lengthOf(length), getMPOLimitStatus(length, true, findLengthLimit(result))),
    delay: judged(
      nanoseconds(delay),
      getMPOLimitStatus(delay, limit.isMPODelayLimitEnabled, limit.MPODelayLimit),
    ),
    delaySkew: judged(
      nanoseconds(skew),
      getMPOLimitStatus(skew, limit.isMPODelaySkewLimitEnabled, limit.MPODelaySkewLimit),
    ),
  }
}
