/*
 * Translates the tester's numeric status and connection type into what the set-up drawing needs.
 * It keeps no state; unless the caller passes a set-up, it is read from the current profile at
 * each call.
 */
import {
  ConnectionType,
  DeviceConfigurationType,
  FiberDeviceType,
  WiremapStatus,
} from '../../core/constants'
import { CurrentProfile } from '../../core/currentProfile'

export interface ConnectionState {
  fiberDeviceType: FiberDeviceType
  fiberCableConfig: { F1: boolean; F2: boolean }
  /** 0 while nothing is connected. */
  connectionState: typeof ConnectionType.NOTHING_UNKNOWN | DeviceConfigurationType
}

/** What the drawing of the fiber set-up shows: which fibers are lit and how they are connected. */
export function getConnectionState(
  fiberKind: string,
  wiremapStatus: number,
  connectionType: number,
  setup: DeviceConfigurationType = CurrentProfile.Configuration,
): ConnectionState {
  const isLoop = connectionType === ConnectionType.LOCAL_LOOP_CONNECTED
  const isDual = connectionType === ConnectionType.DUAL_END_CONNECTED
  const isSimplex = setup === DeviceConfigurationType.SIMPLEX
  const areBoth = wiremapStatus === WiremapStatus.BOTH_CONNECTED
  const isOut = wiremapStatus === WiremapStatus.MAIN_TO_REMOTE_CONNECTED
  const isBack = wiremapStatus === WiremapStatus.REMOTE_TO_MAIN_CONNECTED
  // Any connection other than 0 and the loop counts as dual-ended, so DEBD and SIMPLEX are not
  // told apart here.
  const dualEnded = connectionType ? DeviceConfigurationType.DEUD : ConnectionType.NOTHING_UNKNOWN
  // A loop lights F1 only when both directions are connected, and leaves F2 dark. A dual-ended
  // link with only the way back connected gives F1 false and F2 true.
  return {
    fiberDeviceType: fiberKind === 'MM' ? FiberDeviceType.MM : FiberDeviceType.SM,
    fiberCableConfig: {
      F1: isSimplex || (isLoop && areBoth) || (isDual && (areBoth || isOut)),
      F2: isSimplex || (isDual && (areBoth || isBack)),
    },
    connectionState: isLoop ? DeviceConfigurationType.LL : dualEnded,
  }
}
