import { AUTO_DETECT, DEFAULT_SM_TABLE, isSingleMode, LIMITS, Profile } from '../limitChoices'
import type { AnalysisOptions } from '../session'
import type { Core } from './core'
import { type JudgedZone, type Limit, limitsOf, zoneRadii } from './limits'
import type { Mark } from './marks'

/** The one that is asked for, or that for the kind of the core; where that does not show, of the job. */
export function chooseProfile(
  core: Core,
  { forcedProfile = AUTO_DETECT, smTable = DEFAULT_SM_TABLE, jobType }: AnalysisOptions,
): Profile {
  if (forcedProfile !== AUTO_DETECT) return forcedProfile
  const isMultimode = core === 'MULTIMODE' || (core === 'UNSEEN' && jobType === 'MULTIMODE')
  return isMultimode ? Profile.MULTIMODE : LIMITS.filter(isSingleMode)[smTable]!
}

/** What limits are about. */
export type JudgedMark = Pick<Mark, 'kind' | 'near' | 'size'>

/** The marks that a limit is about, and whether they are too many. */
export interface Finding<M> extends Limit {
  marks: M[]
  result: 'PASS' | 'FAIL'
}

/** One finding for each limit of the profile. */
export function judge<M extends JudgedMark>(marks: readonly M[], profile: Profile): Finding<M>[] {
  return limitsOf(profile).map(limit => {
    const { zone, kind, over, upTo, most } = limit
    const found = marks.filter(
      mark =>
        mark.kind === kind &&
        mark.size > over &&
        mark.size <= upTo &&
        zoneOf(mark, profile) === zone,
    )
    return { ...limit, marks: found, result: found.length > most ? 'FAIL' : 'PASS' }
  })
}

/** The innermost zone that a mark touches. */
export function zoneOf({ near }: Pick<Mark, 'near'>, profile: Profile) {
  const radii = zoneRadii(profile)
  return (['A', 'B', 'C', 'D'] as const).find(zone => near < radii[zone])
}

export const verdictOf = (findings: readonly Finding<unknown>[], zone?: JudgedZone) =>
  findings.some(it => it.result === 'FAIL' && (!zone || it.zone === zone)) ? 'FAIL' : 'PASS'

/** Whether sizes that are measured a little wrong would change the verdict. */
export function isClose(marks: readonly JudgedMark[], profile: Profile): boolean {
  const [smaller, larger] = [0.85, 1.15].map(share =>
    verdictOf(
      judge(
        marks.map(mark => ({ ...mark, size: mark.size * share })),
        profile,
      ),
    ),
  )
  return smaller !== larger
}
