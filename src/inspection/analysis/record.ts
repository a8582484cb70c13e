// What is stored of an end face, and what the user should know beside its verdict.
import { strings } from '../../i18n/strings'
import type { InspectionRecord } from '../../storage/inspectionSets'
import { AUTO_DETECT, PROFILE_LABELS, type Profile, TABLE_FOR_PROFILE } from '../limitChoices'
import type { AnalysisOptions } from '../session'
import { describeCriterion, describeSizes, explainFailure, explainTrouble } from './explanations'
import { type Face, showsCircle } from './face'
import { particleSizes, zoneRadii } from './limits'
import type { Mark } from './marks'
import { drawOverlays, roundPixels } from './overlays'
import type { Sight } from './sight'
import { chooseProfile, type Finding, isClose, judge, verdictOf, zoneOf } from './verdict'

const STANDARD = 'IEC 61300-3-35'
const EDITION = 'Ed. 2'

/** µm round the fiber that are shown, from side to side. */
const SHOWN = 300

function cropTo(face: Face | undefined, { width, height }: Sight) {
  const outsideFill = '#FF000000'
  if (!face) return { left: 0, top: 0, width, height, outsideFill }
  const side = roundPixels(SHOWN / face.umPerPx)
  const [left, top] = [roundPixels(face.x - side / 2), roundPixels(face.y - side / 2)]
  return { left, top, width: side, height: side, outsideFill }
}

const isParticle = (mark: Mark, profile: Profile): boolean =>
  mark.kind === 'defect' && zoneOf(mark, profile) === 'D'

function countParticles(marks: readonly Mark[], profile: Profile) {
  const particles = marks.filter(mark => isParticle(mark, profile))
  return particleSizes(profile).map((over, i, sizes) => {
    const upTo = sizes[i + 1] ?? Number.POSITIVE_INFINITY
    const count = particles.filter(({ size }) => size > over && size <= upTo).length
    return { zone: 'D', particle: describeSizes({ over, upTo }), count }
  })
}

const detailsOf = (
  marks: readonly Mark[],
  findings: readonly Finding<Mark>[],
  profile: Profile,
) => ({
  standardLine: `${STANDARD} ${EDITION}, ${TABLE_FOR_PROFILE[profile]}`,
  // Each limit, also with nothing found: reports set several end faces beside each other.
  zoneTable: findings.map(finding => ({
    zone: finding.zone,
    criteria: describeCriterion(finding),
    count: finding.marks.length,
    result: finding.result,
  })),
  additionalInfo: countParticles(marks, profile),
})

/** What the user should know beside a verdict. */
function advise(
  { core, marks }: Sight,
  profile: Profile,
  { forcedProfile = AUTO_DETECT, jobType }: AnalysisOptions,
): string | undefined {
  const texts = strings.SummaryAutoTestScreen
  if (isClose(marks, profile)) return texts.INSPECTION_CLOSETOLIMIT
  const isGuessed = core === 'UNSEEN' && forcedProfile === AUTO_DETECT && !jobType
  if (isGuessed) return texts.INSPECTION_COREUNSEEN
  if (verdictOf(judge(marks, profile)) === 'FAIL') return undefined
  const large = particleSizes(profile).at(-1)!
  const isDirty = marks.some(mark => isParticle(mark, profile) && mark.size > large)
  return isDirty ? texts.INSPECTION_DIRTBESIDE : undefined
}

/** `frame` is the picture in Base64. */
export function writeRecord(
  frame: string,
  sight: Sight,
  options: AnalysisOptions,
): { record: InspectionRecord; advisory?: string } {
  const { width, height, face, trouble, marks } = sight
  const { fiberNo = 1, fiberEnd = 1, probeSsid } = options
  const profile = chooseProfile(sight.core, options)
  const findings = judge(marks, profile)
  const failures = findings.filter(({ result }) => result === 'FAIL')
  const failing = new Set(failures.flatMap(finding => finding.marks))
  const record: InspectionRecord = {
    verdict: trouble
      ? { overall: 'INFO', infoReason: explainTrouble(trouble) }
      : {
          overall: verdictOf(findings),
          zoneA: verdictOf(findings, 'A'),
          zoneB: verdictOf(findings, 'B'),
          reasons: failures.map(explainFailure),
        },
    standard: {
      table: TABLE_FOR_PROFILE[profile],
      limitProfile: PROFILE_LABELS[profile],
      name: STANDARD,
    },
    ...(!trouble && { details: detailsOf(marks, findings, profile) }),
    overlays: face ? drawOverlays(face, marks, failing, profile) : [],
    display: { crop: cropTo(face, sight) },
    images: { original: { data: frame, format: 'jpeg', width, height } },
    fiber: {
      contactZoneFullyVisible: !!face && showsCircle(face, sight, zoneRadii(profile).D),
    },
    ...(probeSsid && { probeSsid }),
    timestamp: Date.now(),
    FiberNo: fiberNo,
    FiberEnd: fiberEnd,
  }
  return { record, advisory: trouble ? undefined : advise(sight, profile, options) }
}
