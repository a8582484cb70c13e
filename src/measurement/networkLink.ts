// A measured link as network applications judge it.
import { logInfo, toJson } from '../core/log'
import type { NetworkPayload } from '../core/networkLimits'
import { readNumber } from '../core/numbers'
import type { ProjectProfileModel } from '../core/records'
import type { Side } from './formulas'
import { type DetailSlots, directionSlots } from './grading'

/** What a result's record says of its link. */
interface NetworkLink extends DetailSlots {
  ProjectProfileDetail: Pick<ProjectProfileModel, 'Cable'>
  /** Metres, of one fiber. */
  Length: number
}

/** The highest loss of a fiber in one direction; null without any, or where no light came through. */
function worstLoss(results: readonly DetailSlots[], side: Side): number | null {
  const slots = Object.values(directionSlots).map(direction => direction[side])
  const losses = results
    .flatMap(result => slots.map(slot => result[slot]?.LossData ?? ''))
    .filter(loss => loss !== '')
    .map(loss => readNumber(loss) ?? Number.POSITIVE_INFINITY)
  const worst = Math.max(...losses)
  return Number.isFinite(worst) ? worst : null
}

/**
 * The results of one test, for the store's "GET_RESULTED_NETWORK_DATA". An application allows the loss
 * of one fiber in one direction and needs all of them, so the worst that was graded decides.
 */
export function getNetworkPayload(results: readonly NetworkLink[]): NetworkPayload {
  const payload = {
    networkType: results[0]!.ProjectProfileDetail.Cable.PerformanceGrade,
    lossShortWaveLength: worstLoss(results, 'short'),
    lossLongWaveLength: worstLoss(results, 'long'),
    length: results[0]!.Length,
  }
  logInfo(`Network payload prepared | ${toJson(payload)}`)
  return payload
}
