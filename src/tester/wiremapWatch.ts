/*
 * Receives the wiremap reports of the connected tester, keeps the latest as the current record and
 * in the store, and plays a sound when a connection comes or goes. One listener sends each report
 * down the path for MPO, copper or fiber testers, chosen by the connected device and the shape of
 * the report. The MPO path also ages out fibers when this end is the remote one, by the times in
 * the report and by a timer for silence. The rest starts and stops the reports and remembers
 * whether a copper tester is being watched.
 */
import {
  ConnectionType,
  type DeviceRole,
  LogCategory,
  DeviceRole as Roles,
  WiremapMode,
  WiremapStatus,
} from '../core/constants'
import {
  CurrentDeviceInfo,
  CurrentWireMapInfo,
  getCopperWiremapMode,
  setWiremapInfo,
} from '../core/current'
import type { Subscription } from '../core/eventBus'
import { deepCopy } from '../core/json'
import { logDebug, logInfo } from '../core/log'
import {
  type CopperWiremap,
  isFiberWiremap,
  isMPOWiremap,
  type MPOFiberEntry,
  type MPOWiremap,
} from '../core/records'
import { store } from '../core/store'
import { DeviceManagerProxy } from '../drivers/deviceManager'
import { FIBER_MS } from '../drivers/mpoStream'
import { onTesterEvent, type TesterEvents } from '../drivers/testerEvents'
import type { FiberWiremapStatus } from '../packets/wiremap'
import { SoundManager } from '../ui/soundManager'

const log = (text: string, ...more: unknown[]): void =>
  logDebug(text, LogCategory.BLECOMMUNICATION, ...more)

type Report = TesterEvents['WIREMAP_STATUS_GLOBAL']

/**
 * An undefined CopperTesterON counts as copper; it takes an explicit false, with copper mode off,
 * to be treated as fiber.
 */
const isCopper = (): boolean => CurrentDeviceInfo.CopperTesterON !== false || getCopperWiremapMode()

// Fibers of an MPO tester

const SILENCE_BASE_MS = 1000

const numberOr = (value: unknown, fallback: number): number => {
  // Number(null) would be 0, so null and undefined are turned into NaN to reach the fallback. '7'
  // gives 7; 'abc' and Infinity give the fallback.
  const number = Number(value ?? Number.NaN)
  return Number.isFinite(number) ? number : fallback
}

/** The remote fiber that a main one reaches; 0 when it is dark. */
export const getMPOConnectedFiberCount = (entry: MPOFiberEntry | null | undefined): number =>
  numberOr(entry?.FarMeasurement?.fiberCount ?? entry?.rawData?.remote.fiber_count, 0)

/** When the tester reported the fiber, in milliseconds. */
const getMPOWiremapItemTimestamp = (entry: MPOFiberEntry | null | undefined): number =>
  Math.max(
    0,
    numberOr(
      entry?.rawData?.main.testDate ?? entry?.NearMeasurement?.TimeStamp ?? entry?.TimeStamp,
      0,
    ),
  )

const isLit = (entry: MPOFiberEntry | null | undefined): boolean =>
  getMPOConnectedFiberCount(entry) > 0

/** A tester that goes round its fibers has reported each of them within this time. */
const silenceWindow = (wiremap: MPOWiremap): number => {
  // An empty map borrows the length of the current one. Twelve fibers give 12 * FIBER_MS + 1000
  // ms.
  const fibers =
    wiremap.length || (isMPOWiremap(CurrentWireMapInfo) ? CurrentWireMapInfo.length : 0)
  return fibers * FIBER_MS + SILENCE_BASE_MS
}

function withoutLight(entry: MPOFiberEntry, index: number): MPOFiberEntry {
  // A missing number or 0 is replaced by the position: index 3 becomes fiber 4.
  const fiber = entry.rawData?.main.fiber_count || index + 1
  logInfo(
    `Marked stale MPO fiber disconnected by timestamp. | fiber: ${fiber}`,
    LogCategory.BLECOMMUNICATION,
  )
  // Builds a new entry and leaves the reported one untouched. The remote count is set to 0 in both
  // places, since getMPOConnectedFiberCount reads FarMeasurement first and rawData as a fallback.
  return {
    ...entry,
    rawData: {
      ...entry.rawData,
      main: { ...entry.rawData?.main, fiber_count: fiber },
      remote: { ...entry.rawData?.remote, fiber_count: 0 },
    },
    FarMeasurement: { ...entry.FarMeasurement, fiberCount: 0 },
  }
}

