// How a set reference moves on: where each event leads, and what must be done on the way. An event
// that a state does not list changes nothing there.

export type ReferenceState =
  | 'idle'
  /** How the tester is cabled. */
  | 'checking'
  /** The command has yet to leave; what the tester says now belongs to an earlier run. */
  | 'starting'
  | 'measuring'
  /** The tester has measured; its data become the reference. */
  | 'reading'
  // How it ended.
  | 'cableBroken'
  | 'setupDiffers'
  | 'unsuccessful'
  /** The two testers of a link run different firmware. */
  | 'firmwareDiffers'
  | 'cordTooLong'
  | 'done'
  /** The main tester, at the other end, took the reference. */
  | 'doneAtRemote'

export type ReferenceEvent =
  | 'press'
  /** The user has read how it ended. */
  | 'dismiss'
  // What the check found.
  | 'allowed'
  | 'broken'
  | 'otherSetup'
  | 'unknown'
  | 'commandSent'
  // What becomes of the measurement.
  | 'answer'
  | 'silence'
  /** The tester has gone, or the screen closes. */
  | 'cutOff'
  | 'failure'
  | 'differentFirmware'
  | 'tooLong'
  | 'storedByMain'
  | 'storedByRemote'
  /** By a tester that does not say which end it is, or of an MPO tester. */
  | 'stored'

export type ReferenceEffect =
  | 'check'
  /** Gives the tester its time, and soon the command. */
  | 'start'
  /** Nothing of this run reports any more. */
  | 'end'
  | 'read'
  | 'recordError'

interface Step {
  to: ReferenceState
  effects?: readonly ReferenceEffect[]
}

type Steps = Partial<Record<ReferenceEvent, Step>>

const press: Step = { to: 'checking', effects: ['end', 'check'] }
const answer: Step = { to: 'reading', effects: ['end', 'read'] }
const cutOff: Step = { to: 'idle', effects: ['end'] }
const silence: Step = { to: 'unsuccessful', effects: ['end', 'recordError'] }

/** The tester may answer late, or be started at the other end, while a message is being read. */
const message: Steps = { dismiss: { to: 'idle' }, press, answer }

export const setReferenceFlow: Readonly<Record<ReferenceState, Steps>> = {
  idle: { press, answer },
  checking: {
    allowed: { to: 'starting', effects: ['start'] },
    broken: { to: 'cableBroken' },
    otherSetup: { to: 'setupDiffers' },
    unknown: { to: 'idle' },
    cutOff,
  },
  starting: { commandSent: { to: 'measuring' }, silence, cutOff },
  measuring: { answer, silence, cutOff, stored: { to: 'idle', effects: ['end'] } },
  reading: {
    storedByMain: { to: 'done' },
    storedByRemote: { to: 'doneAtRemote' },
    stored: { to: 'idle' },
    tooLong: { to: 'cordTooLong' },
    differentFirmware: { to: 'firmwareDiffers' },
    failure: { to: 'unsuccessful' },
    cutOff,
  },
  cableBroken: message,
  setupDiffers: message,
  unsuccessful: message,
  firmwareDiffers: message,
  cordTooLong: message,
  done: message,
  doneAtRemote: message,
}

const busy: readonly ReferenceState[] = ['checking', 'starting', 'measuring', 'reading']

export const isReferenceBusy = (state: ReferenceState): boolean => busy.includes(state)
