import type { Flow } from '../../core/flow'

export type InstrumentState =
  /** Nobody looks, or the tester has gone. */
  | 'away'
  | 'asking'
  /** On or off, as the tester said last. */
  | 'ready'
  | 'starting'
  | 'stopping'
  /** From one wavelength to the automatic mode, or back. */
  | 'switching'
  /** From one wavelength to another, without a stop between them. */
  | 'tuning'
  /** The tester needs a moment before the next start or stop. */
  | 'resting'

export type InstrumentEvent =
  | 'enter'
  /** What runs was known before anybody looked. */
  | 'told'
  | 'leave'
  | 'start'
  | 'stop'
  | 'switch'
  | 'tune'
  /** The tester has told what runs, or has carried out a command. */
  | 'answer'
  | 'rested'

export type InstrumentEffect = 'ask' | 'askLater' | 'start' | 'stop' | 'switch' | 'tune' | 'rest'

const ask = { to: 'asking', effects: ['ask'] } as const
const leave = { to: 'away' } as const
const rest = { to: 'resting', effects: ['rest'] } as const
const change = { to: 'switching', effects: ['switch'] } as const
const tune = { to: 'tuning', effects: ['tune'] } as const

/**
 * A light source or a power meter of a tester. A command that was refused, or not answered in time, may
 * have been carried out all the same: the tester is asked what runs now. An answer that comes after that
 * finds nobody waiting.
 */
export const instrumentFlow: Flow<InstrumentState, InstrumentEvent, InstrumentEffect> = {
  away: { enter: ask, told: { to: 'ready' } },
  // Without an answer it stays as it was shown, and can be started and stopped. It is asked again, as
  // light that is on must not be shown as off.
  asking: {
    answer: { to: 'ready' },
    failure: { to: 'ready', effects: ['askLater'] },
    // Light that is on need not wait for an answer.
    stop: { to: 'stopping', effects: ['stop'] },
    leave,
  },
  ready: {
    enter: ask,
    start: { to: 'starting', effects: ['start'] },
    stop: { to: 'stopping', effects: ['stop'] },
    switch: change,
    tune,
    failure: ask,
    leave,
  },
  starting: { answer: rest, failure: ask, leave },
  stopping: { answer: { to: 'ready' }, failure: ask, leave },
  switching: { answer: rest, failure: ask, leave },
  // What is pressed meanwhile would overtake it, and the tester would go on after a stop.
  tuning: { answer: { to: 'ready' }, failure: ask, leave },
  resting: {
    rested: { to: 'ready' },
    switch: change,
    tune,
    failure: ask,
    leave,
  },
}

/** The other instrument of the tester then waits with its own commands. */
export const isStarting = (state: InstrumentState): boolean =>
  state === 'starting' || state === 'switching' || state === 'resting'

/** What is chosen now would not be what the tester is about to run. */
export const isUnderWay = (state: InstrumentState): boolean =>
  ['asking', 'starting', 'stopping', 'switching', 'tuning'].includes(state)

/** A press has to wait. Light that is on can be stopped also while the tester is asked again. */
export const isBusy = (state: InstrumentState, isOn: boolean): boolean =>
  isStarting(state) || (isUnderWay(state) && !(isOn && state === 'asking'))
