// What is said of an end face. All but the criteria is in the language chosen now.
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import type { Trouble } from './face'
import type { Limit } from './limits'
import type { Finding } from './verdict'

const { POSITIVE_INFINITY: any } = Number

/** A range of sizes in µm; empty for all sizes. */
export function describeSizes({ over, upTo }: Pick<Limit, 'over' | 'upTo'>): string {
  if (upTo === any) return over > 0 ? `> ${over} µm` : ''
  return over > 0 ? `${over} … ${upTo} µm` : `≤ ${upTo} µm`
}

/** In English: reports translate these four words, and only these. */
export function describeCriterion(limit: Limit): string {
  const marks =
    `${limit.kind === 'defect' ? 'defects' : 'scratches'} ${describeSizes(limit)}`.trim()
  if (limit.most === any) return marks
  return `${marks}: ${limit.most > 0 ? `max ${limit.most}` : 'none'}`
}

export function explainFailure({ marks, ...limit }: Finding<unknown>): string {
  const texts = strings.SummaryAutoTestScreen
  const name = limit.kind === 'defect' ? texts.INSPECTION_DEFECTS : texts.INSPECTION_SCRATCHES
  const found = `${name} ${describeSizes(limit)}`.trim()
  return formatString(texts.INSPECTION_TOOMANY, limit.zone, found, marks.length, limit.most)
}

const troubles = {
  DARK: 'INSPECTION_TOODARK',
  BRIGHT: 'INSPECTION_TOOBRIGHT',
  NO_FACE: 'INSPECTION_NOENDFACE',
  CUT: 'INSPECTION_CUTOFF',
  SMALL: 'INSPECTION_TOOSMALL',
  BLURRED: 'INSPECTION_OUTOFFOCUS',
} as const satisfies Record<Trouble, string>

export const explainTrouble = (trouble: Trouble): string =>
  strings.SummaryAutoTestScreen[troubles[trouble]]
