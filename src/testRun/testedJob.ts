import { TRCInfo } from '../core/current'
import { CurrentProfile } from '../core/currentProfile'
import { DefaultTRCProfile, getMaximumLength, type TestedJob } from '../measurement/jobLimits'

/** The job for which a run that begins now tests. Nothing later in the run asks which one is current. */
export function takeTestedJob(isCord = CurrentProfile.ISTRCON === true): TestedJob {
  // Cords are tested for the job that they were set up for, although another may be current by now.
  const job = isCord && !CurrentProfile.ISTRCON ? DefaultTRCProfile : CurrentProfile
  return {
    job,
    ...(isCord && { cord: { job: DefaultTRCProfile, limits: TRCInfo } }),
    maximumLength: getMaximumLength(job),
  }
}
