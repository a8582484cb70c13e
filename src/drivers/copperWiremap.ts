import type { CopperWiremap, ProjectProfileModel } from '../core/records'
import {
  decodeCopperWiremap,
  isCrossoverDetected,
  isHighVoltage,
  isMiswireDetected,
  isShielded,
  isShortDetected,
  isSplitDetected,
} from '../packets/wiremap'
import {
  calculateLengthsFromCapacitance,
  compactWiremapByPairCombinations,
  NO_WIRE,
} from './copperPairs'

export const copperLengthMeasurement = (capacitances: readonly number[] = []): number[] =>
  capacitances.length > 0 ? capacitances.map(value => Math.round(Math.abs(value))) : [0, 0, 0, 0]

/** Ohms from tenths of an ohm. */
export const copperResistanceCalculation = (resistances: readonly number[]): string[] =>
  resistances.map(value => (value / 10).toFixed(1))

/** Volts from hundredths of a volt. */
export const copperHighVoltageCalculation = (voltages: readonly number[]): number[] =>
  voltages.map(value => Number((value / 100).toFixed(1)))

/** The wiremap of a cable, reduced to the wires that its job tests; measured are all four pairs. */
export function readCopperWiremap(
  bytes: readonly number[],
  job: Pick<ProjectProfileModel, 'Cable' | 'LengthConstants'>,
): CopperWiremap {
  const { Cable: cable } = job
  const { status, remoteId, main, remote, short, resistances, capacitances } =
    decodeCopperWiremap(bytes)
  // Stored jobs hold a single pair as a number.
  const pairs = String(cable.PairCombinations ?? '')
  const numberOfPairs = Number(cable.NoOfPairs ?? 0)
  const compact = (wires: number[]) => compactWiremapByPairCombinations(wires, pairs, numberOfPairs)

  const mainData = compact(main)
  const isPatched = mainData.every((wire, position) => wire === position)
  // A cable of one wire has no shield contact; the tester reports the shield in the first positions.
  const isShieldInPositions =
    numberOfPairs === 1 && pairs.length === 1 && main[0] === 0 && main[1] === 1
  const rawLengthData = copperLengthMeasurement(capacitances)
  return {
    remoteId: isPatched && mainData.length >= 8 ? remoteId : '-',
    shieldStatus: isShieldInPositions || isShielded(status),
    isHighVoltage: isHighVoltage(status),
    isMiswire: isMiswireDetected(status),
    isSplit: isSplitDetected(status),
    isShort: isShortDetected(status),
    isOpen: mainData.includes(NO_WIRE),
    isCrossover: isCrossoverDetected(status),
    isPatched,
    mainData,
    remoteData: compact(remote).slice(0, mainData.length),
    shortData: compact(short),
    resistanceData: isHighVoltage(status)
      ? copperHighVoltageCalculation(resistances)
      : copperResistanceCalculation(resistances),
    lengthData: calculateLengthsFromCapacitance(rawLengthData, job),
    rawLengthData,
  }
}
