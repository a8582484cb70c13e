import type { CopperFindings, CopperWiremap, PairValue, ProjectProfileModel } from '../core/records'
import {
  type CopperWiremapPacket,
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
  getWirePositions,
  keepJobWires,
  NO_WIRE,
  SPLIT,
} from './copperPairs'

const convert = <T>(values: readonly PairValue[], toValue: (raw: number) => T) =>
  values.map(value => (value === '-' ? value : toValue(value)))

export const copperLengthMeasurement = (capacitances: readonly PairValue[] = []): PairValue[] =>
  capacitances.length > 0
    ? convert(capacitances, value => Math.round(Math.abs(value)))
    : [0, 0, 0, 0]

/** Ohms from tenths of an ohm. */
export const copperResistanceCalculation = (resistances: readonly PairValue[]): string[] =>
  convert(resistances, value => (value / 10).toFixed(1))

/** Volts from hundredths of a volt. */
export const copperHighVoltageCalculation = (voltages: readonly PairValue[]): PairValue[] =>
  convert(voltages, value => Number((value / 100).toFixed(1)))

/**
 * The tester names the faults of the whole cable. One that its lists show on other wires alone is none
 * of the job's.
 */
function readFaults(
  { status, main, short }: CopperWiremapPacket,
  tested: readonly number[],
): Pick<CopperFindings, 'isMiswire' | 'isSplit' | 'isShort' | 'isCrossover'> {
  const concernsJob = (isFaulty: (position: number) => boolean): boolean => {
    const faulty = main.map((_, position) => position).filter(isFaulty)
    return faulty.length === 0 || faulty.some(position => tested.includes(position))
  }
  const isRouteWrong = concernsJob(position => main[position] !== position)
  return {
    isMiswire: isMiswireDetected(status) && isRouteWrong,
    isSplit: isSplitDetected(status) && concernsJob(position => main[position] === SPLIT),
    isShort: isShortDetected(status) && concernsJob(position => short[position] !== NO_WIRE),
    isCrossover: isCrossoverDetected(status) && isRouteWrong,
  }
}

/** The wiremap of a cable, reduced to the wires that its job tests; measured are all four pairs. */
export function readCopperWiremap(
  bytes: readonly number[],
  job: Pick<ProjectProfileModel, 'Cable' | 'LengthConstants'>,
): CopperWiremap {
  const { Cable: cable } = job
  const packet = decodeCopperWiremap(bytes)
  const { status, remoteId, main, remote, short, resistances, capacitances } = packet
  // Stored jobs hold a single pair as a number.
  const pairs = String(cable.PairCombinations ?? '')
  const numberOfPairs = Number(cable.NoOfPairs ?? 0)
  const compact = (wires: number[]) => compactWiremapByPairCombinations(wires, pairs, numberOfPairs)

  const mainData = compact(main)
  const named = getWirePositions(pairs)
  const tested = named.length > 0 ? named : mainData.map((_, position) => position)
  const isPatched = mainData.every((wire, position) => wire === position)
  // A cable of one wire has no shield contact; the tester reports the shield in the first positions.
  const isShieldInPositions =
    numberOfPairs === 1 && pairs.length === 1 && main[0] === 0 && main[1] === 1
  const rawLengthData = copperLengthMeasurement(capacitances)
  return {
    remoteId: isPatched && mainData.length >= 8 ? remoteId : '-',
    shieldStatus: isShieldInPositions || isShielded(status),
    isHighVoltage: isHighVoltage(status),
    ...readFaults(packet, tested),
    isOpen: mainData.includes(NO_WIRE),
    isPatched,
    mainData,
    remoteData: compact(remote).slice(0, mainData.length),
    shortData: keepJobWires(short, pairs, numberOfPairs),
    resistanceData: isHighVoltage(status)
      ? copperHighVoltageCalculation(resistances)
      : copperResistanceCalculation(resistances),
    lengthData: calculateLengthsFromCapacitance(rawLengthData, job),
    rawLengthData,
  }
}
