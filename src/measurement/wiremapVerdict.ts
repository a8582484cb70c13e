import { NO_WIRE } from '../drivers/copperPairs'

export interface WiremapFaults {
  isMiswire?: boolean
  isSplit?: boolean
  isShort?: boolean
  isOpen?: boolean
  isCrossover?: boolean
}

const hasFault = (faults: WiremapFaults): boolean =>
  Boolean(
    faults.isMiswire || faults.isSplit || faults.isShort || faults.isOpen || faults.isCrossover,
  )

interface Checked extends WiremapFaults {
  mainData: readonly number[]
  shortData: readonly number[]
  isHighVoltage?: boolean
}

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

/**
 * For each pair whether its wires go straight through, so that its measured values mean something. A
 * wiremap of fewer than eight wires has only those of the given pairs.
 */
export function getCopperWiremapPairValidity(main: unknown, pairs = [0, 1, 2, 3]): boolean[] {
  if (!Array.isArray(main)) return pairs.map(() => false)
  const isStraight = (entry: number): boolean =>
    main[entry] !== undefined && Number(main[entry]) === entry
  return pairs.map((pair, index) => {
    const first = 2 * (main.length >= 8 ? pair : index)
    // A cable may have a single wire.
    return isStraight(first) && (main.length === 1 || isStraight(first + 1))
  })
}
