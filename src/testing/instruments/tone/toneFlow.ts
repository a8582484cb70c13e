import type { Flow } from '../../../core/flow'

type ToneState =
  /** There is no tester, or nobody has looked yet. */
  | 'unasked'
  | 'asking'
  | 'off'
  | 'starting'
  | 'on'
  /** To another tone, or other wires. */
  | 'changing'
  | 'stopping'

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
  /** It has not said what it does, and last it was silent, or played. */
  | 'seemsSilent'
  | 'seemsToPlay'

export type ToneEffect = 'recall' | 'pauseLoopTest' | 'ask' | 'command' | 'resumeLoopTest'

const lost = { to: 'unasked' } as const
const ask = { to: 'asking', effects: ['recall', 'pauseLoopTest', 'ask'] } as const
const change = { to: 'changing', effects: ['command'] } as const
const stop = { to: 'stopping', effects: ['command'] } as const
const rest = { to: 'off', effects: ['resumeLoopTest'] } as const

/**
 * The tone of a copper tester, which goes on without its screen. A command that was refused, or not
 * answered in time, may have been carried out all the same: the tester is asked what it does now.
 */
export const toneFlow: Flow<ToneState, ToneEvent, ToneEffect> = {
  unasked: { enter: ask },
  asking: {
    // It may play without a target: it gets the one that is shown.
    plays: change,
    silent: rest,
    seemsSilent: rest,
    seemsToPlay: { to: 'on' },
    lost,
  },
  off: {
    enter: ask,
    press: { to: 'starting', effects: ['pauseLoopTest', 'command'] },
    leave: rest,
    lost,
  },
  starting: {
    plays: { to: 'on' },
    choose: { to: 'starting', effects: ['command'] },
    failure: { to: 'asking', effects: ['ask'] },
    lost,
  },
  on: { enter: ask, press: stop, choose: change, silent: rest, lost },
  changing: {
    plays: { to: 'on' },
    press: stop,
    choose: change,
    failure: { to: 'on', effects: ['ask'] },
    lost,
  },
  stopping: { silent: rest, failure: { to: 'on', effects: ['ask'] }, lost },
}
