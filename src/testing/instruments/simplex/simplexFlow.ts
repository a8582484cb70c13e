// What the user does with a fiber whose readings flow: take a reference, save a result.

import type { Flow } from '../../../core/flow'

export type SimplexState =
  | 'idle'
  /** Whether the reference cord is plugged in. */
  | 'asking'
  | 'referring'
  /** What the cords let through. */
  | 'referenceShown'
  | 'saving'
  /** The second tap of two would save the same fiber under the next label. */
  | 'saved'
  /** All labels of the job have results, and the first one would get another. */
  | 'confirmingRepeat'
  // Why it was refused.
  | 'noData'
  | 'lengthInvalid'
  | 'labelMissing'

export type SimplexEvent =
  | 'refer'
  | 'confirm'
  | 'showReference'
  | 'save'
  /** The user has read what was shown. */
  | 'dismiss'
  /** The tester has gone, or the screen closes. */
  | 'cutOff'
  | 'done'
  | 'unread'
  | 'badLength'
  | 'unlabelled'
  | 'labelsUsed'
  | 'rested'

export type SimplexEffect = 'takeReference' | 'store' | 'storeRepeated' | 'rest'

const idle = { to: 'idle' } as const
const noData = { to: 'noData' } as const
const lengthInvalid = { to: 'lengthInvalid' } as const

export const simplexFlow: Flow<SimplexState, SimplexEvent, SimplexEffect> = {
  idle: {
    refer: { to: 'asking' },
    showReference: { to: 'referenceShown' },
    save: { to: 'saving', effects: ['store'] },
  },
  asking: {
    confirm: { to: 'referring', effects: ['takeReference'] },
    dismiss: idle,
    cutOff: idle,
  },
  referring: {
    done: { to: 'referenceShown' },
    unread: noData,
    badLength: lengthInvalid,
    failure: idle,
    cutOff: idle,
  },
  referenceShown: { dismiss: idle },
  // A result on its way to the disk does not need its tester.
  saving: {
    done: { to: 'saved', effects: ['rest'] },
    unread: noData,
    badLength: lengthInvalid,
    unlabelled: { to: 'labelMissing' },
    labelsUsed: { to: 'confirmingRepeat' },
    failure: idle,
  },
  confirmingRepeat: {
    confirm: { to: 'saving', effects: ['storeRepeated'] },
    dismiss: idle,
  },
  saved: { rested: idle, refer: { to: 'asking' }, showReference: { to: 'referenceShown' } },
  noData: { dismiss: idle },
  lengthInvalid: { dismiss: idle },
  labelMissing: { dismiss: idle },
}

export const isWorking = (state: SimplexState): boolean =>
  state === 'referring' || state === 'saving' || state === 'saved'
