import {
  ConnectionType,
  DeviceConfigurationType,
  DeviceRole,
  WiremapStatus,
} from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { isMPOWiremap } from '../../core/records'
import { type RootState, useAppSelector } from '../../core/store'
import { useContinuousTest } from '../../ui/AutomatedAutotestInProgressIndication'
import { useIsFocused } from '../../ui/navigation'
import type { HubConditions, TestConditions } from './hubControls'
import { isRemoteMpoBlocked, jobFamily } from './hubStarts'
import type { TestHub } from './testHub'

/** Draws the caller again when another job or tester may be in use: neither is in the store. */
export function useJobAndTester(): void {
  useIsFocused()
  useAppSelector(state => state.bleConnectInfo)
}

export function useHubConditions(hub: TestHub): HubConditions {
  useJobAndTester()
  const { IsConnected, LightSource_PowerMeter, VFL } = CurrentDeviceInfo
  return {
    ...useLiveValue(hub.tools.state),
    isConnected: IsConnected === true,
    automatedTestInProgress: useContinuousTest() !== null,
    isSimplexJob: CurrentProfile.Configuration === DeviceConfigurationType.SIMPLEX,
    isRemote: useAppSelector(state => state.fiberDeviceWireMap.deviceRole === DeviceRole.Remote),
    hasLabel: useLiveValue(hub.nextLabel, Boolean),
    hasInstruments: LightSource_PowerMeter === true,
    hasVFL: VFL === true,
  }
}

/** Light comes back, through a loop or from the far tester. */
export const isFiberLinkReady = ({ fiberDeviceWireMap: live }: RootState): boolean =>
  live.wiremapStatus === WiremapStatus.BOTH_CONNECTED &&
  live.connectionType !== ConnectionType.NOTHING_UNKNOWN

const isMpoWiremapInvalid = ({ fiberDeviceWireMap: { wiremapStatus } }: RootState): boolean =>
  isMPOWiremap(wiremapStatus) && wiremapStatus.flag === false

export function useTestConditions(hub: TestHub): TestConditions {
  const conditions = useHubConditions(hub)
  const isLinkReady = useAppSelector(isFiberLinkReady)
  const isMpoInvalid = useAppSelector(isMpoWiremapInvalid)
  const family = jobFamily()
  return {
    ...conditions,
    isPoEView: useLiveValue(hub.copper.state, view => view.copperViewMode === 'poe'),
    isHighVoltage: useLiveValue(
      hub.copper.state,
      ({ copperWiremap }) => copperWiremap?.isHighVoltage === true,
    ),
    isToneOn: useAppSelector(state => state.toneGenerator.toneGenerator.status === 1),
    remoteMPOBlocked: conditions.isRemote && isRemoteMpoBlocked(DeviceRole.Remote),
    mpoWiremapInvalid: family === 'mpo' && isMpoInvalid,
    fiberLinkNotReady: family === 'fiber' && !isLinkReady,
  }
}
