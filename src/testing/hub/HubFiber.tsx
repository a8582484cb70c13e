import { DeviceConfigurationType, FiberDeviceType, WiremapStatus } from '../../core/constants'
import { CurrentDeviceInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { isDeviceTypeMM } from '../../core/kinds'
import { useCurrent } from '../../core/readers'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { findReference } from '../../measurement/setReference'
import { NoTester } from '../../tester/NoTester'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Remark } from '../../ui/Remark'
import { getConnectionState } from '../../ui/setup/connectionState'
import DeviceLayout from '../../ui/setup/DeviceLayout'
import { FiberColors } from '../../ui/theme'
import { isFiberConnected } from '../cabling'
import styles from './HubFiber.module.css'
import { fiberToolRows } from './hubControls'
import { ToolRows } from './ToolRows'
import type { TestHub } from './testHub'
import { useHubConditions } from './useHubConditions'

/** How the testers are cabled at this moment. */
export function SetupCard() {
  const isReady = useAppSelector(state => isFiberConnected(state.fiberDeviceWireMap))
  const reported = useAppSelector(state => state.fiberDeviceWireMap.wiremapStatus)
  const connectionType = useAppSelector(state => state.fiberDeviceWireMap.connectionType)
  // What a tester said before it went says nothing of the cable of now.
  const isConnected = useCurrent(() => CurrentDeviceInfo.IsConnected === true)
  const isMultimode = useCurrent(isDeviceTypeMM)
  const isSimplex = useCurrent(
    () => CurrentProfile.Configuration === DeviceConfigurationType.SIMPLEX,
  )
  const isSettled = isConnected && typeof reported === 'number' && reported in WiremapStatus
  const { fiberDeviceType, fiberCableConfig, connectionState } = getConnectionState(
    isMultimode ? 'MM' : 'SM',
    isSettled ? reported : WiremapStatus.NOTHING_UNKNOWN,
    isConnected ? connectionType : 0,
  )
  const { LL, SIMPLEX } = DeviceConfigurationType
  const shown = isSimplex ? SIMPLEX : connectionState
  if (!isConnected) {
    return (
      <div data-testid="SetupCard" data-ready={false}>
        <NoTester />
      </div>
    )
  }
  return (
    <section className={styles.setup} data-testid="SetupCard" data-ready={isReady}>
      <div style={{ height: shown === LL ? '70%' : '80%' }} className={styles.drawing}>
        <DeviceLayout
          configurationType={shown}
          fiberColor={fiberDeviceType === FiberDeviceType.MM ? FiberColors.MM : FiberColors.SM}
          fiberConnection={fiberCableConfig}
          showDeviceLable
        />
      </div>
      {shown !== SIMPLEX && (
        <Picture
          source={isReady ? IMAGE_CONSTANT.Pass_Circle : IMAGE_CONSTANT.Warning}
          size={26}
          className={styles.mark}
        />
      )}
    </section>
  )
}

/** What a fiber tester can do beside testing. */
export function FiberToolArea({ hub }: { hub: TestHub }) {
  const now = useHubConditions(hub)
  const referenceTime = useCurrent(() => findReference(CurrentProfile)?.TimeStamp)
  return (
    <section className={styles.tools}>
      {(now.lightSourcePowerMeterOn || now.isSimplexJob) && (
        <Remark>{strings.home_Autotest.WIREMAPNOTWORK}</Remark>
      )}
      <ToolRows hub={hub} rows={fiberToolRows} now={now} referenceTime={referenceTime} />
    </section>
  )
}
