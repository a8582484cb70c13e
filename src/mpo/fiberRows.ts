// The fibers of an MPO cable as the test hub lists them: as reported, sorted and summed up.

import { listOf } from '../core/lists'
import type { MPOWiremap, ProjectProfileModel } from '../core/records'
import type { WiremapDisplaySettings } from '../core/state/mpoWiremapDisplay'
import { formatDecimalNumber } from '../i18n/decimals'
import { strings } from '../i18n/strings'
import { convertMPOWiremapData, type MPOWireRow } from './mpoRows'
import { BAD_FIBER } from './wiremap/wiremapStyle'

interface FiberRows {
  rows: MPOWireRow[]
  /** Colours of the main fibers that stand out, by their number. */
  colors: Record<number, string>
  /** Made of an invalid wiremap: they tell which fibers there are, and nothing else. */
  isPlaceholder: boolean
}

export const noFibers: FiberRows = { rows: [], colors: {}, isPlaceholder: false }

type WiredJob = Pick<ProjectProfileModel, 'wiremapConfiguration'>

/** Without the dark positions that the job leaves open: no fiber is missing there. */
export function leaveOutOpen(
  rows: readonly MPOWireRow[],
  { wiremapConfiguration }: WiredJob,
): MPOWireRow[] {
  const wired = new Set(listOf(wiremapConfiguration).map(({ main }) => main))
  const isOpen = ({ main_fiber: fiber = 0, remote_fiber }: MPOWireRow) =>
    remote_fiber === 0 && wired.size > 0 && !wired.has(fiber)
  return rows.filter(row => !isOpen(row))
}

/** Marks the fibers that don't arrive. */
export const validateMPOWires = (rows: readonly MPOWireRow[]) =>
  rows.flatMap(({ main_fiber: fiber, remote_fiber }) =>
    fiber && remote_fiber === 0
      ? [{ fiber, color: BAD_FIBER, reason: 'NO_REMOTE_CONNECTION' }]
      : [],
  )

const darken = (rows: readonly MPOWireRow[]): FiberRows => ({
  rows: rows.map(({ main_fiber }) => ({ main_fiber, remote_fiber: 0 })),
  colors: {},
  isPlaceholder: true,
})

/** An invalid wiremap keeps the rows made of the first one, until a valid one comes. */
export function nextFiberRows(
  previous: FiberRows,
  wiremap: MPOWiremap,
  job: WiredJob = {},
): FiberRows {
  const isInvalid = wiremap.flag === false
  const isSilent = wiremap.length === 0
  if ((isInvalid || isSilent) && previous.isPlaceholder) return previous
  // The last readings of a tester that has fallen silent are of a cable that may be gone.
  if (isSilent) return previous.rows.length > 0 ? darken(previous.rows) : previous
  const rows = leaveOutOpen(convertMPOWiremapData(wiremap), job)
  if (isInvalid) return darken(rows)
  const marked = validateMPOWires(rows).map(({ fiber, color }) => [fiber, color])
  return { rows, colors: Object.fromEntries(marked), isPlaceholder: false }
}

/** Reads the number of a value however it was written: "1,25 m" is 1.25. */
export function getNumber(value: unknown): number | undefined {
  const text = String(value ?? '')
    .replaceAll(',', '.')
    .replace(/[^\d.-]/g, '')
  const number = Number.parseFloat(text)
  return Number.isFinite(number) ? number : undefined
}

const lossesOf = ({ mainLoss = [], remoteLoss = [] }: MPOWireRow): number[] =>
  [...mainLoss, ...remoteLoss].flatMap(({ value }) => getNumber(value) ?? [])

const getLossValue = (row: MPOWireRow): number => {
  const losses = lossesOf(row)
  return losses.length > 0 ? Math.max(...losses) : Number.POSITIVE_INFINITY
}

export type SortKey = 'fiber_main' | 'fiber_remote' | 'loss' | 'length' | 'delay'

const last = Number.POSITIVE_INFINITY
/** A fiber that does not arrive has no values, and comes first. */
const ofArrived =
  (value: (row: MPOWireRow) => number) =>
  (row: MPOWireRow): number =>
    row.remote_fiber === 0 ? 0 : value(row)

const sortValues: Record<SortKey, (row: MPOWireRow) => number> = {
  fiber_main: row => getNumber(row.main_fiber) ?? last,
  fiber_remote: row => getNumber(row.remote_fiber) ?? last,
  loss: ofArrived(getLossValue),
  length: ofArrived(row => getNumber(row.length) ?? last),
  delay: ofArrived(row => getNumber(row.delay) ?? last),
}

export function sortFibers(
  rows: readonly MPOWireRow[],
  key: SortKey,
  isAscending: boolean,
): MPOWireRow[] {
  const sortValue = sortValues[key]
  const direction = isAscending ? 1 : -1
  return [...rows].sort((left, right) => direction * (sortValue(left) - sortValue(right)) || 0)
}

/** By what the list can be sorted: only values that it shows. */
export function sortOptions({ showLoss, showLength, showDelay }: WiremapDisplaySettings) {
  const texts = strings.home_Autotest
  const options: { value: SortKey; label: string; isShown: boolean }[] = [
    { value: 'fiber_main', label: texts.MPO_DISPLAY_MAIN_FIBER, isShown: true },
    { value: 'fiber_remote', label: texts.MPO_DISPLAY_REMOTE_FIBER, isShown: true },
    { value: 'loss', label: texts.MPO_DISPLAY_LOSS, isShown: showLoss },
    { value: 'length', label: texts.MPO_DISPLAY_LENGTH, isShown: showLength },
    { value: 'delay', label: texts.MPO_DISPLAY_DELAY, isShown: showDelay },
  ]
  return options.filter(({ isShown }) => isShown)
}

export interface FiberSummary {
  /** In the user's unit. */
  length: string
  worstLoss: string
  worstFiber?: Pick<MPOWireRow, 'main_fiber' | 'remote_fiber'>
}

export function summarizeFibers(rows: readonly MPOWireRow[]): FiberSummary {
  const length = formatDecimalNumber(Math.max(0, ...rows.map(row => getNumber(row.length) ?? 0)), 2)
  const worst = rows
    .filter(row => lossesOf(row).length > 0)
    .sort((left, right) => getLossValue(right) - getLossValue(left))[0]
  if (!worst) return { length, worstLoss: '-' }
  const { main_fiber, remote_fiber } = worst
  return {
    length,
    worstLoss: formatDecimalNumber(getLossValue(worst), 2),
    worstFiber: { main_fiber, remote_fiber },
  }
}
