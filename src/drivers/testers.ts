import type { CopperTesterManager } from './copperTester'
import type { FiberTesterManager } from './fiberTester'
import type { MPOTestDeviceManager } from './mpoTester'

type Public<T> = Pick<T, keyof T>
type Optional<T, K extends keyof T> = Omit<T, K> & Partial<Pick<T, K>>

/** Most simulated testers lack these; look before you call. */
type OnlyReal =
  | 'resetBatteryStatus'
  | 'batteryStatusRevision'
  | 'normalizeBatteryPercentage'
  | 'get_SetRef_6611'
  | 'getMPODeviceRole'
  | 'setMPODeviceRole'
  | 'getMPOPowerMeterCalibration'
  | 'getCopperDeviceCalibration'
  | 'startMPOVFLActiveChannelNotification'
  | 'stopMPOVFLActiveChannelNotification'

/** What every tester offers, real or simulated. */
export type FiberTester = Optional<Public<FiberTesterManager>, OnlyReal>

type Added<T> = Omit<T, keyof FiberTesterManager>

export type CopperTester = FiberTester & Added<CopperTesterManager>

export type MpoTester = FiberTester &
  Added<MPOTestDeviceManager> &
  Pick<MPOTestDeviceManager, 'getVFL'>

/** The tester in use, whatever its kind: what only some kinds have may be missing. */
export type Tester = FiberTester & Partial<Added<CopperTester>> & Partial<Added<MpoTester>>
