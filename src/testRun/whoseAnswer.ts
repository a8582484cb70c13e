// To which command an answer belongs. A tester may answer late, and it repeats what it thinks was not
// heard; by then another cable may be under test.

import { LogCategory } from '../core/constants'
import { logInfo, toJson } from '../core/log'
import type { TestData } from '../packets/testData'
import {
  forgetTesterClock,
  noteTesterTime,
  now,
  reviewTesterClock,
  toTesterTime,
} from './testerClock'

/** Tests and references send the same data. */
export type Purpose = 'test' | 'reference'

interface Question {
  purpose: Purpose
  /** When the command left, or the tester announced that it measures. */
  at?: number
  /** The answer tells the time of a clock that this app knows. */
  isTimed?: boolean
  isOverdue?: boolean
  /** Tester's time of the direction before, when this may be the other one of a test. */
  after?: number
}

interface Heard {
  purpose: Purpose
  at: number
  /** It came in time, for somebody who waited for it. */
  isTimely: boolean
}

/** Tester's time, in which it may have measured what it has yet to tell. */
interface Silence {
  from: number
  until: number
  hasExplained?: boolean
}

/** How long an answer waits for a screen that is only just opening. */
const KEPT_MS = 30_000
/** Testers count whole seconds. */
const TOLERANCE_MS = 3000
/** How old an answer may be that a tester gives after it was connected. */
const OLDEST_MS = 10 * 60_000
/** Nobody changes a cable in so short a time: the same answer is right for the next test too. */
const SAME_CABLE_MS = 1000
/** Old testers don't say when they measured, and two dark fibers can give the same. */
const REPEAT_MS = { timely: 1500, late: 60_000 }

/** Null while nobody waits, or a command is on its way. */
let question: Question | null = { purpose: 'test' }
let silences: Silence[] = []
const heard = new Map<string, Heard>()
let pending: { purpose: Purpose; data: TestData; at: number } | undefined

/** The same for each repetition of an answer. */
const keyOf = ({ isReceptionTime, timeStamp, ...reading }: TestData): string =>
  toJson(isReceptionTime ? reading : { ...reading, timeStamp })

// What the tester is asked

/** What comes from now on was measured before. */
export function expectNothing(): void {
  const { at, isTimed = false } = question ?? {}
  if (at !== undefined) {
    const from = (isTimed && toTesterTime(at)) || Number.NEGATIVE_INFINITY
    const until = (isTimed && toTesterTime(now())) || Number.POSITIVE_INFINITY
    silences.push({ from, until })
  }
  question = null
}

/**
 * Tells what the tester measures from now on: at a command of this app, or because it has announced
 * it. The far end of a link may send the time of a clock that this app knows nothing of.
 */
export function awaitAnswer(purpose: Purpose, { isTimed = true } = {}): void {
  expectNothing()
  question = { purpose, at: now(), isTimed }
}

/** The screen that took the reference has gone: what still comes must not become one. */
export function giveUpReference(): void {
  if (question?.purpose === 'reference') expectNothing()
  if (pending?.purpose === 'reference') pending = undefined
}

/** The time for an answer is up; it may still come. */
export function noteSilence(): void {
  if (question) question.isOverdue = true
  // No better answer came than the one refused: it may have been the clock that was wrong.
  silences = silences.filter(({ hasExplained }) => !hasExplained)
}

/** Another tester, or the same one anew, answers to nothing that was asked before. */
export function forgetAnswers(): void {
  question = { purpose: 'test' }
  pending = undefined
  heard.clear()
  silences = []
  forgetTesterClock()
}

/** The tester that was connected has been told the time. */
export function noteClockSet(milliseconds: number): void {
  noteTesterTime(milliseconds)
  silences = [{ from: milliseconds - OLDEST_MS, until: milliseconds }]
}

// What it answers

function isRepeated(former: Heard, { purpose, at }: Question, isTimed: boolean): boolean {
  const age = now() - former.at
  if (former.isTimely && at !== undefined && age < SAME_CABLE_MS) return false
  if (isTimed || purpose !== former.purpose) return true
  return age < REPEAT_MS[former.isTimely ? 'timely' : 'late']
}

/** Whether the tester measured before the command, and could have something to tell from then. */
function isLate(testerTime: number, { at, isTimed, after }: Question): boolean {
  const askedAt = after ?? (isTimed && at !== undefined && toTesterTime(at))
  if (!askedAt || testerTime >= askedAt - TOLERANCE_MS) return false
  const explaining = silences.find(
    ({ from, until }) => testerTime > from - TOLERANCE_MS && testerTime < until + TOLERANCE_MS,
  )
  // Without one the tester's clock was set meanwhile.
  if (explaining) explaining.hasExplained = true
  return explaining !== undefined
}

/** What an answer is good for; undefined when it is not the one that is awaited. */
export function takeAnswer(data: TestData): Purpose | undefined {
  const key = keyOf(data)
  const former = heard.get(key)
  const testerTime = (!data.isReceptionTime && data.timeStamp) || undefined
  const refuse = (reason: string): undefined => {
    logInfo(`Completion ignored | ${reason} | ${key}`, LogCategory.BLECOMMUNICATION)
    if (!former) {
      heard.set(key, { purpose: question?.purpose ?? 'test', at: now(), isTimely: false })
    }
  }
  if (!question) return refuse('before the command')
  if (former && isRepeated(former, question, testerTime !== undefined)) return refuse('repeated')
  if (testerTime && isLate(testerTime, question)) return refuse('late')

  const { purpose, at, isTimed, isOverdue = false } = question
  heard.set(key, { purpose, at: now(), isTimely: at !== undefined && !isOverdue })
  if (testerTime && isTimed && at !== undefined) reviewTesterClock(testerTime, at)
  // A test may have a second direction, which the far end starts.
  question = { purpose: 'test', after: testerTime }
  pending = { purpose, data, at: now() }
  return purpose
}

/** Hands over, once, an answer that came while nobody listened; null when it is too old. */
export function consumePendingAutoTestCompletion(purpose: Purpose = 'test'): TestData | null {
  const kept = pending
  pending = undefined
  return kept?.purpose === purpose && now() - kept.at <= KEPT_MS ? kept.data : null
}

/** Forgets the kept answer; given one, only if it is the same. */
export function clearPendingAutoTestCompletion(data?: TestData): void {
  if (!data || (pending && keyOf(pending.data) === keyOf(data))) pending = undefined
}

/** What a tester tells when asked may be an answer to something else, which it repeats meanwhile. */
export function isAnswerToOther(data: TestData, answer: TestData): boolean {
  const key = keyOf(data)
  return key !== keyOf(answer) && heard.has(key)
}
