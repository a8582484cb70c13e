// Whether an answer belongs to a command or was measured before it: the tester tells its own time.

/** Testers count whole seconds. */
const TOLERANCE_MS = 3000
/** Nobody waits that long for an answer: the tester's clock is off. */
const LATEST_MS = 10 * 60_000

/** By a clock that nobody sets: the phone's may be corrected at any moment. */
export const now = (): number => performance.now()

/** What to add to the tester's time; unknown until its clock was set or it has answered. */
let offset: number | undefined
let hasRefused = false

/** The tester's clock showed the given time a moment ago. */
export function noteTesterTime(milliseconds: number): void {
  offset = now() - milliseconds
  hasRefused = false
}

export function forgetTesterClock(): void {
  offset = undefined
}

/** No better answer came than the one refused: it may be the clock that was wrong. */
export function reviewTesterClock(): void {
  if (hasRefused) forgetTesterClock()
}

/** Old testers don't say when they measured. */
export function isMeasuredBefore(command: number, testerTime: number | undefined): boolean {
  if (!testerTime) return false
  const measuredAt = offset === undefined ? now() : testerTime + offset
  const isClockRight = Math.abs(now() - measuredAt) < LATEST_MS
  hasRefused = isClockRight && measuredAt < command - TOLERANCE_MS
  if (!hasRefused) noteTesterTime(testerTime)
  return hasRefused
}
