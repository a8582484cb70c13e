// Columns that the reports of several kinds of cable have in common.
import { ProfileLimit_Type, UnitOptions } from '../../core/constants'
import { CurrentSettingsInfo } from '../../core/current'
import type {
  AnyTestResult,
  CalibrationModel,
  CalibrationRows,
  CalibrationWaveLengthModel,
  DecimalValue,
  DeviceInfoModel,
} from '../../core/records'
import { toDotDecimalString } from '../../i18n/decimals'
import { INDEX_DECIMALS, inFeet } from '../../i18n/measuredValues'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import type { BySide } from '../../measurement/opticalPower'
import { lacksReference } from '../../results/fiberValues'
import { readSerialNumber } from '../testers'
import { positionOf } from '../values'
import type { Cell, Column, CsvReport } from './table'

type HeaderKey = keyof typeof strings.CSVHeaders

/** The header as it stands in the user's language, with its placeholders filled. */
export const headerOf = (key: HeaderKey, ...values: unknown[]): string =>
  formatString(strings.CSVHeaders[key], ...values)

/** Nanometres for the placeholders of headers. */
export type Wavelengths = BySide<number | string | undefined>

type Result = Pick<AnyTestResult, 'ProjectProfileDetail' | 'LocationDetail' | 'AppVersion'> & {
  DeviceInfoDetail?: Partial<DeviceInfoModel>
  CalibrationInfo?: CalibrationWaveLengthModel
}

/** The job as it was when the result was measured. */
export const ofJob =
  (read: (job: Result['ProjectProfileDetail']) => Cell) =>
  ({ ProjectProfileDetail: job }: Result): Cell =>
    read(job)

export const readLabel = ofJob(job => job.Cable.CableId)

/** In English, as programs know the verdicts. */
export const readStatus = (result: AnyTestResult): Cell =>
  lacksReference(result) ? `${result.TestStatus} (No reference)` : result.TestStatus

/** In the user's unit; metres as they are stored. */
export const lengthCell = (metres: DecimalValue | undefined): Cell =>
  CurrentSettingsInfo.unitValue === UnitOptions.FEET ? inFeet(metres) : metres

export const projectColumns = ({ projectName, profileName }: CsvReport): Column<Result>[] => [
  [headerOf('Project'), () => projectName],
  [headerOf('Job'), () => profileName],
  [headerOf('Operator'), ofJob(job => job.Operator)],
]

export const jobColumns = (): Column<Result>[] => [
  [headerOf('JobInfo_Type'), ofJob(job => job.Cable.CableType)],
  [headerOf('JobInfo_Conn_Type'), ofJob(job => job.Connector.Name)],
  [headerOf('JobInfo_Grade'), ofJob(job => job.Cable.PerformanceGrade)],
]

export const testerColumns = (): Column<Result>[] => [
  [headerOf('Tester_Model'), r => r.DeviceInfoDetail?.Model],
  [headerOf('Tester_Serial'), readSerialNumber],
  [headerOf('Tester_STM_Version'), r => r.DeviceInfoDetail?.STMVersion],
  [headerOf('Tester_Hardware_Version'), r => r.DeviceInfoDetail?.HardwareVersion],
  [headerOf('Tester_App_Version'), r => r.AppVersion],
]

export const locationColumns = (): Column<Result>[] => [
  [headerOf('Location_Lat'), r => positionOf(r)?.Latitude],
  [headerOf('Location_Lng'), r => positionOf(r)?.Longitude],
]

export const cableNameColumns = (): Column<Result>[] => [
  [headerOf('JobInfoDetail_Lable_Schme'), ofJob(job => job.LabelScheme.Name)],
  [headerOf('JobInfoDetail_Lable_Start'), ofJob(job => job.LabelScheme.Start)],
  [headerOf('JobInfoDetail_Lable_End'), ofJob(job => job.LabelScheme.End)],
  [headerOf('JobInfoDetail_Cable'), ofJob(job => job.Cable.Name)],
]

export const connectorColumns = (): Column<Result>[] => [
  [headerOf('JobInfoDetail_Cable_Grade'), ofJob(job => job.Cable.PerformanceGrade)],
  [headerOf('JobInfoDetail_Connector'), ofJob(job => job.Connector.Name)],
  [headerOf('JobInfoDetail_Connector_Manufacture'), ofJob(job => job.Connector.Manufacture)],
  [headerOf('JobInfoDetail_Connector_Type'), ofJob(job => job.Connector.CableType)],
  [headerOf('JobInfoDetail_Connector_Grade'), ofJob(job => job.Connector.PerformanceGrade)],
]

