// What the tester's clock shows: it tells when it measured, in its own time.

/** By a clock that nobody sets: the phone's may be corrected at any moment. */
export const now = (): number => performance.now()

/** What to add to the tester's time; unknown until its clock was set or it has answered. */
let offset: number | undefined

/** The tester's clock showed the given time a moment ago. */
export function noteTesterTime(milliseconds: number): void {
  offset = now() - milliseconds
}

export function forgetTesterClock(): void {
  offset = undefined
}

/** What it showed at the given moment; undefined while nothing is known of it. */
export const toTesterTime = (moment: number): number | undefined =>
  offset === undefined ? undefined : moment - offset

/**
 * The tester measured between the given moment and now. How long its answer was on the way tells
 * nothing of its clock: what is known of that stays as long as it can be true.
 */
export function reviewTesterClock(testerTime: number, since: number): void {
  const measuredAt = offset === undefined ? undefined : testerTime + offset
  const canBeTrue = measuredAt !== undefined && measuredAt >= since && measuredAt <= now()
  if (!canBeTrue) noteTesterTime(testerTime)
}
