// What the master data offers to the current job, and how a choice gets into it.
import { LogCategory, type ProfileType } from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'
import { resolveProfileType } from '../../core/kinds'
import { logError, logInfo } from '../../core/log'
import type { ProjectProfileModel } from '../../core/records'
import { compareNames } from '../../i18n/nameOrder'
import { saveCurrentJob } from '../../projects/currentJob'

interface Lookup<Row> {
  find: (family: ProfileType) => Promise<readonly Row[]>
  /** Reads the table anew. It is empty when it could not be read at the start of the app. */
  reload: (family: ProfileType) => Promise<unknown>
  /** What the log says. */
  log: { found: string; notFound: string }
}

/** The rows for the job's family; none for a job without one. */
export async function findForJob<Row>({ find, reload, log }: Lookup<Row>): Promise<readonly Row[]> {
  const family = resolveProfileType(CurrentProfile.ProfileType)
  if (!family) return []
  try {
    let rows = await find(family)
    if (rows.length === 0) {
      const [reading] = await Promise.allSettled([reload(family)])
      rows = await find(family)
      // Only a file of the user's own was unreadable when there are rows.
      if (rows.length === 0 && reading.status === 'rejected') throw reading.reason
    }
    logInfo(log.found, LogCategory.DATABASE)
    return rows
  } catch (error) {
    logError(log.notFound, LogCategory.DATABASE, error)
    throw error
  }
}

/** Puts a choice into the current job. When that fails, the job stays as it was, in memory too. */
export async function saveChoice(
  choice: Partial<ProjectProfileModel>,
  log: { saved: string; notSaved: string },
): Promise<void> {
  try {
    await saveCurrentJob(choice, { isWrittenFirst: true })
    logInfo(log.saved, LogCategory.DATABASE)
  } catch (error) {
    logInfo(log.notSaved, LogCategory.DATABASE, error)
    throw error
  }
}

/** By name, after those that match. */
export const sortMakers = (makers: readonly string[], first: RegExp): string[] =>
  makers.toSorted(
    (left, right) =>
      Number(first.test(right)) - Number(first.test(left)) || compareNames(left, right),
  )
