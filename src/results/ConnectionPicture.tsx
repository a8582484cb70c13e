import {
  ConnectionType,
  DeviceConfigurationType,
  FiberDeviceType,
  WiremapStatus,
} from '../core/constants'
import { isMultimodeJob } from '../core/kinds'
import type { ProjectProfileModel } from '../core/records'
import { type ConnectionState, getConnectionState } from '../ui/setup/connectionState'
import DeviceLayout from '../ui/setup/DeviceLayout'
import { FiberColors } from '../ui/theme'
import styles from './ConnectionPicture.module.css'

const dualEnded: readonly DeviceConfigurationType[] = [
  DeviceConfigurationType.DEUD,
  DeviceConfigurationType.DEBD,
]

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

/** The testers as they are connected for the results of a job. */
export function SetupPicture({ job }: { job: ProjectProfileModel }) {
  const { Configuration: setup } = job
  const connection = getConnectionState(
    isMultimodeJob(job) ? 'MM' : 'SM',
    WiremapStatus.BOTH_CONNECTED,
    dualEnded.includes(setup)
      ? ConnectionType.DUAL_END_CONNECTED
      : ConnectionType.LOCAL_LOOP_CONNECTED,
    setup,
  )
  const isSimplex = setup === DeviceConfigurationType.SIMPLEX
  const connectionState = isSimplex ? setup : connection.connectionState
  return <ConnectionPicture connection={{ ...connection, connectionState }} />
}
