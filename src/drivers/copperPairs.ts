// Positions of a copper wiremap count from 0 in pair order (1, 2, 3, 6, 4, 5, 7, 8), so that pair k
// has the positions 2k and 2k + 1. A wiremap lists the position reached from each; 8 is no wire.
import { CurrentProfile } from '../core/currentProfile'
import { deepCopy } from '../core/json'
import { readNumber } from '../core/numbers'
import type {
  CopperWiremap,
  LengthConstants,
  PairValue,
  ProjectProfileModel,
} from '../core/records'

export const NO_WIRE = 8
/** In place of a position: the wire is twisted with one of another pair. */
export const SPLIT = 10

/** The wire at each position, counted from 0. */
export const DEFAULT_CUSTOM_ORDER: readonly number[] = [0, 1, 2, 5, 3, 4, 6, 7]

/**
 * The wires, counted from 0, of a text such as "12  36": [0, 1, 2, 5]. They stand in the order in which
 * testers report them, whatever that of the text.
 */
export function preparePairCombinations(pairCombinations = ''): number[] {
  const wires = [...pairCombinations]
    .filter(digit => /[1-9]/.test(digit))
    .map(digit => Number(digit) - 1)
  const placeOf = (wire: number) => (DEFAULT_CUSTOM_ORDER.indexOf(wire) + 9) % 9
  return wires.sort((one, other) => placeOf(one) - placeOf(other))
}

/** The pairs, counted from 0, of which a text names at least one wire. */
export function getValidPairIndexes(pairCombinations?: string): number[] {
  const wires = preparePairCombinations(pairCombinations)
  const isNamed = (position: number): boolean =>
    wires.includes(DEFAULT_CUSTOM_ORDER[position] ?? -1)
  return [0, 1, 2, 3].filter(pair => isNamed(2 * pair) || isNamed(2 * pair + 1))
}

/** Keeps the measured values of the pairs that a job tests, as its wires are kept already. */
export function ofJobPairs(
  wiremap: CopperWiremap,
  { Cable: cable }: Pick<ProjectProfileModel, 'Cable'> = CurrentProfile,
): CopperWiremap {
  const named = getValidPairIndexes(String(cable?.PairCombinations ?? ''))
  // A cable that names no pairs has its wires from the first position on.
  const pairs = named.length > 0 ? named : [0, 1, 2, 3].slice(0, wiremap.mainData.length / 2)
  if (wiremap.lengthData.length <= pairs.length) return wiremap
  return {
    ...wiremap,
    resistanceData: pairs.map(pair => wiremap.resistanceData[pair]!),
    lengthData: pairs.map(pair => wiremap.lengthData[pair]!),
  }
}

/** The positions of the wires that a text such as "12  36" names, in its order. */
export const getWirePositions = (pairCombinations?: string): number[] =>
  preparePairCombinations(pairCombinations)
    .map(wire => DEFAULT_CUSTOM_ORDER.indexOf(wire))
    .filter(position => position >= 0)

/** A list of the job's wires alone is shorter than that of a whole cable. */
const isOfWholeCable = (list: readonly number[], positions: readonly number[]): boolean =>
  list.length > Math.max(...positions)

/** Keeps what a list says of the wires that a job tests. */
export function keepJobWires(
  list: readonly number[] = [],
  pairCombinations = '',
  numberOfPairs = 0,
): number[] {
  const selected = getWirePositions(pairCombinations)
  if (selected.length === 0) {
    const connected = list.filter((_, position) => {
      const first = position - (position % 2)
      return list.slice(first, first + 2).some(entry => entry !== NO_WIRE)
    })
    return list.slice(0, Math.max(2 * numberOfPairs, connected.length))
  }
  return isOfWholeCable(list, selected)
    ? selected.map(position => list[position] ?? NO_WIRE)
    : list.slice(0, selected.length)
}

/** Keeps the wires that a job tests, and counts the positions that they reach anew. */
export function compactWiremapByPairCombinations(
  wiremap: readonly number[] = [],
  pairCombinations = '',
  numberOfPairs = 0,
): number[] {
  const wires = keepJobWires(wiremap, pairCombinations, numberOfPairs)
  const selected = getWirePositions(pairCombinations)
  if (selected.length === 0 || !isOfWholeCable(wiremap, selected)) return wires
  return wires.map(reached => {
    if (reached >= NO_WIRE) return reached
    // At a wire that the job does not test it has not arrived.
    return selected.includes(reached) ? selected.indexOf(reached) : NO_WIRE
  })
}

// Lengths from capacitance. A job's learned constants are in pF per metre.

export const DEFAULT_CAPACITANCE_PER_METER = 50

/** In the order of a tester's readings. The ids are the keys of a job's constants. */
export const DEFAULT_PAIR_CONFIG = [
  { id: 'pair_1_2', label: 'Pair 1-2', index: 0 },
  { id: 'pair_3_6', label: 'Pair 3-6', index: 1 },
  { id: 'pair_4_5', label: 'Pair 4-5', index: 2 },
  { id: 'pair_7_8', label: 'Pair 7-8', index: 3 },
] as const
type PairId = (typeof DEFAULT_PAIR_CONFIG)[number]['id']

export interface LearnLengthConstant {
  pairConstants: Partial<Record<PairId, number>>
  /** While constants are learned, readings stay raw capacitances. */
  isCalibrating: boolean
  lastUpdated: number | null
}

export let LearnLengthConstantInfo: LearnLengthConstant = {
  pairConstants: {},
  isCalibrating: false,
  lastUpdated: null,
}
export function setLearnLengthConstantInfo(info: LearnLengthConstant): void {
  LearnLengthConstantInfo = deepCopy(info)
}

const positive = (value: unknown): number | undefined => {
  const number = readNumber(value)
  return number !== undefined && number > 0 ? number : undefined
}

const round = (value: number, decimals: number): number =>
  Math.round(value * 10 ** decimals) / 10 ** decimals

/** What a cable of known length teaches. */
export function calculateCapacitancePerMeter(capacitance: unknown, meters: unknown): number {
  const [reading, length] = [positive(capacitance), positive(meters)]
  return reading && length ? round(reading / length, 1) : DEFAULT_CAPACITANCE_PER_METER
}

export function calculateLengthFromCapacitance(capacitance: unknown, perMeter: unknown): number {
  const reading = positive(capacitance) ?? 0
  return round(reading / (positive(perMeter) ?? DEFAULT_CAPACITANCE_PER_METER), 4)
}

/** The default stands in for a missing or unusable constant. */
function getCapacitancePerMeterValues(learned?: LengthConstants): Record<PairId, number> {
  const values = DEFAULT_PAIR_CONFIG.map(({ id }) => [
    id,
    positive(learned?.[id]) ?? DEFAULT_CAPACITANCE_PER_METER,
  ])
  return Object.fromEntries(values)
}

/** Metres by pair from a tester's readings. */
export function calculateLengthsFromCapacitance(
  capacitances: readonly unknown[] = [],
  { LengthConstants: learned }: Pick<ProjectProfileModel, 'LengthConstants'> = CurrentProfile,
  isRaw = LearnLengthConstantInfo.isCalibrating,
): PairValue[] {
  const constants = getCapacitancePerMeterValues(learned)
  return capacitances.map((capacitance, index) => {
    if (capacitance === '-') return capacitance
    const pair = DEFAULT_PAIR_CONFIG[index]
    return isRaw || !pair
      ? (readNumber(capacitance) ?? 0)
      : calculateLengthFromCapacitance(capacitance, constants[pair.id])
  })
}
