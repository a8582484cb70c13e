import type { ValueOf } from '../core/constants'
import { appEvents, type Subscription } from '../core/eventBus'
import type { CopperWiremap, MPOFiberNotification, MPOWiremap, PoEData } from '../core/records'
import type { FirmwareAck, FirmwareRequest } from '../packets/firmware'
import type { PowerMeterReading, SimplexReading } from '../packets/instruments'
import type { DualEndedData, LoopbackData } from '../packets/testData'
import type { FiberWiremapStatus } from '../packets/wiremap'

const prefix = 'com.marvextech.marvex.'

/** Names under which the app hears its testers. Two of them hold a blank; they are compared whole. */
export const FiberTesterEventListener = {
  BATTERY_POWER_STATUS: `${prefix}BATTERY_POWER_STATUS`,
  BATTERY_REMAINING_STATUS_CHANGED: `${prefix}BATTERY_RRMAINIG_STATUS_Dum my`,
  BATTERY_RRMAINIG_STATUS: `${prefix}BATTERY_RRMAINIG_STATUS`,
  BATTERY_VOLTAGE_STATUS: `${prefix}BATTERY_VOLTAGE_STATUS `,
  CABLE_CONNECTIVITY_STATUS: `${prefix}CABLE_CONNECTIVITY_STATUS`,
  SET_REFERNCE_STATUS_VALUE: `${prefix}SET_REFERNCE_STATUS_VALUE`,
  SET_REFERENCE_OR_AUTO_TEST_START_STATUS: `${prefix}SET_REFERENCE_OR_AUTO_TEST_START_STATUS`,
  AUTO_TEST_LOOPBACK_DATA_VALUE: `${prefix}AUTO_TEST_LOOPBACK_DATA_VALUE`,
  SET_REF_DATA_VALUE: `${prefix}SET_REF_DATA_VALUE`,
  POWER_METER_READ_STATUS: `${prefix}POWER_METER_READ_STATUS`,
  SIMPLEX_POWER_METER_READ_STATUS: `${prefix}SIMPLEX_POWER_METER_READ_STATUS`,
  DARK_VOLTAGE_STATUS: `${prefix}DARK_VOLTAGE_STATUS`,
  DARK_VOLTAGE_2_STATUS: `${prefix}DARK_VOLTAGE_2_STATUS`,
  WIREMAP_STATUS: `${prefix}WIREMAP_STATUS`,
  WIREMAP_STATUS_GLOBAL: `${prefix}WIREMAP_STATUS_GLOBAL`,
  MPO_WIREMAP_RAW_STATUS: `${prefix}MPO_WIREMAP_RAW_STATUS`,
  MPO_VFL_ACTIVE_CHANNEL_STATUS: `${prefix}MPO_VFL_ACTIVE_CHANNEL_STATUS`,
  FIRMWARE_REQUEST_STATUS: `${prefix}FIRMWARE_REQUEST_STATUS`,
  FIRMWARE_ACK_STATUS: `${prefix}FIRMWARE_ACK_STATUS`,
} as const
export type FiberTesterEventListener = ValueOf<typeof FiberTesterEventListener>

export const CopperTesterEventListener = {
  FIRMWARE_INDICATION_STATUS: `${prefix}FIRMWARE_INDICATION_STATUS`,
} as const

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
