// The CSV report of multimode, single-mode and automotive fiber results.
import type { TestDataInfoModel, TestResultModel } from '../../core/records'
import { formatEpochDateTime, formatTestTime } from '../../core/times'
import { type Direction, directionSlots } from '../../measurement/grading'
import { wavelengthsOf } from '../../results/fiberValues'
import { readSerialNumber } from '../testers'
import { referencePower } from '../values'
import {
  calibrationColumns,
  fiberJobColumns,
  headerOf,
  lengthCell,
  locationColumns,
  ofJob,
  projectColumns,
  readLabel,
  readStatus,
  type Wavelengths,
} from './commonColumns'
import { type Cell, type Column, type CsvReport, toTable } from './table'

type Columns = Column<TestResultModel>[]

/**
 * These stand in the table whatever the flags say, as do the readings further on.
 */
const leadingColumns = (): Columns => [
  [headerOf('Label'), readLabel],
  [headerOf('Time'), r => formatTestTime(r.TestTime)],
  [headerOf('Status'), readStatus],
  [headerOf('Length'), r => lengthCell(r.Length)],
  [headerOf('Delay'), r => r.Delay],
]

/**
 * The keys are the words used in header keys, and the values are the fields that hold the data.
 * "satisfies" has the compiler check each field name while keeping its exact text as the type.
 */
const fields = {
  Loss: 'LossData',
  PF: 'TestResult',
  Limit: 'Limit',
  Margin: 'Margin',
} as const satisfies Record<string, keyof TestDataInfoModel>
type Value = keyof typeof fields

/**
 * valueColumns uses this one map both for the wavelength in the header and for the field of the
 * result. That keeps the two in step: W1 names the long wavelength and reads the long slot.
 */
const slots = { W1: 'long', W2: 'short' } as const
type Slot = keyof typeof slots

/** The keys of the headers in each direction. */
const headerKeys = {
  // "as const" keeps the exact key as the type, where a plain template would widen to string. For
  // Loss and W1 the key is "Cable_F1_Loss_M_R_W1".
  F1: (value: Value, slot: Slot) => `Cable_F1_${value}_M_R_${slot}` as const,
  F2: (value: Value, slot: Slot) => `Cable_F2_${value}_R_M_${slot}` as const,
  // After the swap the directions are reversed: F11 is keyed R_M where F1 is M_R, and F22 is keyed
  // M_R where F2 is R_M.
  F11: (value: Value, slot: Slot) => `CableAfterSwap_F1_${value}_R_M_${slot}` as const,
  F22: (value: Value, slot: Slot) => `CableAfterSwap_F2_${value}_M_R_${slot}` as const,
} satisfies Record<Direction, unknown>

/** The values of each direction at the long wavelength, then at the short one. */
const valueColumns = (
  directions: readonly Direction[],
  values: readonly Value[],
  wavelengths: Wavelengths,
): Columns =>
  directions.flatMap(direction =>
    (['W1', 'W2'] as const).flatMap(slot =>
      values.map((value): Columns[number] => [
        headerOf(headerKeys[direction](value, slot), wavelengths[slots[slot]]),
        r => r[directionSlots[direction][slots[slot]]]?.[fields[value]],
      ]),
    ),
  )

/**
 * Kept apart from Loss because the losses of all four directions come first, and because the
 * grades after the swap have a flag of their own.
 */
const grades = ['PF', 'Limit', 'Margin'] as const

/**
 * Four directions at two wavelengths give 8 losses, and two directions with three grades at two
 * wavelengths give 12 more, 20 columns in all.
 */
const cableColumns = (wavelengths: Wavelengths): Columns => [
  ...valueColumns(['F1', 'F2', 'F11', 'F22'], ['Loss'], wavelengths),
  ...valueColumns(['F1', 'F2'], grades, wavelengths),
]

/**
 * In these field names F1 and F2 go with the wavelength and not with a direction as in headerKeys:
 * F2 is read for the long one and F1 for the short one. Exchanging them would put each power under
 * the wrong wavelength.
 */
const referenceColumns = ({ short, long }: Wavelengths): Columns => [
  [headerOf('SetRef_SR_M_R_W1', long), r => referencePower(r.F2MainRefPower)],
  [headerOf('SetRef_SR_M_R_W2', short), r => referencePower(r.F1MainRefPower)],
  [headerOf('SetRef_SR_R_M_W1', long), r => referencePower(r.F2RemoteRefPower)],
  [headerOf('SetRef_SR_R_M_W2', short), r => referencePower(r.F1RemoteRefPower)],
  [headerOf('SetRef_Set_Ref_Delay'), r => r.SetRefDetail?.Delay],
  [
    headerOf('SetRef_Set_Ref_Date'),
    r => formatTestTime(r.SetRefDetail?.NearMeasurement?.DateTimeSetRef),
  ],
]

