import { CurrentProfile } from '../core/currentProfile'
import type { ProjectProfileModel } from '../core/records'
import { type JobPath, pathOfJob } from './jobFiles'

/** Must not be thrown away or archived now. */
export class InUseError extends Error {}

type FindJob = () => ProjectProfileModel | undefined

const tests = new Set<FindJob>()

/** Has the job for which somebody tests stay where it is, although another one may be current. */
export function keepTestedJob(findJob: FindJob): () => void {
  tests.add(findJob)
  return () => void tests.delete(findJob)
}

/**
 * For a project or one job of it. Asked for when its turn has come: a tester may bring a job after the
 * user was asked, and a series may begin. A caller that can open another job need not keep the current one.
 */
export function refuseInUse(
  { ProjectName, ProfileName }: Partial<JobPath>,
  isCurrentKept = true,
): void {
  const tested = [...tests].flatMap(findJob => findJob() ?? [])
  const jobs = isCurrentKept ? [CurrentProfile, ...tested] : tested
  const isInUse = jobs.map(pathOfJob).some(path => {
    const isSameJob = ProfileName === undefined || path.ProfileName === ProfileName
    return path.ProjectName === ProjectName && isSameJob
  })
  if (isInUse) throw new InUseError(`${ProfileName ?? ProjectName} is in use`)
}
