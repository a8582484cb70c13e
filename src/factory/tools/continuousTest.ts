import {
  ConnectionType,
  DeviceConfigurationType,
  LogCategory,
  WiremapStatus,
} from '../../core/constants'
import {
  AutomatedAutoTestInfo,
  CurrentDeviceInfo,
  setAutomatedAutoTestInfo,
} from '../../core/current'
import { CurrentProfile } from '../../core/currentProfile'
import { isCopperJob, isMpoJob } from '../../core/kinds'
import { logInfo } from '../../core/log'
import { readNumber } from '../../core/numbers'
import type { ProjectProfileModel } from '../../core/records'
import { validateDeviceAndConfig } from '../../measurement/compatibility'
import { resetContinuousAutoTestCsvReport } from '../../measurement/continuousReport'
import { findReference } from '../../measurement/setReference'
import { readConnection } from '../../testing/cabling'
import { INTERVAL } from '../../testing/seriesInterval'
import { isAdHoc } from '../../testRun/labelAdvance'

/** Why a series of tests does not start. */
export type Obstacle =
  | 'setupUnsupported'
  | 'labelsAdHoc'
  | 'referenceMissing'
  | 'mismatch'
  | 'cableBroken'
  | 'intervalWrong'

/** Nobody swaps cables during a series, so no job that needs it has one. */
const connections: Partial<Record<DeviceConfigurationType, ConnectionType>> = {
  [DeviceConfigurationType.LL]: ConnectionType.LOCAL_LOOP_CONNECTED,
  [DeviceConfigurationType.DEUD]: ConnectionType.DUAL_END_CONNECTED,
}

function hasReference(job: ProjectProfileModel): boolean {
  const { Loss_LongWaveLength: long, Loss_ShortWaveLength: short } =
    findReference(job)?.NearMeasurement ?? {}
  return Number.isFinite(long) && Number.isFinite(short)
}

async function findCableFault(job: ProjectProfileModel): Promise<Obstacle | undefined> {
  const status = await readConnection()
  // Of a tester that does not answer nothing better is known.
  if (!status) return 'cableBroken'
  const isAsConfigured = connections[job.Configuration] === status.connectionType
  if (!isAsConfigured || !validateDeviceAndConfig(job)) return 'mismatch'
  return status.wiremapStatus === WiremapStatus.BOTH_CONNECTED ? undefined : 'cableBroken'
}

async function findSeriesObstacle(
  job: ProjectProfileModel,
  interval: string,
): Promise<Obstacle | undefined> {
  const isFiber = !isCopperJob(job) && !isMpoJob(job)
  if (isFiber && job.Configuration === DeviceConfigurationType.DEBD) return 'setupUnsupported'
  if (isAdHoc(job)) return 'labelsAdHoc'
  if (isFiber && !hasReference(job)) return 'referenceMissing'
  const fault = isFiber ? await findCableFault(job) : undefined
  if (fault) return fault
  return (readNumber(interval) ?? 0) < INTERVAL.least ? 'intervalWrong' : undefined
}

/**
 * Has the test hub begin a series of tests when it is opened next; answers why it will not. `interval` is
 * in seconds, as typed. The user may change his mind while the tester is asked.
 */
export async function armContinuousTest(
  interval: string,
  isWanted: () => boolean,
): Promise<Obstacle | undefined> {
  const obstacle = await findSeriesObstacle(CurrentProfile, interval)
  if (obstacle) return obstacle
  await resetContinuousAutoTestCsvReport()
  if (!isWanted()) return undefined
  // It may have gone meanwhile, and nobody would end the series.
  if (!CurrentDeviceInfo.IsConnected) return 'cableBroken'
  setAutomatedAutoTestInfo({
    ...AutomatedAutoTestInfo,
    AutomatedAutoTestIsInProgress: true,
    TestInterval: interval,
  })
  logInfo('CLICK START AUTOMATED AUTOTEST IN HOME SCREEN::', LogCategory.BLECOMMUNICATION)
  return undefined
}
