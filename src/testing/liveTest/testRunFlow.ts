// How a live test moves on.

import type { Flow, Step } from '../../core/flow'

export type RunState =
  /** Nothing runs; the last result may be on show. */
  | 'idle'
  /** Whether a test may start. */
  | 'checking'
  /** The next result would take the place of one that is not saved. */
  | 'confirmingLoss'
  /** The label of the reference cord has results already. */
  | 'confirmingLabel'
  /** All labels of the job have results, and the first one would get another. */
  | 'confirmingRepeat'
  | 'confirmingNoReference'
  /** The same after a test that was not started here, or that met another far tester. */
  | 'confirmingUnreferenced'
  /** The disk is full: a result could not be saved. */
  | 'confirmingNoRoom'
  /** Tester, job and connection do not fit together. */
  | 'refused'
  | 'measuring'
  /** One direction is measured; for the other one the cables must be swapped. */
  | 'awaitingSwap'
  | 'grading'
  | 'timedOut'
  /** The tester did not take the command. */
  | 'notStarted'
  /** The two testers of a link run different firmware. */
  | 'firmwareDiffers'

export type RunEvent =
  | 'start'
  /** Someone started the test on the tester or at the other end. */
  | 'farStart'
  // What the checks found.
  | 'unsaved'
  | 'labelUsed'
  | 'labelsUsed'
  | 'noReference'
  | 'noRoom'
  | 'mismatch'
  | 'allowed'
  // What the user says to a question.
  | 'confirm'
  | 'dismiss'
  // What becomes of the measurement.
  | 'answer'
  | 'silence'
  | 'commandRefused'
  /** The tester has gone, or the screen closes. */
  | 'cutOff'
  | 'firstDirection'
  | 'differentFirmware'
  | 'result'
  | 'failure'

type RunEffect =
  | 'check'
  /** Saves what is on show: nobody can be asked. */
  | 'keepResult'
  /** Gives the test its label and its place in a series. */
  | 'begin'
  /** The far end doesn't know for which tester this app's job is. */
  | 'checkTester'
  | 'armWatchdog'
  | 'stopWatchdog'
  | 'sendCommand'
  | 'grade'
  /** No test runs any more, for the tester and for the rest of the app. */
  | 'end'
  | 'settleResult'
  | 'scheduleNext'
  | 'endSeries'
  | 'openHub'

type RunStep = Step<RunState, RunEffect>

const check: RunStep = { to: 'checking', effects: ['check'] }
const followFarEnd: RunStep = {
  to: 'measuring',
  effects: ['keepResult', 'begin', 'armWatchdog', 'checkTester'],
}
const question = { confirm: check, farStart: followFarEnd, cutOff: { to: 'idle' } } as const
const leave: RunStep = { to: 'idle', effects: ['openHub'] }
const grade: RunStep = { to: 'grading', effects: ['stopWatchdog', 'grade'] }
/** An answer that comes all the same is the one that the technician waits for. */
const message: Flow<RunState, RunEvent, RunEffect>[RunState] = {
  answer: grade,
  dismiss: leave,
  start: check,
  farStart: followFarEnd,
  // The user is told of that instead.
  cutOff: { to: 'idle' },
}
const giveUp: RunStep = { to: 'idle', effects: ['stopWatchdog', 'end'] }

export const testRunFlow: Flow<RunState, RunEvent, RunEffect> = {
  idle: { start: check, farStart: followFarEnd },
  checking: {
    unsaved: { to: 'confirmingLoss' },
    labelUsed: { to: 'confirmingLabel' },
    labelsUsed: { to: 'confirmingRepeat' },
    noReference: { to: 'confirmingNoReference' },
    noRoom: { to: 'confirmingNoRoom' },
    mismatch: { to: 'refused', effects: ['scheduleNext'] },
    allowed: { to: 'measuring', effects: ['begin', 'armWatchdog', 'sendCommand'] },
    farStart: followFarEnd,
    failure: { to: 'idle', effects: ['scheduleNext'] },
    cutOff: { to: 'idle' },
  },
  confirmingLoss: { ...question, dismiss: { to: 'idle' } },
  confirmingLabel: { ...question, dismiss: { to: 'idle' } },
  confirmingRepeat: { ...question, dismiss: leave },
  confirmingNoReference: { ...question, dismiss: leave },
  confirmingNoRoom: { ...question, dismiss: leave },
  refused: { dismiss: leave, start: check, farStart: followFarEnd },
  measuring: {
    answer: grade,
    mismatch: { to: 'refused', effects: ['stopWatchdog', 'end', 'scheduleNext'] },
    silence: { to: 'timedOut', effects: ['end', 'scheduleNext'] },
    commandRefused: { to: 'notStarted', effects: ['stopWatchdog', 'end', 'scheduleNext'] },
    failure: { to: 'idle', effects: ['stopWatchdog', 'end', 'scheduleNext'] },
    cutOff: giveUp,
  },
  awaitingSwap: {
    confirm: { to: 'measuring', effects: ['armWatchdog', 'sendCommand'] },
    // The other end has swapped its cables and gone on.
    answer: grade,
    dismiss: { to: 'idle', effects: ['end', 'openHub'] },
    cutOff: giveUp,
  },
  // Everything is measured: a tester that goes now takes nothing with it.
  grading: {
    firstDirection: { to: 'awaitingSwap' },
    noReference: { to: 'confirmingUnreferenced', effects: ['end', 'scheduleNext'] },
    differentFirmware: { to: 'firmwareDiffers', effects: ['end', 'endSeries'] },
    result: { to: 'idle', effects: ['end', 'settleResult'] },
    failure: { to: 'idle', effects: ['end', 'scheduleNext'] },
  },
  confirmingUnreferenced: {
    confirm: { to: 'grading', effects: ['grade'] },
    dismiss: leave,
    start: check,
    farStart: followFarEnd,
    // Only the tester that measured turns its counts into levels.
    cutOff: { to: 'idle' },
  },
  timedOut: message,
  notStarted: message,
  firmwareDiffers: { dismiss: leave, farStart: followFarEnd },
}

const running: readonly RunState[] = ['measuring', 'awaitingSwap', 'grading']

/** The cable is being tested: there is nothing else to show or to do. */
export const isRunning = (state: RunState): boolean => running.includes(state)

/** What was begun is not over yet. */
export const isBusy = (state: RunState): boolean => state === 'checking' || isRunning(state)
