import {
  ConnectionType,
  DeviceConfigurationType,
  FiberDeviceType,
  WiremapStatus,
} from '../core/constants'
import { type ConnectionState, getConnectionState } from '../core/kinds'
import DeviceLayout from '../ui/setup/DeviceLayout'
import { FiberColors } from '../ui/theme'
import styles from './ConnectionPicture.module.css'

interface SetupPictureProps {
  configuration: DeviceConfigurationType
  isMultimode: boolean
}

const dualEnded: readonly DeviceConfigurationType[] = [
  DeviceConfigurationType.DEUD,
  DeviceConfigurationType.DEBD,
]

/** The connection with which a result of this set-up was measured. */
export const getMeasuredConnection = ({
  configuration,
  isMultimode,
}: SetupPictureProps): ConnectionState =>
  getConnectionState(
    isMultimode ? 'MM' : 'SM',
    WiremapStatus.BOTH_CONNECTED,
    dualEnded.includes(configuration)
      ? ConnectionType.DUAL_END_CONNECTED
      : ConnectionType.LOCAL_LOOP_CONNECTED,
  )

/** The testers as they are connected. */
export const ConnectionPicture = ({ connection }: { connection: ConnectionState }) => (
  <div className={styles.picture}>
    <DeviceLayout
      configurationType={connection.connectionState}
      fiberConnection={connection.fiberCableConfig}
      fiberColor={
        connection.fiberDeviceType === FiberDeviceType.MM ? FiberColors.MM : FiberColors.SM
      }
      showDeviceLable
    />
  </div>
)

/** The testers as they were connected for a result. */
export function SetupPicture(props: SetupPictureProps) {
  const connection = getMeasuredConnection(props)
  const isSimplex = props.configuration === DeviceConfigurationType.SIMPLEX
  const connectionState = isSimplex ? props.configuration : connection.connectionState
  return <ConnectionPicture connection={{ ...connection, connectionState }} />
}