const refractiveIndex = (value: DecimalValue | undefined): string =>
  value === '-' ? value : toDotDecimalString(value, INDEX_DECIMALS)

/** A loss budget has no values of a standard. */
const ofStandard = (read: (job: Result['ProjectProfileDetail']) => Cell) =>
  ofJob(job => (job.ProfileLimit?.Type === ProfileLimit_Type.LossBudget ? '-' : read(job)))

/** A fiber job, with its limits. */
export const fiberJobColumns = ({ short, long }: Wavelengths): Column<Result>[] => [
  ...cableNameColumns(),
  [headerOf('JobInfoDetail_Cable_R1'), ofJob(job => refractiveIndex(job.Cable.RefractiveIndex1))],
  [headerOf('JobInfoDetail_Cable_R2'), ofJob(job => refractiveIndex(job.Cable.RefractiveIndex2))],
  ...connectorColumns(),
  [headerOf('JobInfoDetail_Limit'), ofJob(job => job.Limit.Standard)],
  [headerOf('JobInfoDetail_W1_Limit', long), ofJob(job => job.Limit.LongLoss)],
  [headerOf('JobInfoDetail_W2_Limit', short), ofJob(job => job.Limit.ShortLoss)],
  [headerOf('JobInfoDetail_Certification'), ofJob(job => job.Limit.Name)],
  [headerOf('JobInfoDetail_Certification_Standard'), ofJob(job => job.Limit.Standard)],
  [headerOf('JobInfoDetail_Certification_Type'), ofJob(job => job.Limit.Type)],
  [headerOf('JobInfoDetail_Limit_End_Adapter_Loss'), ofStandard(job => job.Limit.EndAdapterLoss)],
  [headerOf('JobInfoDetail_Limit_Adapter_Loss'), ofStandard(job => job.Limit.AdapterLoss)],
  [headerOf('JobInfoDetail_Limit_Splice_Loss'), ofStandard(job => job.Limit.SpliceLoss)],
  [headerOf('JobInfoDetail_Certificate_W1_Limit', long), ofJob(job => job.Limit.LongLoss)],
  [headerOf('JobInfoDetail_Certificate_W2_Limit', short), ofJob(job => job.Limit.ShortLoss)],
  [
    headerOf('JobInfoDetail_Limit_No_of_end_connector'),
    ofStandard(job => job.ProfileLimit.NoOfEndConnector),
  ],
  [
    headerOf('JobInfoDetail_Limit_No_of_connector'),
    ofStandard(job => job.ProfileLimit.NoOfAdaptor),
  ],
  [headerOf('JobInfoDetail_Limit_No_of_Splices'), ofStandard(job => job.ProfileLimit.NoOfSplice)],
]

type CalibrationKey = Extract<keyof CalibrationWaveLengthModel, `Calibration_${string}`>

/** An MPO tester has a row for each fiber, which no column can hold. */
const ofCalibration =
  (key: CalibrationKey, field: keyof CalibrationModel) =>
  ({ CalibrationInfo: info }: Result): Cell => {
    const rows: CalibrationRows | undefined = info?.[key]
    return rows && !Array.isArray(rows) ? rows[field] : undefined
  }

const calibrationAt = (
  key: CalibrationKey,
  wavelength?: Wavelengths['short'],
): Column<Result>[] => [
  [headerOf(`${key}_RefPower`, wavelength), ofCalibration(key, 'Reference_Power')],
  [headerOf(`${key}_ADC`, wavelength), ofCalibration(key, 'ADC_Count')],
  [headerOf(`${key}_Offset_Error`, wavelength), ofCalibration(key, 'Offset_Error')],
]

export const calibrationColumns = ({ short, long }: Wavelengths): Column<Result>[] => [
  [headerOf('DARKVOLTAGE_ADCCount'), r => r.CalibrationInfo?.DarkVolADCCount],
  [headerOf('DARKVOLTAGE_ADCCount_Far'), r => r.CalibrationInfo?.DarkVolADCCountFar],
  ...calibrationAt('Calibration_850', short),
  ...calibrationAt('Calibration_1300', long),
  ...calibrationAt('Calibration_1310'),
  ...calibrationAt('Calibration_1550'),
  [headerOf('Responsivity_W1', long), r => r.DeviceInfoDetail?.Responsivity_W1],
  [headerOf('Responsivity_W2', short), r => r.DeviceInfoDetail?.Responsivity_W2],
]