/**
 * The fields say Near and Far where the headers say M and R: ADC_Count_NearLong belongs under M at
 * the long wavelength, which is 9000 at 1300 in the test.
 */
const readingColumns = ({ short, long }: Wavelengths): Columns => [
  [headerOf('OP_AMP1_Gain_W1_M', long), r => r.OP_AMP_Gain1_Long_M],
  [headerOf('OP_AMP2_Gain_W1_M', long), r => r.OP_AMP_Gain2_Long_M],
  [headerOf('ADC_Count_W1_M', long), r => r.ADC_Count_NearLong],
  [headerOf('OP_AMP1_Gain_W2_M', short), r => r.OP_AMP_Gain1_Short_M],
  [headerOf('OP_AMP2_Gain_W2_M', short), r => r.OP_AMP_Gain2_Short_M],
  [headerOf('ADC_Count_W2_M', short), r => r.ADC_Count_NearShort],
  [headerOf('OP_AMP1_Gain_W1_R', long), r => r.OP_AMP_Gain1_Long_R],
  [headerOf('OP_AMP2_Gain_W1_R', long), r => r.OP_AMP_Gain2_Long_R],
  [headerOf('ADC_Count_W1_R', long), r => r.ADC_Count_FarLong],
  [headerOf('OP_AMP1_Gain_W2_R', short), r => r.OP_AMP_Gain1_Short_R],
  [headerOf('OP_AMP2_Gain_W2_R', short), r => r.OP_AMP_Gain2_Short_R],
  [headerOf('ADC_Count_W2_R', short), r => r.ADC_Count_FarShort],
]

/**
 * Each name brings its own separator, so the text ends with one too: "10GBASE-SR; 1000BASE-SX; ".
 * An empty list gives an empty text, and a missing one an empty cell.
 */
const networkColumns = (): Columns => [
  [headerOf('Network'), r => r.Networks?.map(name => `${name}; `).join('')],
]

/**
 * Counts come from the ProfileLimit of the job, but the loss of each connector, adapter or splice
 * comes from its Limit. The readers step into Cable, Connector and Limit without checking them; a
 * test with a job that lacks these expects empty cells and no exception.
 */
const jobColumns = (): Columns => [
  [headerOf('JobInfo_Jumper'), ofJob(job => job.JumperMethod)],
  [headerOf('JobInfo_Type'), ofJob(job => job.Cable.CableType)],
  [headerOf('JobInfo_Conn_Type'), ofJob(job => job.Connector.Name)],
  [headerOf('JobInfo_Limit'), ofJob(job => job.Limit.Name)],
  [headerOf('JobInfo_Grade'), ofJob(job => job.Cable.PerformanceGrade)],
  [headerOf('JobInfo_Config'), ofJob(job => job.Configuration)],
  [headerOf('JobInfo_End_Conn'), ofJob(job => job.ProfileLimit.NoOfEndConnector)],
  [headerOf('JobInfo_End_Conn_Loss'), ofJob(job => job.Limit.EndAdapterLoss)],
  [headerOf('JobInfo_Conn'), ofJob(job => job.ProfileLimit.NoOfAdaptor)],
  [headerOf('JobInfo_Conn_Loss'), ofJob(job => job.Limit.AdapterLoss)],
  [headerOf('JobInfo_Splice'), ofJob(job => job.ProfileLimit.NoOfSplice)],
  [headerOf('JobInfo_Splice_Loss'), ofJob(job => job.Limit.SpliceLoss)],
]

/**
 * A calibration date that can't be shown becomes a dash, for the tester and for the remote alike.
 * The other details are left empty when the result doesn't have them.
 */
