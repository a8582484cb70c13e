// The CSV report of copper results: of cables, and of ports with power over Ethernet.

import { type CopperTestResult, isPortResult } from '../../core/records'
import { formatTestTime } from '../../core/times'
import { lengthUnit, type MeasuredValue } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { getPoEWattage } from '../../packets/poe'
import { readCopperLimits, readPairs } from '../../results/copperValues'
import {
  cableNameColumns,
  connectorColumns,
  headerOf,
  jobColumns,
  locationColumns,
  projectColumns,
  readLabel,
  testerColumns,
} from './commonColumns'
import { type Cell, type Column, type CsvReport, toTable } from './table'

type Columns = Column<CopperTestResult>[]

/**
 * Wraps the reader of each column so that a result of the other kind gives N/A without its reader
 * being called. The headers stay as they are, so rows of cables and ports have the same width.
 */
const ofKind =
  (isKind: (result: CopperTestResult) => boolean) =>
  (columns: Columns): Columns =>
    columns.map(([header, read]) => [header, r => (isKind(r) ? read(r) : 'N/A')])

const ofPorts = ofKind(isPortResult)
const ofCables = ofKind(result => !isPortResult(result))

const leadingColumns = (): Columns => [
  [headerOf('Label'), readLabel],
  [headerOf('Time'), r => formatTestTime(r.TestTime)],
  [headerOf('Status'), r => r.TestStatus],
]

/** The mark keeps spreadsheets from reading a list of wires as one number. */
const wires = (list: readonly number[] | undefined): Cell =>
  list?.map(entry => `${entry}_`).join(',')

const wiremapColumns = (): Columns => [
  [headerOf('RemoteId'), r => r.remoteId ?? '-'],
  [headerOf('Main_pin'), r => wires(r.Main_Data)],
  [headerOf('Remote_pin'), r => wires(r.Remote_Data)],
  [headerOf('Short_pin'), r => wires(r.Short_Data)],
]

type PairReader = (pair: ReturnType<typeof readPairs>[number]) => Cell

/**
 * The order has to be that of the list from readPairs, because pairColumns matches the two by
 * position.
 */
const pairKeys = ['PAIR_1_2', 'PAIR_3_6', 'PAIR_5_4', 'PAIR_7_8'] as const

/**
 * Makes four columns, one for each key, and reads the pairs of the result anew for each cell. It
 * counts on readPairs having an entry for all four pairs, even for a cable that uses only two.
 */
const pairColumns = (header: string, read: PairReader): Columns =>
  pairKeys.map((key, pair) => [
    `${header} ${strings.SummaryAutoTestScreen[key]}`,
    r => read(readPairs(r)[pair]!),
  ])

/** A pair that goes astray has no verdict, and one that is not tested says nothing. */
const verdict = ({ status, value }: MeasuredValue): Cell => status ?? (value === '-' ? value : '')

/** Copper lengths are whole. */
const wholeLength = ({ value, text }: MeasuredValue): Cell => (value === undefined ? '' : text)

/**
 * The limit is that of the job stored in the result, so rows of one table can show different
 * limits.
 */
const limitsOf = (result: CopperTestResult) => readCopperLimits(result.ProjectProfileDetail.Limit)

/**
 * The header names the unit in force when the table is built, as in "Length_Result (ft) Pair 1-2",
 * so these columns must not be kept across a change of unit.
 */
const measurementColumns = (): Columns => [
  ...pairColumns(`${headerOf('Cable_Length_Result')} (${lengthUnit()})`, pair =>
    wholeLength(pair.length),
  ),
  [headerOf('Cable_Length_Limit'), r => limitsOf(r).length.text],
  ...pairColumns(headerOf('Cable_Length_Pass_Fail'), pair => verdict(pair.length)),
  ...pairColumns(headerOf('Cable_Resistance_Result'), pair => pair.resistance.value),
  [headerOf('Cable_Resistance_Limit'), r => limitsOf(r).resistance.value ?? '-'],
  ...pairColumns(headerOf('Cable_Resistance_Pass_Fail'), pair => verdict(pair.resistance)),
]

/**
 * The wattage is worked out from the port data instead of being read from a field, and is a dash
 * where none can be had. Other values that are missing leave their cells empty.
 */
const portColumns = (): Columns => {
  const texts = strings.SummaryAutoTestScreen
  return [
    [texts.POECLASS, r => r.PoEData?.class],
    [texts.POEType, r => r.PoEData?.type],
    [texts.POEVoltage, r => r.PoEData?.voltage],
    [`${texts.POEWattage} (W)`, r => getPoEWattage(r.PoEData) ?? '-'],
    [texts.POEPair, r => r.PoEData?.pair],
  ]
}

/**
 * These are not bound to a kind, so cables and ports both fill them.
 */
const batteryColumns = (): Columns => [
  [headerOf('TesterBattery_BatteryPercentage'), r => r.DeviceBatteryDetail?.BatteryPercentage],
  [headerOf('TesterBattery_Battery_Voltage'), r => r.DeviceBatteryDetail?.BatteryVoltage],
]

/**
 * A finding that the result doesn't record counts as false, except Patched, which counts as true.
 */
const findingColumns = (): Columns => [
  [headerOf('Shielded'), r => r.Shielded ?? false],
  [headerOf('Patched'), r => r.isPatched ?? true],
  [headerOf('HighVoltage'), r => r.isHighVoltage ?? false],
  [headerOf('Miswire'), r => r.isMiswire ?? false],
  [headerOf('Split'), r => r.isSplit ?? false],
  [headerOf('Short'), r => r.isShort ?? false],
  [headerOf('Open'), r => r.isOpen ?? false],
  [headerOf('Crossover'), r => r.isCrossover ?? false],
]

/** It has the columns of cables and of ports only where there is one among all results. */
export function convertToCopperCSV(
  results: readonly CopperTestResult[],
  report: CsvReport,
  all = results,
): Cell[][] {
  const { flags } = report
  // Both questions are put to all results and not just to those converted. A caller that converts
  // a part of them can pass the whole list as the third argument, and each part then gets the same
  // columns.
  const hasPorts = all.some(isPortResult)
  const hasCables = all.some(result => !isPortResult(result))
  // The order of the groups is the order of the columns. Measurements need both a cable among the
  // results and the flag, while wiremap and findings need only the cable.
  return toTable(
    [
      [true, leadingColumns()],
      [hasCables, ofCables(wiremapColumns())],
      [hasCables && flags.checkedCableWiseReportCSV, ofCables(measurementColumns())],
      [hasPorts, ofPorts(portColumns())],
      [flags.checkedProjectInfoCSV, projectColumns(report)],
      [flags.checkedJobInfoCSV, jobColumns()],
      [flags.checkedTesterCSV, testerColumns()],
      [flags.checkedLocationCSV, locationColumns()],
      [flags.checkedJobDetailCSV, [...cableNameColumns(), ...connectorColumns()]],
      [flags.checkedBatteryCSV, batteryColumns()],
      [hasCables, ofCables(findingColumns())],
    ],
    results,
  )
}
