// The CSV report of MPO results. Its groups of measured columns repeat for each fiber.
import type {
  DecimalValue,
  MPOFiberResult,
  MPOMeasurement,
  MPOTestResult,
  TestDataInfoModel,
} from '../../core/records'
import { formatTestTime } from '../../core/times'
import { wavelengthsOf } from '../../results/fiberValues'
import { listNetworks } from '../../results/mpo/mpoValues'
import {
  calibrationColumns,
  fiberJobColumns,
  headerOf,
  jobColumns,
  lengthCell,
  locationColumns,
  projectColumns,
  readLabel,
  readStatus,
  testerColumns,
} from './commonColumns'
import { type Cell, type Column, type CsvReport, toTable } from './table'

type Columns = Column<MPOTestResult>[]
type FiberColumns = readonly Column<MPOFiberResult>[]

/** The texts that a header says of its values, and where a fiber has them. */
const ends = [
  { letter: 'M', end: 'mainMeasurement', grades: 'main' },
  { letter: 'R', end: 'remoteMeasurement', grades: 'remote' },
] as const

/**
 * The two wavelengths of the job as header texts. The loss, reference, reading and power columns
 * put them in their headers only; which value is read is fixed by the long or short field that
 * each column names.
 */
interface Slots {
  long: string
  short: string
}

/**
 * A main end that counts 12 and a remote end that was not measured give 12-0, so the cell keeps
 * its form when an end is missing.
 */
const connection = ({ mainMeasurement, remoteMeasurement }: MPOFiberResult): string =>
  `${mainMeasurement?.fiberCount ?? 0}-${remoteMeasurement?.fiberCount ?? 0}`

/**
 * These stand in the table whatever the flags say. A result without a list of fibers has an empty
 * wiremap cell; two fibers give something like 12-12;12-12.
 */
const leadingColumns = (): Columns => [
  [headerOf('Label'), readLabel],
  [headerOf('Status'), readStatus],
  [headerOf('WiremapConnection'), r => r.fiberResults?.map(connection).join(';')],
]

/**
 * The main end wins even when its length is 0, as only null and undefined pass on to the remote
 * end. When neither has a length, 0 goes to lengthCell.
 */
const lengthOf = ({ mainMeasurement, remoteMeasurement }: MPOFiberResult): DecimalValue =>
  mainMeasurement?.LengthMeasurement ?? remoteMeasurement?.LengthMeasurement ?? 0

/**
 * The fiber number counts from 1 and serves the headers only. The reader is handed the fiber
 * itself by perFiber.
 */
const lengthColumns = (fiber: number): FiberColumns => [
  [headerOf('MPO_Fiber_Length', fiber), f => lengthCell(lengthOf(f))],
  [headerOf('MPO_Fiber_Delay', fiber), f => f.delay],
  [headerOf('MPO_Fiber_Delay_Skew', fiber), f => f.delaySkew],
]

/**
 * Sixteen columns for a fiber: two ends, two wavelengths, four values. They run M long, M short, R
 * long, R short, and the header tells them apart by a text such as "M 1300".
 */
const lossColumns = (fiber: number, { long, short }: Slots): FiberColumns =>
  ends.flatMap(({ letter, grades }) => {
    const gradeColumns = (wavelength: string, slot: 'longData' | 'shortData'): FiberColumns => {
      const way = `${letter} ${wavelength}`
      // Makes the reader of one field. Where the margin data, the end or the wavelength is
      // missing, the chain ends in undefined and the cell is empty.
      const grade = (field: keyof TestDataInfoModel) => (f: MPOFiberResult) =>
        f.lossLimitMarginData?.[grades]?.[slot]?.[field]
      return [
        [headerOf('MPO_Fiber_Pass_Fail', fiber, way), grade('TestResult')],
        [headerOf('MPO_Fiber_Loss', fiber, way), grade('LossData')],
        [headerOf('MPO_Fiber_Limit', fiber, way), grade('Limit')],
        [headerOf('MPO_Fiber_Margin', fiber, way), grade('Margin')],
      ]
    }
    return [...gradeColumns(long, 'longData'), ...gradeColumns(short, 'shortData')]
  })

/**
 * The fibers read here come from SetRefDetail, not from fiberResults, because convertToMPOCSV
 * passes the other list to perFiber. The same field names therefore mean the values of the
 * reference.
 */
const referenceColumns = (fiber: number, { long, short }: Slots): FiberColumns => [
  [headerOf('MPO_Fiber_SR_M_R', fiber, long), f => f.mainMeasurement?.Loss_LongWaveLength],
  [headerOf('MPO_Fiber_SR_M_R', fiber, short), f => f.mainMeasurement?.Loss_ShortWaveLength],
  [headerOf('MPO_Fiber_SR_R_M', fiber, long), f => f.remoteMeasurement?.Loss_LongWaveLength],
  [headerOf('MPO_Fiber_SR_R_M', fiber, short), f => f.remoteMeasurement?.Loss_ShortWaveLength],
  [headerOf('MPO_Set_Ref_Delay', fiber), f => f.delay],
  [headerOf('MPO_Set_Ref_Date', fiber), f => formatTestTime(f.mainMeasurement?.TimeStamp)],
]

/**
 * Twelve columns for a fiber: at each end two gains and a count, first for the long wavelength,
 * then for the short one.
 */
