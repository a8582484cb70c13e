// How a certificate of calibration comes about.
import type { Flow } from '../../core/flow'

export type CertificateState =
  | 'idle'
  | 'checkingNetwork'
  /** The user is told that there is no certificate without a network. */
  | 'offline'
  /** Texts and the tester's reference come from the cloud. */
  | 'gathering'
  /** The tester has to measure its light source, for which it needs a cord. */
  | 'askingForCord'
  | 'measuring'
  | 'writing'
  | 'finished'

export type CertificateEvent =
  | 'press'
  | 'online'
  | 'offline'
  /** The power of the light source is known. */
  | 'known'
  | 'unknown'
  | 'confirm'
  | 'written'
  /** The user has read it, or wants no more of it. */
  | 'dismiss'

type CertificateEffect = 'checkNetwork' | 'gather' | 'measure' | 'write' | 'tellFailure'

const failure = { to: 'idle', effects: ['tellFailure'] } as const
const known = { to: 'writing', effects: ['write'] } as const
const dismiss = { to: 'idle' } as const

export const certificateFlow: Flow<CertificateState, CertificateEvent, CertificateEffect> = {
  idle: { press: { to: 'checkingNetwork', effects: ['checkNetwork'] } },
  checkingNetwork: {
    online: { to: 'gathering', effects: ['gather'] },
    offline: { to: 'offline' },
    failure,
  },
  offline: { dismiss },
  gathering: { known, unknown: { to: 'askingForCord' }, failure },
  askingForCord: { confirm: { to: 'measuring', effects: ['measure'] }, dismiss },
  measuring: { known, failure, dismiss },
  writing: { written: { to: 'finished' }, failure },
  finished: { dismiss },
}
