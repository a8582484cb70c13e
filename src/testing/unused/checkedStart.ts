// Nothing leads here, though `HubPopups.tsx` could: the app's buttons take the live test. For this start
// everything is checked here; the test gets a screen of its own, and so does its result.

import { DeviceConfigurationType, WiremapStatus } from '../../core/constants'
import { AutomatedAutoTestInfo } from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { pause } from '../../core/pause'
import type { FiberWiremap } from '../../core/records'
import { store } from '../../core/store'
import { checkIfSetrefDone, validateDeviceAndConfig } from '../../measurement/compatibility'
import {
  isFiberConnected,
  isWiremapValidForAutoTest,
  readConnection,
  SETTLE_MS,
  SETTLE_READS,
} from '../cabling'
import { isHubLeft, jobFamily, openTest, prepareFiberTest, startNextTest } from '../hub/hubStarts'
import { type HubPopup, labelOfJob, type TestHub } from '../hub/testHub'

const { UNSETTLED } = WiremapStatus

function take(status: FiberWiremap | undefined): void {
  if (!status || status.wiremapStatus === UNSETTLED) return
  const { deviceRole } = store.getState().fiberDeviceWireMap
  const payload = { deviceRole, ...status }
  store.dispatch({ type: 'UPDATE_DEVICE_WIREMAP_NOTIFICATION_DATA', payload })
}

/** What is wrong with the cabling, by the tester's last word; another one may be connected since. */
function judgeConnection(): HubPopup | undefined {
  if (!validateDeviceAndConfig(CurrentProfile)) return 'mismatch'
  const { fiberDeviceWireMap: connection } = store.getState()
  if (isWiremapValidForAutoTest(connection, CurrentProfile)) return undefined
  if (isFiberConnected(connection)) return 'mismatch'
  const isForJob = validateDeviceAndConfig(CurrentProfile, connection.connectionType)
  return isForJob ? 'cableBroken' : 'wiremapFaulty'
}

/** Why no test can start. */
async function findStartObstacle(): Promise<HubPopup | undefined> {
  const isSimplex = CurrentProfile.Configuration === DeviceConfigurationType.SIMPLEX
  if (isSimplex || !validateDeviceAndConfig(CurrentProfile)) return 'mismatch'
  if (!checkIfSetrefDone(CurrentProfile)) return 'referenceMissing'
  if (!labelOfJob()) return 'labelMissing'
  const status = await readConnection()
  take(status)
  if (!status) return 'wiremapFaulty'
  if (status.wiremapStatus !== UNSETTLED) return judgeConnection()
  await pause(SETTLE_MS)
  // For the next press: the cable may have been moved just now.
  take(await readConnection(SETTLE_READS - 1))
  return 'wiremapFaulty'
}

/** Starts a test of the cable as it was reported last. */
export function performAutoTest(hub: TestHub, { isReferenceWaived = false } = {}): void {
  // A technician who was asked about the reference has yet to hear of the label.
  const obstacle = labelOfJob() ? judgeConnection() : 'labelMissing'
  // In a series nobody is there to plug it in.
  const isSilent =
    obstacle === 'cableBroken' && AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress === true
  if (!obstacle) openTest({ isReferenceWaived }, 'AutoTestProgressScreen')
  else if (!isSilent) hub.popup.set(obstacle)
}

export async function startAutoTest(hub: TestHub): Promise<void> {
  if (jobFamily() !== 'fiber') return startNextTest(hub)
  if (hub.isStarting.read()) return
  prepareFiberTest()
  if (AutomatedAutoTestInfo.AutomatedAutoTestIsInProgress) return performAutoTest(hub)
  hub.isStarting.set(true)
  const obstacle = await findStartObstacle().finally(() => hub.isStarting.set(false))
  if (isHubLeft()) return
  if (obstacle) hub.popup.set(obstacle)
  else performAutoTest(hub)
}