/** A remote tester keeps the last report of a fiber whose light has gone. */
function markStaleFibers(wiremap: MPOWiremap): MPOWiremap {
  // Without entries, Math.max below would give -Infinity.
  if (wiremap.length === 0) return wiremap
  // Ages are measured against the newest entry of the same map, so the clocks of tester and phone
  // need not agree.
  const newest = Math.max(...wiremap.map(getMPOWiremapItemTimestamp))
  const limit = silenceWindow(wiremap) + SILENCE_BASE_MS
  const fibers = wiremap.map((entry, index) => {
    const reported = getMPOWiremapItemTimestamp(entry)
    // A time of 0 means that none was reported; such a fiber is left as it is, and so is one that
    // is already dark.
    const isStale = reported > 0 && newest - reported > limit && isLit(entry)
    return entry && isStale ? withoutLight(entry, index) : entry
  })
  // map returns a plain array without the flag, so it is put back; a missing flag becomes true.
  return Object.assign(fibers, { flag: wiremap.flag !== false })
}

let listener: Subscription | undefined
let silenceTimer: ReturnType<typeof setTimeout> | undefined
/**
 * The map that the next one is compared with for the sounds. Empty means there is nothing to
 * compare, so the first map after a clear is silent.
 */
let lastFibers: MPOWiremap = []

function applyMPOWiremap(wiremap: MPOWiremap): void {
  setWiremapInfo(wiremap)
  if (lastFibers.length > 0) {
    // The longer length counts, because a fiber missing from one map is dark there. If 12 lit
    // fibers shrink to 8, the last four count as lost.
    const length = Math.max(lastFibers.length, wiremap.length)
    const changes = Array.from({ length }, (_, index) => [
      isLit(lastFibers[index]),
      isLit(wiremap[index]),
    ])
    // Each sound plays at most once per map, however many fibers changed; a map that both loses
    // and gains fibers plays both.
    if (changes.some(([before, now]) => before && !now)) new SoundManager().cabelDisonnectedSound()
    if (changes.some(([before, now]) => !before && now)) new SoundManager().cabelConnectedSound()
  }
  // A deep copy, so later changes to the shared record cannot alter the comparison.
  lastFibers = deepCopy(wiremap)
  store.dispatch({ type: 'UPDATE_MPO_WIREMAP_STATUS', payload: { wiremapStatus: wiremap } })
}

export function clearMPOWiremapStatus(reason = ''): void {
  clearTimeout(silenceTimer)
  setWiremapInfo([])
  lastFibers = []
  store.dispatch({ type: 'UPDATE_MPO_WIREMAP_STATUS', payload: { wiremapStatus: [] } })
  logInfo(`Cleared MPO wiremap status. | reason: ${reason}`, LogCategory.BLECOMMUNICATION)
}

/**
 * Each report restarts the wait, so the map is cleared when no further one arrives within the
 * silence window.
 */
function clearAfterSilence(wiremap: MPOWiremap): void {
  clearTimeout(silenceTimer)
  silenceTimer = setTimeout(() => {
    // Checked when the timer fires, since the tester may have been disconnected or exchanged in
    // the meantime.
    if (CurrentDeviceInfo.MPOTesterON && CurrentDeviceInfo.IsConnected) {
      clearMPOWiremapStatus('MPO wiremap notifications stopped')
    }
  }, silenceWindow(wiremap))
}

function receiveFibers(report: Report): void {
  if (!isMPOWiremap(report) || report.length === 0) {
    log(`Ignored ${isMPOWiremap(report) ? 'empty' : 'invalid'} MPO wiremap notification.`)
    return
  }
  const isRemote = store.getState().fiberDeviceWireMap.deviceRole === Roles.Remote
  // In the other roles the report is shown as it came, and no silence timer is started.
  applyMPOWiremap(isRemote ? markStaleFibers(report) : report)
  if (isRemote) clearAfterSilence(report)
}

// Fiber and copper testers

const { UNSETTLED } = WiremapStatus
/**
 * The last status before the reports became unsettled. It bridges that phase, so a cable that
 * returns to the same status makes no sound.
 */
let lastSettled = 0

function receiveFiberStatus(report: FiberWiremapStatus): void {
  const next = {
    wiremapStatus: report.wiremapStatus,
    connectionType: report.connectionType as ConnectionType,
    deviceRole: report.deviceRole as DeviceRole,
  }
  const { fiberDeviceWireMap: shown } = store.getState()
  const isNews =
    shown.wiremapStatus !== next.wiremapStatus ||
    shown.connectionType !== next.connectionType ||
    shown.deviceRole !== next.deviceRole
  // Testers repeat themselves every few seconds; only a change is worth a redraw.
  if (isNews) store.dispatch({ type: 'UPDATE_DEVICE_WIREMAP_NOTIFICATION_DATA', payload: next })

  // Must be read before setWiremapInfo overwrites the record with the new status.
  const known = isFiberWiremap(CurrentWireMapInfo) ? CurrentWireMapInfo.wiremapStatus : 0
  const before = known === UNSETTLED ? lastSettled : known
  setWiremapInfo(next)
  // Repeated unsettled reports keep the value, because `before` is then lastSettled itself.
  if (next.wiremapStatus === UNSETTLED) lastSettled = before
  if (next.wiremapStatus === UNSETTLED || next.wiremapStatus === before) return
  // A higher status number counts as more connected.
  if (next.wiremapStatus > before) new SoundManager().cabelConnectedSound()
  else new SoundManager().cabelDisonnectedSound()
}