const testerColumns = (): Columns => [
  [headerOf('Tester_Cal_Date'), r => formatEpochDateTime(r.CalibrationDate, '-')],
  [headerOf('Tester_Model'), r => r.DeviceInfoDetail?.Model],
  [headerOf('Tester_Serial'), readSerialNumber],
  [headerOf('Tester_NRF_Version'), r => r.DeviceInfoDetail?.NRFVersion],
  [headerOf('Tester_STM_Version'), r => r.DeviceInfoDetail?.STMVersion],
  [headerOf('Tester_Hardware_Version'), r => r.DeviceInfoDetail?.HardwareVersion],
  [headerOf('Tester_App_Version'), r => r.AppVersion],
  [headerOf('Tester_HardWareVersion_R'), r => r.RemoteDeviceData?.HardWare_Version],
  [headerOf('Tester_STMVersion_R'), r => r.RemoteDeviceData?.STM_Version],
  [headerOf('Tester_SerialNumber_R'), r => r.RemoteDeviceData?.Serial_Number],
  [headerOf('Tester_NRFVersion_R'), r => r.RemoteDeviceData?.NRF_Version],
  [
    headerOf('Tester_CalibrationDate_R'),
    r => formatEpochDateTime(r.RemoteDeviceData?.Calibration_Date, '-'),
  ],
]

/**
 * A result without battery details leaves these six cells empty, and the columns stay.
 */
const batteryColumns = (): Columns => [
  [headerOf('TesterBattery_BatteryPercentage'), r => r.DeviceBatteryDetail?.BatteryPercentage],
  [headerOf('TesterBattery_BatteryTimetoEmpty'), r => r.DeviceBatteryDetail?.BatteyTimeToEmpty],
  [headerOf('TesterBattery_Battery_Volt'), r => r.DeviceBatteryDetail?.BatteryVoltage],
  [headerOf('TesterBattery_Battery_Time_to_Full'), r => r.DeviceBatteryDetail?.BatteyTimeToFull],
  [headerOf('TesterBattery_Battery_Current'), r => r.DeviceBatteryDetail?.BatteryCurrent],
  [headerOf('TesterBattery_Battery_Input_Volt'), r => r.DeviceBatteryDetail?.BatteryInputVoltage],
]

/**
 * Near is M and Far is R here as well. The temperatures with BI in their names are those of F2,
 * and the ones without it those of F1.
 */
const powerColumns = ({ short, long }: Wavelengths): Columns => [
  [headerOf('PowerTemperature_Power_W1_M', long), r => r.PowerLongNear],
  [headerOf('PowerTemperature_Power_W2_M', short), r => r.PowerShortNear],
  [headerOf('PowerTemperature_Power_W1_R', long), r => r.PowerLongFar],
  [headerOf('PowerTemperature_Power_W2_R', short), r => r.PowerShortFar],
  [headerOf('PowerTemperature_F1_Temperature_M'), r => r.TemperatureDetail?.Temperature_Near],
  [headerOf('PowerTemperature_F1_Temperature_R'), r => r.TemperatureDetail?.Temperature_Far],
  [headerOf('PowerTemperature_F2_Temperature_M'), r => r.TemperatureDetail?.Temperature_BI_Near],
  [headerOf('PowerTemperature_F2_Temperature_R'), r => r.TemperatureDetail?.Temperature_BI_Far],
]

/** Its headers name the wavelengths of the first of all results. */
export function convertToCSV(
  results: readonly TestResultModel[],
  report: CsvReport,
  [first]: readonly TestResultModel[] = results,
): Cell[][] {
  const { flags } = report
  // With no results the job of the report decides, so a table of headers alone can still be built.
  // The headers are shared by all rows: a result with other wavelengths would have its values
  // under those of the first.
  const wavelengths = wavelengthsOf(first ?? { ProjectProfileDetail: report.profileContent })
  // The order of the groups is the order of the columns. A flag that is not set leaves its group
  // out, headers included, so with no flags 5 leading columns and 12 readings remain.
  return toTable(
    [
      [true, leadingColumns()],
      [flags.checkedCableWiseReportCSV, cableColumns(wavelengths)],
      [flags.checkedCableSwapReportCSV, valueColumns(['F11', 'F22'], grades, wavelengths)],
      [flags.checkedSetRefCSV, referenceColumns(wavelengths)],
      [true, readingColumns(wavelengths)],
      [flags.checkedNetworkCSV, networkColumns()],
      [flags.checkedProjectInfoCSV, projectColumns(report)],
      [flags.checkedJobInfoCSV, jobColumns()],
      [flags.checkedTesterCSV, testerColumns()],
      [flags.checkedLocationCSV, locationColumns()],
      [flags.checkedJobDetailCSV, fiberJobColumns(wavelengths)],
      [flags.checkedBatteryCSV, batteryColumns()],
      [flags.checkedPowerTempCSV, powerColumns(wavelengths)],
      [flags.calibrationInfoCSV, calibrationColumns(wavelengths)],
    ],
    results,
  )
}
