// The limit that the user chose last holds for the rest of the day.
import { platform } from '../platform/platform'
import { isSingleMode, LIMITS, type Profile } from './limitChoices'

const LIMIT = '@fiberInspection.lastLimit'
const DAY = '@fiberInspection.lastLimitDay'

const JobType = {
  UNKNOWN: 'UNKNOWN',
  MULTIMODE: 'MULTIMODE',
  SINGLEMODE: 'SINGLEMODE',
} as const
export type JobType = (typeof JobType)[keyof typeof JobType]

export function parseJobType(value: unknown): JobType {
  const name = typeof value === 'string' ? value.trim().toUpperCase() : ''
  return name === JobType.MULTIMODE || name === JobType.SINGLEMODE ? name : JobType.UNKNOWN
}

export const jobTypeOf = (profile: Profile): JobType =>
  isSingleMode(profile) ? JobType.SINGLEMODE : JobType.MULTIMODE

/** The day by the phone's calendar: 20250307. */
export const dayStamp = (date = new Date()): number =>
  date.getFullYear() * 10_000 + (date.getMonth() + 1) * 100 + date.getDate()

let isInspectedInThisRun = false

/** Only then is a limit carried over: after a start of the app, another job may be due. */
export function noteInspected(): void {
  isInspectedInThisRun = true
}

/** False when it cannot be stored. */
export async function rememberLimit(profile: Profile): Promise<boolean> {
  if (!LIMITS.includes(profile)) return false
  const { keyValue } = platform
  try {
    await Promise.all([keyValue.set(LIMIT, String(profile)), keyValue.set(DAY, String(dayStamp()))])
    return true
  } catch {
    return false
  }
}

/** Today's limit, if there is any. */
export async function carriedOverLimit(): Promise<Profile | null> {
  if (!isInspectedInThisRun) return null
  const { keyValue } = platform
  try {
    const [limit, day] = await Promise.all([keyValue.get(LIMIT), keyValue.get(DAY)])
    if (day !== String(dayStamp())) return null
    return LIMITS.find(profile => String(profile) === limit) ?? null
  } catch {
    return null
  }
}

/** The end face is of the job's kind of fiber, and the carried limit is not. */
export function carryOverConflicts(carried: Profile, current: Profile, jobType: unknown): boolean {
  const job = parseJobType(jobType)
  return job !== JobType.UNKNOWN && jobTypeOf(current) === job && jobTypeOf(carried) !== job
}

/** With which limit a new end face is shown, when the analysis has chosen `current`. */
export const resolveInitialLimit = (
  current: Profile,
  carried: Profile | null,
  jobType: unknown,
): Profile =>
  carried === null || carryOverConflicts(carried, current, jobType) ? current : carried
