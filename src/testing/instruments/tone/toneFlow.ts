import type { Flow } from '../../../core/flow'

export type ToneState =
  /** Nobody looks, or there is no tester. */
  | 'away'
  | 'asking'
  | 'off'
  | 'starting'
  | 'on'
  /** To another tone, or other wires. */
  | 'changing'
  | 'stopping'
  /** Being stopped because the screen was left. */
  | 'ending'

export type ToneEvent =
  | 'enter'
  | 'leave'
  /** The tester has gone. */
  | 'lost'
  | 'press'
  | 'choose'
  /** The tester says that it plays, or that it does not. */
  | 'plays'
  | 'silent'
  /** It has not said what it does. */
  | 'unknown'

export type ToneEffect = 'pauseLoopTest' | 'ask' | 'command' | 'resumeLoopTest'

const lost = { to: 'away' } as const
const end = { to: 'ending', effects: ['command'] } as const
const change = { to: 'changing', effects: ['command'] } as const
const stop = { to: 'stopping', effects: ['command'] } as const

/**
 * The tone of a copper tester. A command that was refused, or not answered in time, may have been carried
 * out all the same: the tester is asked what it does now.
 */
export const toneFlow: Flow<ToneState, ToneEvent, ToneEffect> = {
  away: { enter: { to: 'asking', effects: ['pauseLoopTest', 'ask'] } },
  asking: {
    // It may play without a target: it gets the one that is shown.
    plays: change,
    silent: { to: 'off' },
    unknown: { to: 'off' },
    leave: end,
    lost,
  },
  off: {
    press: { to: 'starting', effects: ['command'] },
    leave: { to: 'away', effects: ['resumeLoopTest'] },
    lost,
  },
  starting: {
    plays: { to: 'on' },
    choose: { to: 'starting', effects: ['command'] },
    failure: { to: 'asking', effects: ['ask'] },
    leave: end,
    lost,
  },
  on: { press: stop, choose: change, silent: { to: 'off' }, leave: end, lost },
  changing: {
    plays: { to: 'on' },
    press: stop,
    choose: change,
    failure: { to: 'on', effects: ['ask'] },
    leave: end,
    lost,
  },
  stopping: {
    silent: { to: 'off' },
    failure: { to: 'on', effects: ['ask'] },
    leave: end,
    lost,
  },
  ending: {
    silent: { to: 'away', effects: ['resumeLoopTest'] },
    // The hub goes on showing it as on, and leads back here.
    failure: { to: 'away' },
    enter: { to: 'asking', effects: ['ask'] },
    lost,
  },
}

const playing: readonly ToneState[] = ['on', 'changing', 'stopping']
export const isPlaying = (state: ToneState): boolean => playing.includes(state)
