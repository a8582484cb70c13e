/*
 * Reads and saves the capacitance per metre of each pair in the current job, with defaults for
 * pairs that have none.
 */
import { DEFAULT_CAPACITANCE_PER_METER, DEFAULT_PAIR_CONFIG } from '../core/copperWiremap'
import { CurrentProfile, setCurrentProfile } from '../core/currentProfile'
import type { LengthConstants, ProjectProfileModel } from '../core/records'
import { ProfileRepo } from '../repositories/profileRepo'

export const resetDefaultConstants = (
  pairs: number = DEFAULT_PAIR_CONFIG.length,
): LengthConstants =>
  Object.fromEntries(
    DEFAULT_PAIR_CONFIG.slice(0, pairs).map(({ id }) => [id, DEFAULT_CAPACITANCE_PER_METER]),
  )

/**
 * Makes a new job object, so the current one stays untouched until save has written it.
 */
const jobWith = (LengthConstants: LengthConstants): ProjectProfileModel => ({
  ...CurrentProfile,
  LengthConstants,
  jobModificationTime: Date.now(),
})

/** The current job's learned capacitances per metre. */
export const LearnLengthConstantRepo = {
  /** The job changes only once it is written. */
  async save(constants: LengthConstants): Promise<void> {
    // A failed write rejects before setCurrentProfile is reached, which leaves the old constants
    // in force.
    const job = jobWith(constants)
    await ProfileRepo.createProfile(job)
    setCurrentProfile(job)
  },

  // Learned values override the defaults, and they are kept even for pairs beyond the requested
  // number.
  loadPairConstants: (pairs: number = DEFAULT_PAIR_CONFIG.length): LengthConstants => ({
    ...resetDefaultConstants(pairs),
    ...CurrentProfile.LengthConstants,
  }),
}
