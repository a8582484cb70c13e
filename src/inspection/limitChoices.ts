// The limits for end faces by name, and which counts at first. What each allows is in
// `analysis/limits.ts`.

/** What an end face is judged by: the kind of its fiber, polish and return loss. */
export const Profile = {
  MULTIMODE: 0,
  SM_PC_26: 1,
  SM_PC_35: 2,
  SM_PC_45: 3,
  SM_APC: 4,
} as const
export type Profile = (typeof Profile)[keyof typeof Profile]

/** In the order in which the user chooses. */
export const LIMITS: readonly Profile[] = Object.values(Profile)

/** In place of a profile: the analysis goes by what it sees. */
export const AUTO_DETECT = -1

export const PROFILE_LABELS: Readonly<Record<Profile, string>> = {
  [Profile.MULTIMODE]: 'MM-PC/APC',
  [Profile.SM_PC_26]: 'SM-PC (RL ≥ 26 dB)',
  [Profile.SM_PC_35]: 'SM-PC (RL ≥ 35 dB)',
  [Profile.SM_PC_45]: 'SM-PC (RL ≥ 45 dB)',
  [Profile.SM_APC]: 'SM-APC',
}

/** The tables of IEC 61300-3-35. */
export const TABLE_FOR_PROFILE = {
  [Profile.MULTIMODE]: 'A.1',
  [Profile.SM_PC_26]: 'A.2',
  [Profile.SM_PC_35]: 'A.3',
  [Profile.SM_PC_45]: 'A.4',
  [Profile.SM_APC]: 'A.5',
} as const satisfies Record<Profile, string>

/** The limits for single-mode fibers. */
export const SmTable = { A2_RL26: 0, A3_RL35: 1, A4_RL45: 2, A5_APC: 3 } as const
export type SmTable = (typeof SmTable)[keyof typeof SmTable]
/** While nobody has chosen one. */
export const DEFAULT_SM_TABLE: SmTable = SmTable.A2_RL26

export const isSingleMode = (profile: Profile): boolean => profile !== Profile.MULTIMODE

export const profileFromTable = (table: string | undefined): Profile | null =>
  LIMITS.find(profile => TABLE_FOR_PROFILE[profile] === table) ?? null
