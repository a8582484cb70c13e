/*
 * Gathers, during render, the facts that decide what the hub may offer: the state of its tools,
 * the abilities of the device, a running series and the role of this tester. The second hook
 * starts from the result of the first and adds what stands in the way of a test. The values are
 * read through hooks, so both functions have to be called unconditionally from a component or
 * another hook.
 */
import { DeviceConfigurationType, DeviceRole } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { isMPOWiremap } from '../../core/records'
import { type RootState, useAppSelector } from '../../core/store'
import { useContinuousTest } from '../../ui/AutomatedAutotestInProgressIndication'
import { isFiberConnected } from '../cabling'
import { isTonePlaying } from '../instruments/tone/toneGenerator'
import type { HubConditions, TestConditions } from './hubControls'
import { isRemoteMpoBlocked, jobFamily } from './hubStarts'
import type { TestHub } from './testHub'

export function useHubConditions(hub: TestHub): HubConditions {
  return {
    ...useLiveValue(hub.tools.state),
    ...useCurrent(() => ({
      isConnected: CurrentDeviceInfo.IsConnected === true,
      hasInstruments: CurrentDeviceInfo.LightSource_PowerMeter === true,
      hasVFL: CurrentDeviceInfo.VFL === true,
      isSimplexJob: CurrentProfile.Configuration === DeviceConfigurationType.SIMPLEX,
    })),
    automatedTestInProgress: useContinuousTest() !== null,
    isRemote: useAppSelector(state => state.fiberDeviceWireMap.deviceRole === DeviceRole.Remote),
    hasLabel: useLiveValue(hub.nextLabel, Boolean),
  }
}

/**
 * Compared with false on purpose: an MPO wiremap whose flag is not set does not count as invalid.
 */
const isMpoWiremapInvalid = ({ fiberDeviceWireMap: { wiremapStatus } }: RootState): boolean =>
  isMPOWiremap(wiremapStatus) && wiremapStatus.flag === false

export function useTestConditions(hub: TestHub): TestConditions {
  const conditions = useHubConditions(hub)
  const isStarting = useLiveValue(hub.isStarting)
  const isLinkReady = useAppSelector(state => isFiberConnected(state.fiberDeviceWireMap))
  const isMpoInvalid = useAppSelector(isMpoWiremapInvalid)
  const family = useCurrent(jobFamily)
  // Asked for the remote role whatever the actual one is; the answer counts only together with
  // isRemote below.
  const isMpoRemote = useCurrent(() => isRemoteMpoBlocked(DeviceRole.Remote))
  // The spread comes first so that toolStatusPending below replaces the hub's own value.
  return {
    ...conditions,
    toolStatusPending: conditions.toolStatusPending || isStarting,
    isCableLive: useLiveValue(
      hub.copper.state,
      ({ copperViewMode, copperWiremap }) =>
        copperViewMode === 'wiremap' && copperWiremap?.isHighVoltage === true,
    ),
    isToneOn: useAppSelector(isTonePlaying),
    remoteMPOBlocked: conditions.isRemote && isMpoRemote,
    mpoWiremapInvalid: family === 'mpo' && isMpoInvalid,
    fiberLinkNotReady: family === 'fiber' && !isLinkReady,
  }
}
