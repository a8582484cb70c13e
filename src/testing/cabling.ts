// How a fiber tester is cabled: what it says of that, how often it is asked, and what a job needs.
import {
  ConnectionType,
  DeviceConfigurationType,
  LogCategory,
  SelectedSetup,
  WiremapStatus,
} from '../core/constants'
import { logError, logInfo, toJson } from '../core/log'
import { pause } from '../core/pause'
import { type FiberWiremap, isFiberWiremap, type ProjectProfileModel } from '../core/records'
import { type RootState, store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'

/** What the tester reported last of its cable. */
export type Connection = Pick<RootState['fiberDeviceWireMap'], 'connectionType' | 'wiremapStatus'>

const { NOTHING_UNKNOWN, LOCAL_LOOP_CONNECTED, DUAL_END_CONNECTED } = ConnectionType
const { UNSETTLED } = WiremapStatus

const connected = [LOCAL_LOOP_CONNECTED, DUAL_END_CONNECTED] as readonly ConnectionType[]

/** How the tester is cabled; until it says so, how the user wanted it last. */
export function getSetup({ fiberDeviceWireMap, autoConnectInfo }: RootState): string {
  const { connectionType } = fiberDeviceWireMap
  if (connectionType === LOCAL_LOOP_CONNECTED) return SelectedSetup.LL
  return connectionType === DUAL_END_CONNECTED ? SelectedSetup.DE : autoConnectInfo.selectedsetRef
}

const neededBy: Partial<Record<DeviceConfigurationType, readonly ConnectionType[]>> = {
  [DeviceConfigurationType.LL]: [LOCAL_LOOP_CONNECTED],
  [DeviceConfigurationType.DEUD]: [DUAL_END_CONNECTED],
  [DeviceConfigurationType.DEBD]: [DUAL_END_CONNECTED],
}

const isLit = (connection: Connection, types: readonly ConnectionType[]): boolean =>
  connection.wiremapStatus === WiremapStatus.BOTH_CONNECTED &&
  types.includes(connection.connectionType)

/** Light passes through both fibers, whatever the job needs. */
export const isFiberConnected = (connection: Connection): boolean => isLit(connection, connected)

type ConfiguredJob = Pick<ProjectProfileModel, 'Configuration'>

export const isWiremapValidForAutoTest = (connection: Connection, job: ConfiguredJob): boolean =>
  isLit(connection, neededBy[job.Configuration] ?? connected)

/** The tester has not settled on a status; its next report will tell. */
const isUnsettled = ({ connectionType, wiremapStatus }: Connection): boolean =>
  connectionType === NOTHING_UNKNOWN && wiremapStatus === UNSETTLED

/** A tester that has not settled on a status is asked again, a second later each time. */
export const SETTLE_MS = 1000
export const SETTLE_READS = 6

/** Asks the tester how it is cabled; nothing when it does not say. */
export async function readConnection(repeats = 0): Promise<FiberWiremap | undefined> {
  let status: FiberWiremap | undefined
  try {
    for (let attempt = 0; attempt <= repeats; attempt++) {
      if (attempt > 0) {
        await pause(SETTLE_MS)
        logInfo(`The wiremap status is not settled | attempt:${attempt}`)
      }
      const answer = await DeviceManagerProxy().getWireMapStatus()
      if (!isFiberWiremap(answer)) return status
      status = answer
      if (status.wiremapStatus !== UNSETTLED) return status
    }
  } catch (error) {
    const text = `The wiremap status cannot be read | ${toJson(error)}`
    logError(text, LogCategory.BLECOMMUNICATION)
  }
  return status
}

/** The cable under test was taken out. */
export const isUnplugged = (connection: Connection, job: ConfiguredJob): boolean =>
  !isWiremapValidForAutoTest(connection, job) && !isUnsettled(connection)

type ConnectionChange =
  | 'rewired'
  /** Someone started a test on the tester or at the other end. */
  | 'farStart'
  /** The tester has gone. */
  | 'cutOff'

function readStore() {
  const { fiberDeviceWireMap: wiremap, bleConnectInfo } = store.getState()
  const { connectionType, wiremapStatus, remoteAutoTestTrigger } = wiremap
  const { disconnectEventId } = bleConnectInfo
  return { connectionType, wiremapStatus, remoteAutoTestTrigger, disconnectEventId }
}

/** Tells what happens around a test, and how it was before; answers with the end of it. */
export function followConnection(
  report: (change: ConnectionChange, before: Connection) => void,
): () => void {
  let last = readStore()
  return store.subscribe(() => {
    const before = last
    const now = readStore()
    last = now
    if (now.disconnectEventId > before.disconnectEventId) report('cutOff', before)
    if (now.remoteAutoTestTrigger && !before.remoteAutoTestTrigger) report('farStart', before)
    const isSame =
      now.connectionType === before.connectionType && now.wiremapStatus === before.wiremapStatus
    if (!isSame) report('rewired', before)
  })
}

type Pair = readonly [type: ConnectionType, status: number]

const includes = (pairs: readonly Pair[], { connectionType, wiremapStatus }: Connection): boolean =>
  pairs.some(([type, status]) => type === connectionType && status === wiremapStatus)

const broken: readonly Pair[] = [
  [DUAL_END_CONNECTED, 0],
  [DUAL_END_CONNECTED, 2],
  [NOTHING_UNKNOWN, UNSETTLED],
]
const notYetSwapped: readonly Pair[] = [
  [LOCAL_LOOP_CONNECTED, 3],
  [LOCAL_LOOP_CONNECTED, 0],
  [DUAL_END_CONNECTED, 1],
]

/** What the tester sees while the technician swaps the cables of a bi-directional test. */
export const isConnectivityBroken = (connection: Connection): boolean =>
  includes(broken, connection)

export const isReadyForSecondDirection = (connection: Connection): boolean =>
  !isConnectivityBroken(connection) && !includes(notYetSwapped, connection)
