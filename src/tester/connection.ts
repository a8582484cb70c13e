import type { DeviceRole, ProfileType } from '../core/constants'
import { LiveValue } from '../core/liveValue'
import { getActiveRouteName } from '../ui/navigation'
import type { FirmwareVersions } from './FirmwareUpdateModelComponent'

export type ConnectState =
  | { phase: 'idle' }
  | { phase: 'connecting'; name: string; progress: number; step: string }
  /** The connect failed, and the radio did not let go of the tester. */
  | { phase: 'stuck' }
  | { phase: 'disconnecting' }
  // What the user has to know or to decide before the tester is used.
  | { phase: 'updateFirmware'; versions: FirmwareVersions; isInstallable: boolean }
  | { phase: 'firmwareUpToDate' }
  | { phase: 'jobSwitched'; jobType: ProfileType }
  // Of MPO testers, which are let go then.
  | { phase: 'unsupportedRadio'; version: string }
  /** The first answer counts; none lets the tester go. */
  | { phase: 'choosingRole'; answer: (role?: DeviceRole) => void }
  /** With its new role the tester will soon be on the air again. */
  | { phase: 'restarting'; id: string }

export const idle: ConnectState = { phase: 'idle' }

/** The connect under way, and how it ended. It goes on without its screen. */
export const connection = new LiveValue<ConnectState>(idle)

/** A tester may be linked that is not ready for use. */
export const isConnecting = (): boolean =>
  ['connecting', 'choosingRole'].includes(connection.read().phase)

/** The user may have gone elsewhere meanwhile, as when a tester began a test. */
export const isAwaited = (): boolean => getActiveRouteName() === 'BleScan'