const readingColumns = (fiber: number, { long, short }: Slots): FiberColumns =>
  ends.flatMap(({ letter, end }): FiberColumns => {
    const gain = (amplifier: 1 | 2, wavelength: string) =>
      headerOf('MPO_Fiber_OP_AMP_Gain', fiber, amplifier, wavelength, letter)
    return [
      [gain(1, long), f => f[end]?.OP_AMP_Gain1_Long],
      [gain(2, long), f => f[end]?.OP_AMP_Gain2_Long],
      [headerOf('MPO_Fiber_ADC_Count', fiber, long, letter), f => f[end]?.ADC_Count_Long],
      [gain(1, short), f => f[end]?.OP_AMP_Gain1_Short],
      [gain(2, short), f => f[end]?.OP_AMP_Gain2_Short],
      [headerOf('MPO_Fiber_ADC_Count', fiber, short, letter), f => f[end]?.ADC_Count_Short],
    ]
  })

/**
 * Six columns for a fiber: at each end two powers and one temperature, whose header has no
 * wavelength as it belongs to the end.
 */
const powerColumns = (fiber: number, { long, short }: Slots): FiberColumns =>
  ends.flatMap(({ letter, end }): FiberColumns => {
    const of = (field: keyof MPOMeasurement) => (f: MPOFiberResult) => f[end]?.[field]
    return [
      [headerOf('MPO_Fiber_Raw_Power', fiber, long, letter), of('Power_LongWaveLength')],
      [headerOf('MPO_Fiber_Raw_Power', fiber, short, letter), of('Power_ShortWaveLength')],
      [headerOf('MPO_Fiber_Temperature', fiber, letter), of('Temperature')],
    ]
  })

/**
 * A battery at 0 is written as 0; only a missing value becomes a dash.
 */
const batteryColumns = (): Columns => [
  [headerOf('TesterBattery_BatteryPercentage'), r => r.DeviceInfoDetail?.batteryStatus ?? '-'],
  [headerOf('TesterBattery_Battery_Voltage'), r => r.DeviceBatteryDetail?.BatteryVoltage ?? '-'],
]

/**
 * Here an empty list becomes a dash as well, since joining it gives an empty text, which ||
 * replaces.
 */
const networkColumns = (): Columns => [
  [headerOf('Network'), r => listNetworks(r)?.join('; ') || '-'],
]

const measured = (r: MPOTestResult) => r.fiberResults
const reference = (r: MPOTestResult) => r.SetRefDetail

/** It has columns for as many fibers as the cable of all results that has the most. */
export function convertToMPOCSV(
  results: readonly MPOTestResult[],
  report: CsvReport,
  all = results,
): Cell[][] {
  const { flags } = report
  // wavelengthsOf expects the shape of a result, so the profile of the job is wrapped in one. The
  // headers thus hold for the whole job and do not change with the single result.
  const wavelengths = wavelengthsOf({ ProjectProfileDetail: report.profileContent })
  const slots = { long: String(wavelengths.long ?? 'W1'), short: String(wavelengths.short ?? 'W2') }
  // Counted over all, not over results: toTables passes the results a piece at a time, and a piece
  // with only cables of one fiber must still be as wide as the header written before it. The
  // leading 0 keeps the count at 0 when there are no results, where Math.max would give -Infinity.
  const fiberCount = Math.max(0, ...all.map(result => result.fiberResults?.length ?? 0))
  const fibers = Array.from({ length: fiberCount }, (_, index) => index)

  /** All fibers of a group stand together. A cable of fewer fibers leaves the cells of the others empty. */
  const perFiber = (
    columns: (fiber: number, slots: Slots) => FiberColumns,
    listOf = measured,
    missing?: string,
  ): Columns =>
    fibers.flatMap(index =>
      columns(index + 1, slots).map(([header, read]): Columns[number] => [
        header,
        r => {
          const list = listOf(r) ?? []
          const fiber = list[index]
          if (fiber) return read(fiber)
          // The missing text is for a result without any list, such as one with no reference. With
          // one fiber out of two, the cells of the second stay empty instead.
          return list.length === 0 ? missing : undefined
        },
      ]),
    )
  // The order of the groups is the order of the columns in the file, and toTable leaves out a
  // group whose flag is not set. With only checkedCableWiseReportCSV and two fibers there are 3 +
  // 2 * (3 + 16 + 12) = 65 columns.
  return toTable(
    [
      [true, leadingColumns()],
      [flags.checkedCableWiseReportCSV, perFiber(lengthColumns)],
      [flags.checkedCableWiseReportCSV, perFiber(lossColumns)],
      [flags.checkedSetRefCSV, perFiber(referenceColumns, reference, '-')],
      [flags.checkedCableWiseReportCSV, perFiber(readingColumns)],
      [flags.checkedPowerTempCSV, perFiber(powerColumns)],
      [flags.calibrationInfoCSV, calibrationColumns(slots)],
      [flags.checkedProjectInfoCSV, projectColumns(report)],
      [flags.checkedJobInfoCSV, jobColumns()],
      [flags.checkedTesterCSV, testerColumns()],
      [flags.checkedLocationCSV, locationColumns()],
      [flags.checkedJobDetailCSV, fiberJobColumns(wavelengths)],
      [flags.checkedBatteryCSV, batteryColumns()],
      [flags.checkedNetworkCSV, networkColumns()],
    ],
    results,
  )
}
