// What the record of a copper result says.
import { Status } from '../core/constants'
import { readNumber } from '../core/numbers'
import type { CopperTestResult, DecimalValue, LimitModel, PoEData } from '../core/records'
import { getValidPairIndexes } from '../drivers/copperPairs'
import { copperLength, type MeasuredValue, ohms, plain, volts, watts } from '../i18n/measuredValues'
import { strings } from '../i18n/strings'
import { measuredLengths } from '../measurement/copperGrading'
import { getCopperWiremapPairValidity } from '../measurement/wiremapVerdict'
import { getPoEWattage } from '../packets/poe'

/** What a port offers. */
export const readPort = (port: PoEData) => ({
  class: plain(port.class),
  type: plain(port.type),
  voltage: volts(port.voltage),
  wattage: watts(getPoEWattage(port)),
  pair: plain(port.pair),
})

/** The limits of a copper job; "-" for one that is switched off. */
export const readCopperLimits = (limit: LimitModel) => ({
  length: copperLength(limit.isLengthEnabled ? limit.Length : '-'),
  resistance: ohms(limit.isResistanceEnabled ? limit.Resistance : '-'),
})

type Measure = (stored?: DecimalValue) => MeasuredValue

const isMeasured = (value: DecimalValue | undefined): boolean => readNumber(value) !== undefined

/**
 * The smallest of a cable's values, marked when even that one is beyond its limit. One that is missing
 * although it has a limit goes first.
 */
function pickSmallest(
  measure: Measure,
  values: readonly DecimalValue[] = [],
  statuses: readonly Status[] = [],
  candidates = values,
): MeasuredValue {
  const smallest = Math.min(...candidates.flatMap(value => readNumber(value) ?? []))
  const missing = values.findIndex(
    (value, pair) => !isMeasured(value) && statuses[pair] === Status.FAIL,
  )
  const place = missing < 0 ? values.findIndex(value => readNumber(value) === smallest) : missing
  const status = statuses[place] === Status.FAIL ? Status.FAIL : undefined
  return { ...measure(values[place]), status }
}

/** The whole cable: its shortest pair and its lowest resistance. */
export function readCable(result: CopperTestResult) {
  // On a live line the tester gives volts in place of ohms.
  if (result.isPatched === false || result.isHighVoltage) {
    return { length: copperLength('-'), resistance: ohms('-') }
  }
  const { Length: lengths = [], Resistance: resistances } = result
  return {
    length: pickSmallest(copperLength, lengths, result.Length_TestStatus, measuredLengths(lengths)),
    resistance: pickSmallest(ohms, resistances, result.Resistance_TestStatus),
  }
}

const pairNames = ['PAIR_1_2', 'PAIR_3_6', 'PAIR_5_4', 'PAIR_7_8'] as const

interface PairValues {
  name: string
  length: MeasuredValue
  resistance: MeasuredValue
}

/** Each pair: "-" where its wires go astray, no value where the job does not test it. */
export function readPairs(result: CopperTestResult): PairValues[] {
  const named = getValidPairIndexes(
    String(result.ProjectProfileDetail.Cable.PairCombinations ?? ''),
  )
  const tested = named.length > 0 ? named : pairNames.map((_, pair) => pair)
  // On a live line no pair was measured.
  const wires = result.isHighVoltage ? [] : (result.Main_Data ?? [])
  const areStraight = getCopperWiremapPairValidity(wires, tested)
  return pairNames.map((name, pair) => {
    const place = tested.indexOf(pair)
    // A wiremap of fewer than eight wires goes with the values of the tested pairs alone.
    const entry = wires.length < 8 ? place : pair
    const read = (
      measure: Measure,
      values: readonly DecimalValue[] = [],
      statuses: readonly Status[] = [],
    ): MeasuredValue => {
      if (!areStraight[place]) return measure(place < 0 ? undefined : '-')
      const status = statuses[entry] ?? Status.FAIL
      // Without a limit a pair that was not measured has no verdict.
      const isJudged = isMeasured(values[entry]) || status === Status.FAIL
      return { ...measure(values[entry]), status: isJudged ? status : undefined }
    }
    return {
      name: strings.SummaryAutoTestScreen[name],
      length: read(copperLength, result.Length, result.Length_TestStatus),
      resistance: read(ohms, result.Resistance, result.Resistance_TestStatus),
    }
  })
}
