// One test of a copper cable, or of the power on a live port.

import { AppVersion, Status, WiremapMode } from '../../core/constants'
import {
  AutoTestDetailInfo,
  CurrentDeviceInfo,
  CurrentWireMapInfo,
  setAutoTestDetailInfo,
  setWiremapInfo,
} from '../../core/current'
import { deepCopy } from '../../core/json'
import {
  type CopperData,
  type CopperTestResult,
  type CopperWiremap,
  DeviceBatteryInfoModel,
  isCopperWiremap,
  type PoEData,
  type ProjectProfileModel,
} from '../../core/records'
import { DeviceManagerProxy } from '../../drivers/deviceManager'
import { onTesterEvent } from '../../drivers/testerEvents'
import { rereadWiremap } from '../../drivers/wiremapStatus'
import { copperMajorityStatusFn, gradePairs } from '../../measurement/copperGrading'
import type { TestedJob } from '../../measurement/jobLimits'
import { isGoodWiremap } from '../../measurement/wiremapVerdict'
import { getTesterContext } from '../../tester/testerContext'
import { claimTestPosition, NO_POSITION } from '../../testRun/position'
import { buildProjectProfileDetail, nameResults } from '../../testRun/resultRecords'
import { SoundManager } from '../../ui/soundManager'

export type CopperReading = CopperWiremap | PoEData

/**
 * The flag has to be exactly true. Whatever lacks it is handled as the wiremap of a cable further
 * down.
 */
const isPoE = (reading: object): reading is PoEData => 'isPoE' in reading && reading.isPoE === true

/**
 * Measures the power on a live port until it is told to stop; the tester then looks for cables
 * again.
 */
export function watchPort(report: (power: PoEData) => void): () => void {
  const tester = getTesterContext()
  // Listening starts before the command is sent, so an early report is not missed. Wiremaps of
  // cables arrive through the same event and are skipped.
  const subscription = onTesterEvent('WIREMAP_STATUS_GLOBAL', reading => {
    if (isPoE(reading)) report(reading)
  })
  // Reports may be running already and are then left alone. The stop function does not end them
  // either.
  if (!tester.checkWiremapNotificationStatus) tester.startNotificationWireMapStatus()
  tester.startWiremapcommand(WiremapMode.POE_WIREMAP)
  // Whoever starts the watch must call this, or the tester stays in the mode for ports. The
  // listener goes first, so nothing is reported after the stop.
  return () => {
    subscription.remove()
    tester.startWiremapcommand()
  }
}

/** What the tester reported last; only a tester that has not reported yet is asked. */
export async function readCable(job: ProjectProfileModel): Promise<CopperWiremap> {
  const tester = getTesterContext()
  // Both conditions are needed: without running reports the stored wiremap may be out of date, and
  // the stored value can also be of another shape than that of a copper cable.
  if (tester.checkWiremapNotificationStatus && isCopperWiremap(CurrentWireMapInfo)) {
    // The report may have been read for another job, and the pairs of the job decide what is open.
    // Read for two pairs, an open pair 78 goes unnoticed; read again for four, it makes the cable
    // fail.
    return rereadWiremap(CurrentWireMapInfo, job)
  }
  tester.startWiremapcommand()
  const answer: unknown = await DeviceManagerProxy().getWireMapStatus()
  // The answer is taken as unknown, so its shape is checked before use. Anything but a copper
  // wiremap rejects the promise, and nothing is stored.
  if (!isCopperWiremap(answer)) throw new Error('The tester has not answered with a wiremap')
  const wiremap = rereadWiremap(answer, job)
  // Kept for the next call, which can then use it without asking, as soon as reports are running.
  setWiremapInfo(wiremap)
  if (!tester.checkWiremapNotificationStatus) tester.startNotificationWireMapStatus()
  return wiremap
}

/**
 * Used for the result and for the detail info, so both carry the same values under the same names.
 */
const measuredFields = (wiremap: CopperWiremap) => ({
  remoteId: wiremap.remoteId,
  isPatched: wiremap.isPatched,
  isHighVoltage: wiremap.isHighVoltage,
  isMiswire: wiremap.isMiswire,
  isSplit: wiremap.isSplit,
  isShort: wiremap.isShort,
  isOpen: wiremap.isOpen,
  isCrossover: wiremap.isCrossover,
  Main_Data: wiremap.mainData,
  Remote_Data: wiremap.remoteData,
  Short_Data: wiremap.shortData,
  Resistance: wiremap.resistanceData,
  Length: wiremap.lengthData,
  RawLength: wiremap.rawLengthData,
})

/**
 * The pair verdicts look at lengths and resistances only, while the overall one also takes in the
 * wiring. A cable with a short can therefore pass in each length and still fail as a whole.
 */
function gradeCable(wiremap: CopperWiremap, { Limit: limits, TestOption }: ProjectProfileModel) {
  const { lengthData: lengths, resistanceData: resistances } = wiremap
  const pairs = gradePairs(lengths, resistances, limits)
  return {
    ...measuredFields(wiremap),
    TestStatus: copperMajorityStatusFn(isGoodWiremap(wiremap), lengths, resistances, limits),
    Length_TestStatus: pairs.lengths,
    Resistance_TestStatus: pairs.resistances,
    Copper_type: TestOption,
    Shielded: wiremap.shieldStatus,
  }
}

/**
 * Replaces the copper part of the detail info and leaves its other fields as they are. The
 * readings are kept without any verdict.
 */
function keepReading(TimeStamp: number, reading: CopperReading): void {
  const CopperData: CopperData = isPoE(reading)
    ? { TimeStamp, PoEData: reading }
    : { TimeStamp, ShieldStatus: reading.shieldStatus, ...measuredFields(reading) }
  setAutoTestDetailInfo({ ...AutoTestDetailInfo, CopperData })
}

/** A port has no verdict. */
function sound({ TestStatus }: CopperTestResult): void {
  if (TestStatus === Status.FAIL) new SoundManager().resultFailSound()
  else if (TestStatus !== Status.INFO) new SoundManager().resultPassSound()
}

/** Judges a reading and makes its record. The position follows when it is stored. */
export async function gradeCopper(
  reading: CopperReading,
  tested: TestedJob,
  label: string,
): Promise<CopperTestResult> {
  const { job } = tested
  claimTestPosition(job)
  // One moment is used for the kept reading, TestTime and TimeStamp, so the three agree.
  const TimeStamp = Date.now()
  keepReading(TimeStamp, reading)
  // The last spread makes the difference: a port gets Info and its power data, a cable gets its
  // verdicts and measured fields. A record does not hold both.
  const result: CopperTestResult = {
    ID: label,
    Id: label,
    ProjectProfileDetail: await buildProjectProfileDetail(label, tested),
    DeviceInfoDetail: CurrentDeviceInfo,
    LocationDetail: NO_POSITION,
    DeviceBatteryDetail: new DeviceBatteryInfoModel(),
    TestTime: new Date(TimeStamp).toISOString(),
    TimeStamp,
    AppVersion: AppVersion.VERSION,
    ...(isPoE(reading) ? { TestStatus: Status.INFO, PoEData: reading } : gradeCable(reading, job)),
  }
  sound(result)
  // The record refers to the live device info and, for a port, to the reading itself; the copy
  // keeps it from sharing them. One record goes into the list, so the first one is taken out.
  return nameResults([deepCopy(result)], tested)[0]!
}
