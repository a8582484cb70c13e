// How a fiber device has to be cabled for a step.
import {
  ConnectionType,
  DeviceConfigurationType,
  FiberDeviceType,
  SelectedSetup,
  WiremapStatus,
} from '../../../core/constants'
import type { FiberWiremap } from '../../../core/records'
import { strings } from '../../../i18n/strings'
import { readConnection, SETTLE_READS } from '../../../testing/cabling'
import type { DeviceUnderTest } from '../../deviceUnderTest'
import { type Bench, NoVerdict } from '../station'

export interface Setup {
  name: SelectedSetup
  connectionType: ConnectionType
  Configuration: DeviceConfigurationType
}

/** One cord leads the light of the device back to it. */
export const loop: Setup = {
  name: SelectedSetup.LL,
  connectionType: ConnectionType.LOCAL_LOOP_CONNECTED,
  Configuration: DeviceConfigurationType.LL,
}

/** Another tester is at the far end. */
export const link: Setup = {
  name: SelectedSetup.DE,
  connectionType: ConnectionType.DUAL_END_CONNECTED,
  Configuration: DeviceConfigurationType.DEUD,
}

function describeConnection(type: ConnectionType): string {
  const names: Readonly<Record<string, string>> = strings.WireMapConnectionType
  return `**${strings.AutomatedAutoTest.CONNECTIONTYPE}** ${names[type] ?? names[0]}`
}

export const otherSetup = ({ connectionType }: FiberWiremap): NoVerdict =>
  new NoVerdict(strings.PreProdTestScreen.MISMATCHCONNECTIVITY, describeConnection(connectionType))

/** For tests, which not every type of device can do. */
export function otherDeviceOrSetup(
  { FiberDeviceType: type }: DeviceUnderTest,
  connection?: FiberWiremap,
): NoVerdict {
  const { MM, SM, AT } = strings.TesterType
  const names: Partial<Record<number, string>> = {
    [FiberDeviceType.SM]: SM,
    [FiberDeviceType.AT]: AT,
  }
  const device = `**${strings.ProjectList_screen.DEVICETYPE}:** ${names[type ?? -1] ?? MM}`
  const lines = connection ? [device, describeConnection(connection.connectionType)] : [device]
  return new NoVerdict(strings.PreProdTestScreen.MISMATCHCONNECTIVITY, lines.join('\n'))
}

export function brokenCable(): NoVerdict {
  const { BROKENCONNECTIVITY, CABLECONNECTIVITYBROKEN } = strings.SetReference
  return new NoVerdict(BROKENCONNECTIVITY, CABLECONNECTIVITYBROKEN)
}

/** Gives the device the time to find out. */
export async function readCable({ task }: Bench): Promise<FiberWiremap> {
  const connection = await task.answer(readConnection(SETTLE_READS))
  if (!connection || connection.wiremapStatus === WiremapStatus.UNSETTLED) throw brokenCable()
  return connection
}

export const isLit = ({ wiremapStatus }: FiberWiremap): boolean =>
  wiremapStatus === WiremapStatus.BOTH_CONNECTED
