import { NO_WIRE } from '../core/copperWiremap'
import type { CopperWiremap } from '../core/records'

export interface WiremapFaults {
  isMiswire?: boolean
  isSplit?: boolean
  isShort?: boolean
  isOpen?: boolean
  isCrossover?: boolean
}

export const hasFault = (faults: WiremapFaults): boolean =>
  Boolean(
    faults.isMiswire || faults.isSplit || faults.isShort || faults.isOpen || faults.isCrossover,
  )

type Checked = WiremapFaults &
  Pick<CopperWiremap, 'mainData' | 'shortData'> & { isHighVoltage?: boolean }

/**
 * The one answer to "is this cable wired right?", for screen, grading and report: every wire arrives
 * at its own pin, none is shorted and the tester found no fault.
 */
export const isGoodWiremap = (wiremap: Checked): boolean =>
  wiremap.mainData.length > 0 &&
  wiremap.mainData.every((reached, position) => Number(reached) === position) &&
  wiremap.shortData.every(code => Number(code) === NO_WIRE) &&
  !wiremap.isHighVoltage &&
  !hasFault(wiremap)

/** Which entries of a full wiremap tell whether a pair is good. */
const pairEntries = [
  [0, 1],
  [2, 5],
  [3, 4],
  [6, 7],
]

/** For each pair whether its wires go straight through, so that its measured values mean something. */
export function getCopperWiremapPairValidity(main: unknown, pairs = [0, 1, 2, 3]): boolean[] {
  if (!Array.isArray(main)) return pairs.map(() => false)
  const isStraight = (entry: number): boolean =>
    main[entry] !== undefined && Number(main[entry]) === entry
  return pairs.map((pair, index) => {
    const entries = pairEntries[pair]
    if (!entries) return false
    if (main.length >= 8) return entries.every(isStraight)
    const ofJob = [2 * index, 2 * index + 1].slice(0, main.length === 1 ? 1 : 2)
    return ofJob.every(isStraight)
  })
}
