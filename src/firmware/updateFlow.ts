// How the update of a tester's firmware moves on.
import type { Flow, Step } from '../core/flow'

export type UpdateState =
  | 'ready'
  /** All that the tester is to receive must be here before the first byte leaves. */
  | 'preparing'
  | 'sendingProcessor'
  /** The tester has yet to ask for the new firmware of its radio. */
  | 'askingRadio'
  | 'replacingRadio'
  | 'sendingCopper'
  /** The copper tester has all of it, and restarts by itself. */
  | 'confirmingCopper'
  // How it ended.
  | 'succeeded'
  | 'failed'
  /** The phone could not begin with the radio, which is as it was. */
  | 'radioNotStarted'
  | 'copperNotReady'
  /** The copper tester answered, but not that it restarts. */
  | 'copperUnconfirmed'
  /** The copper tester said nothing more. */
  | 'copperSilent'

export type UpdateEvent =
  | 'press'
  // What comes next.
  | 'copperDue'
  | 'processorDue'
  | 'radioDue'
  | 'nothingDue'
  // What the tester does.
  | 'refused'
  | 'asked'
  | 'received'
  | 'notReady'
  | 'confirmed'
  | 'unconfirmed'
  | 'silent'
  | 'lost'
  // What the phone does with the radio.
  | 'replaced'
  | 'notStarted'
  /** The user has read how it ended. */
  | 'dismiss'
  /** The screen closes. */
  | 'cutOff'

export type UpdateEffect =
  | 'prepare'
  | 'sendProcessor'
  | 'askRadio'
  | 'replaceRadio'
  | 'sendCopper'
  | 'tellRefusal'
  | 'restart'
  | 'letGo'

type UpdateFlow = Flow<UpdateState, UpdateEvent, UpdateEffect>

const message: UpdateFlow[UpdateState] = { dismiss: { to: 'ready' } }
const cutOff: Step<UpdateState, UpdateEffect> = { to: 'ready' }
const failed: Step<UpdateState, UpdateEffect> = { to: 'failed' }
/** The tester keeps what it had, or waits for another try. */
const failures = { lost: failed, failure: failed, cutOff }
const refused: Step<UpdateState, UpdateEffect> = { to: 'ready', effects: ['tellRefusal'] }
const radioDue: Step<UpdateState, UpdateEffect> = { to: 'askingRadio', effects: ['askRadio'] }
const copperSilent: Step<UpdateState, UpdateEffect> = { to: 'copperSilent', effects: ['letGo'] }

export const updateFlow: UpdateFlow = {
  ready: { press: { to: 'preparing', effects: ['prepare'] } },
  preparing: {
    copperDue: { to: 'sendingCopper', effects: ['sendCopper'] },
    processorDue: { to: 'sendingProcessor', effects: ['sendProcessor'] },
    radioDue,
    nothingDue: { to: 'ready' },
    ...failures,
  },
  sendingProcessor: {
    radioDue,
    received: { to: 'succeeded', effects: ['restart'] },
    refused,
    ...failures,
  },
  askingRadio: {
    asked: { to: 'replacingRadio', effects: ['replaceRadio'] },
    refused,
    ...failures,
  },
  // The link ends meanwhile, which says nothing.
  replacingRadio: {
    replaced: { to: 'succeeded' },
    notStarted: { to: 'radioNotStarted' },
    failure: failed,
    cutOff,
  },
  sendingCopper: {
    received: { to: 'confirmingCopper' },
    notReady: { to: 'copperNotReady' },
    ...failures,
  },
  confirmingCopper: {
    confirmed: { to: 'succeeded', effects: ['letGo'] },
    unconfirmed: { to: 'copperUnconfirmed' },
    silent: copperSilent,
    lost: copperSilent,
    cutOff,
  },
  succeeded: message,
  failed: message,
  radioNotStarted: message,
  copperNotReady: message,
  copperUnconfirmed: message,
  copperSilent: message,
}

const busy: readonly UpdateState[] = [
  'preparing',
  'sendingProcessor',
  'askingRadio',
  'replacingRadio',
  'sendingCopper',
  'confirmingCopper',
]

export const isUpdating = (state: UpdateState): boolean => busy.includes(state)
