import { isSingleMode, Profile } from '../limitChoices'
import type { Mark } from './marks'

/** Marks further out have no limits. */
export type JudgedZone = 'A' | 'B'

/** So many marks of a size are allowed in a zone. */
export interface Limit {
  zone: JudgedZone
  kind: Mark['kind']
  /** µm. */
  over: number
  upTo: number
  most: number
}

const any = Number.POSITIVE_INFINITY

type Row = [JudgedZone, Mark['kind'], over: number, upTo: number, most: number]

const strictCladding: Row[] = [
  ['B', 'scratch', 0, 3, any],
  ['B', 'scratch', 3, any, 0],
  ['B', 'defect', 0, 2, any],
  ['B', 'defect', 2, 5, 5],
  ['B', 'defect', 5, any, 0],
]

const flawlessCore: Row[] = [
  ['A', 'scratch', 0, any, 0],
  ['A', 'defect', 0, any, 0],
  ...strictCladding,
]

/**
 * Those of IEC 61300-3-35, edition 2 of 2015, as makers of cabling quote them. Nobody publishes the limits
 * for 35 dB, so the next stricter ones stand there. Those for 26 dB have no second source.
 */
const rows: Record<Profile, Row[]> = {
  [Profile.MULTIMODE]: [
    ['A', 'scratch', 0, 3, any],
    ['A', 'scratch', 3, any, 0],
    ['A', 'defect', 0, 5, 4],
    ['A', 'defect', 5, any, 0],
    ['B', 'scratch', 0, 5, any],
    ['B', 'scratch', 5, any, 0],
    ['B', 'defect', 0, 5, any],
    ['B', 'defect', 5, 10, 5],
    ['B', 'defect', 10, any, 0],
  ],
  [Profile.SM_PC_26]: [
    ['A', 'scratch', 0, 3, 2],
    ['A', 'scratch', 3, any, 0],
    ['A', 'defect', 0, 3, 2],
    ['A', 'defect', 3, any, 0],
    ['B', 'scratch', 0, 3, any],
    ['B', 'scratch', 3, any, 3],
    ['B', 'defect', 0, 2, any],
    ['B', 'defect', 2, 5, 5],
    ['B', 'defect', 5, any, 0],
  ],
  [Profile.SM_PC_35]: flawlessCore,
  [Profile.SM_PC_45]: flawlessCore,
  [Profile.SM_APC]: [
    ['A', 'scratch', 0, 3, 4],
    ['A', 'scratch', 3, any, 0],
    ['A', 'defect', 0, any, 0],
    ...strictCladding,
  ],
}

export const limitsOf = (profile: Profile): Limit[] =>
  rows[profile].map(([zone, kind, over, upTo, most]) => ({ zone, kind, over, upTo, most }))

/** Where the zones end, in µm from the fiber's centre. D is what touches the other connector. */
export const zoneRadii = (profile: Profile) => ({
  A: profile === Profile.MULTIMODE ? 32.5 : 12.5,
  B: 57.5,
  C: 67.5,
  D: 125,
})

/** Sizes in µm by which dirt on the ferrule is counted, in zone D. It has no limit. */
export const particleSizes = (profile: Profile): number[] =>
  isSingleMode(profile) ? [5, 10] : [5, 20, 30]
