// The reference of an MPO tester holds for the fibers that were lit when it was taken.
import { CurrentWireMapInfo, getMPODeviceSetRefData } from '../core/current'
import { listOf } from '../core/lists'
import {
  isMPOWiremap,
  type MPOFiberEntry,
  type MPOFiberNotification,
  type MPOFiberResult,
  type MPOTestResult,
} from '../core/records'
import { store } from '../core/store'

/** What the connected tester's reference says of each fiber; nothing when it has none. */
export const getMpoReference = (): MPOFiberEntry[] =>
  getMPODeviceSetRefData(store.getState().devicesInfo.deviceId)

/** The levels of one fiber, counted from 1. */
export function findFiberReference(fiber: number): MPOFiberEntry | undefined {
  const entry = getMpoReference()[fiber - 1]
  // The reference that the tester itself keeps does not say which fiber arrived.
  return entry?.FarMeasurement?.fiberCount === 0 ? undefined : entry
}

/** Whether all fibers that arrive have levels to be compared with. */
export const areReferenced = (fibers: readonly MPOFiberNotification[]): boolean =>
  fibers.every(
    ({ main, remote }) => remote.fiber_count === 0 || findFiberReference(main.fiber_count),
  )

/** The same of the cable that the connected tester measures right now. */
export function isCableReferenced(): boolean {
  const fibers = isMPOWiremap(CurrentWireMapInfo) ? CurrentWireMapInfo : []
  return (
    getMpoReference().length > 0 && areReferenced(fibers.flatMap(fiber => fiber?.rawData ?? []))
  )
}

const litFibers = (fibers: readonly MPOFiberResult[]) =>
  fibers
    .filter(({ remoteMeasurement }) => remoteMeasurement?.fiberCount !== 0)
    .map(({ mainMeasurement }) => mainMeasurement?.fiberCount)

/** The same of a result, which keeps its reference. A damaged one may not tell. */
export function isResultReferenced({ fiberResults, SetRefDetail: reference }: MPOTestResult) {
  if (!Array.isArray(reference)) return true
  const referenced = new Set(litFibers(reference))
  return (
    referenced.size > 0 && litFibers(listOf(fiberResults)).every(fiber => referenced.has(fiber))
  )
}
