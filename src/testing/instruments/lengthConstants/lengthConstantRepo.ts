import { CurrentProfile } from '../../../core/currentProfile'
import type { LengthConstants } from '../../../core/records'
import { DEFAULT_CAPACITANCE_PER_METER, DEFAULT_PAIR_CONFIG } from '../../../drivers/copperPairs'
import { saveCurrentJob } from '../../../projects/currentJob'

export const resetDefaultConstants = (
  pairs: number = DEFAULT_PAIR_CONFIG.length,
): LengthConstants =>
  Object.fromEntries(
    DEFAULT_PAIR_CONFIG.slice(0, pairs).map(({ id }) => [id, DEFAULT_CAPACITANCE_PER_METER]),
  )

/** The current job's learned capacitances per metre. */
export const LearnLengthConstantRepo = {
  save: (constants: LengthConstants): Promise<void> =>
    saveCurrentJob({ LengthConstants: constants }, { isWrittenFirst: true }),

  loadPairConstants: (pairs: number = DEFAULT_PAIR_CONFIG.length): LengthConstants => ({
    ...resetDefaultConstants(pairs),
    ...CurrentProfile.LengthConstants,
  }),
}