/** Of an MPO tester only which fiber meets which. */
function summaryOf(report: Report): string {
  if (!isMPOWiremap(report)) return JSON.stringify(report).replaceAll(',', ';')
  // Two fibers, of which the second is dark, read [1-1;2-0].
  const pairs = report.map(
    entry => `${entry?.rawData?.main.fiber_count}-${entry?.rawData?.remote.fiber_count}`,
  )
  return `[${pairs.join(';')}]`
}

/** Makes it the cable of the moment. */
export function receiveCopperWiremap(wiremapStatus: CopperWiremap): void {
  setWiremapInfo(wiremapStatus)
  store.dispatch({ type: 'UPDATE_COPPER_WIREMAP_STATUS', payload: { wiremapStatus } })
}

function onWiremapStatusRecevied(report: Report): void {
  logDebug(`WIRE MAP NOTIFICATION STATUS RECEIVED:: ${summaryOf(report)}`)
  // The order matters: an MPO map is sorted out before the casts below, which check nothing
  // themselves.
  if (CurrentDeviceInfo.MPOTesterON) receiveFibers(report)
  else if (isMPOWiremap(report)) log('Ignored an MPO wiremap of another tester.')
  else if (isCopper()) receiveCopperWiremap(report as CopperWiremap)
  else receiveFiberStatus(report as FiberWiremapStatus)
}

/** One listener for the whole app, whichever screen has the reports started. */
export function listenToWiremap(): void {
  // Removing the earlier subscription first keeps a report from being handled twice.
  listener?.remove()
  listener = onTesterEvent('WIREMAP_STATUS_GLOBAL', onWiremapStatusRecevied)
}

export function stopListeningToWiremap(): void {
  listener?.remove()
  listener = undefined
  // Otherwise a pending timer could still clear the map after listening has ended.
  clearTimeout(silenceTimer)
}

let isCopperWatched = false
/** While a copper tester reports by itself, screens take the pair map from the current record. */
export const isCopperWiremapWatched = (): boolean => isCopperWatched

/** A tester that has gone reports no more, also where nobody could tell it to stop. */
export function endCopperWatch(): void {
  isCopperWatched = false
}

const noCable = {
  wiremapStatus: WiremapStatus.NOTHING_UNKNOWN,
  connectionType: ConnectionType.NOTHING_UNKNOWN,
}

/**
 * Clears an old copper record at once and starts the reports after the delay. While a copper watch
 * is already running, the record is kept.
 */
export function startNotificationWireMapStatus(delayMs = 0): void {
  // Tests take the last report: one from before this watch may be of another cable.
  if (isCopper() && !isCopperWatched) setWiremapInfo(noCable)
  setTimeout(async () => {
    // Listening begins before the request, so a report that follows at once is not missed.
    listenToWiremap()
    if (isCopper()) isCopperWatched = true
    try {
      await DeviceManagerProxy().startWireMapStatusNotification()
      log('START NOTIFICATION OF WIREMAP STATUS | 8822in set-ref')
    } catch (error) {
      // The watch was marked before the request; a failed one takes the mark back.
      isCopperWatched = false
      log('START NOTIFICATION OF WIREMAP STATUS READ ERROR VALUE:', error)
    }
  }, delayMs)
}

async function writeCommand(mode: number, done: string, failed: string): Promise<void> {
  try {
    await DeviceManagerProxy().writeWireMapCommand(mode)
    log(done)
  } catch (error) {
    log(failed, error)
  }
}

export async function stopNotificationWireMapStatus(): Promise<void> {
  // A copper tester just loses its watch mark; the others are sent mode 0, without waiting for the
  // result.
  if (isCopper()) isCopperWatched = false
  else void writeCommand(0, 'stop WireMap command : 0', 'Error While stp WireMap command: 0')
  logInfo('Write Stop wiremap notification status', LogCategory.BLECOMMUNICATION)
  // A failure here reaches the caller, unlike one in writeCommand, which ends in the log.
  await DeviceManagerProxy().stopWireMapStatusNotification()
}

/** Only copper testers are told to measure; the others report by themselves. */
export function startWiremapcommand(mode: WiremapMode = WiremapMode.NORMAL_WIREMAP): void {
  // An undefined CopperTesterON lets the command through, as in isCopper.
  if (CurrentDeviceInfo.CopperTesterON === false) return
  void writeCommand(mode, 'Write WireMap command : 1', 'Error While Write WireMap command: 1')
}
