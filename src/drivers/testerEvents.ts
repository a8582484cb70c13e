import { appEvents, type Subscription } from '../core/eventBus'
import type { CopperWiremap, MPOFiberNotification, MPOWiremap, PoEData } from '../core/records'
import { CopperTesterEventListener, FiberTesterEventListener } from '../packets/constants'
import type { FirmwareAck, FirmwareRequest } from '../packets/firmware'
import type { PowerMeterReading, SimplexReading } from '../packets/instruments'
import type { DualEndedData, LoopbackData } from '../packets/testData'
import type { FiberWiremapStatus } from '../packets/wiremap'

export type WiremapReport = FiberWiremapStatus | CopperWiremap | PoEData

/** What testers say, by the keys of `FiberTesterEventListener` and `CopperTesterEventListener`. */
export interface TesterEvents {
  /** Charging state; 1, 2 and 3 mean charging. */
  BATTERY_POWER_STATUS: number
  /** Percent. */
  BATTERY_REMAINING_STATUS_CHANGED: number
  /** Percent; from simulated testers only, as the next two. */
  BATTERY_RRMAINIG_STATUS: number
  BATTERY_VOLTAGE_STATUS: number
  CABLE_CONNECTIVITY_STATUS: number
  /** How far a running test or set reference is. */
  SET_REFERNCE_STATUS_VALUE: number
  /** A test was started on the tester: its command, or the single byte 9 at its end. */
  SET_REFERENCE_OR_AUTO_TEST_START_STATUS: number[]
  AUTO_TEST_LOOPBACK_DATA_VALUE: LoopbackData
  SET_REF_DATA_VALUE: DualEndedData
  POWER_METER_READ_STATUS: PowerMeterReading
  SIMPLEX_POWER_METER_READ_STATUS: SimplexReading
  DARK_VOLTAGE_STATUS: number
  DARK_VOLTAGE_2_STATUS: number
  WIREMAP_STATUS: WiremapReport
  /** From an MPO tester the results of all fibers, at the end of each round. */
  WIREMAP_STATUS_GLOBAL: WiremapReport | MPOWiremap
  MPO_WIREMAP_RAW_STATUS: MPOFiberNotification
  /** Byte 0 is the channel that the fault locator lights. */
  MPO_VFL_ACTIVE_CHANNEL_STATUS: number[]
  FIRMWARE_REQUEST_STATUS: FirmwareRequest
  FIRMWARE_ACK_STATUS: FirmwareAck
  /** A copper tester's answer during its firmware update. */
  FIRMWARE_INDICATION_STATUS: number
}

const names: Readonly<Record<keyof TesterEvents, string>> = {
  ...FiberTesterEventListener,
  ...CopperTesterEventListener,
}

export function onTesterEvent<E extends keyof TesterEvents>(
  event: E,
  listener: (payload: TesterEvents[E]) => void,
): Subscription {
  return appEvents.addListener(names[event], listener)
}

export function raiseTesterEvent<E extends keyof TesterEvents>(
  event: E,
  payload: TesterEvents[E],
): void {
  appEvents.emit(names[event], payload)
}
