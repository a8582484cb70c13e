// The records that are stored: one for each result of a graded test.

import { AppVersion, DeviceConfigurationType } from '../core/constants'
import { CalibrationDetailInfo, CurrentDeviceInfo } from '../core/current'
import { deepCopy } from '../core/json'
import { logInfo } from '../core/log'
import { readNumber } from '../core/numbers'
import {
  type AnyTestResult,
  type CalibrationRows,
  type DeviceBatteryInfoModel,
  type DeviceInfoModel,
  type EndMeasurement,
  type Filled,
  MobileInfoModel,
  type NoxelDeviceDetail,
  type ProjectProfileModel,
  SetRefrenceModel,
  type TemperatureDetailsModel,
  TestDataInfoModel,
  TestResultModel,
} from '../core/records'
import { roundExact } from '../core/rounding'
import type { DetailSlots, ResultEntry } from '../measurement/grading'
import { TEST_RESULT_DETAIL_KEYS } from '../measurement/grading'
import { hasCordLimits, judgingJob, type TestedJob } from '../measurement/jobLimits'
import { assignResultNames } from '../repositories/resultNames'
import { stampOperator } from '../repositories/resultOperator'
import { getAssignedCableIds, getCurrentLabelFromStorage, withLabel } from './labelAdvance'
import { claimTestPosition, NO_POSITION } from './position'
import type { GradedRun } from './verdict'

/** Gives the results of one test the names under which they are stored. */
export function nameResults<R extends AnyTestResult>(results: R[], tested: TestedJob): R[] {
  assignResultNames(results, hasCordLimits(tested))
  return results
}

// The job as it stood at the test

/** The job of a run, with the signed-in user as its operator. */
export async function buildProjectProfileDetail(
  label: string,
  tested: TestedJob,
): Promise<ProjectProfileModel> {
  const job = withLabel(judgingJob(tested), label)
  await stampOperator(job)
  const { CappedLimitMax, OriginalValues, isTIAorISO, ...limit } = job.Limit
  return { ...job, Limit: limit }
}

// Testers

const timesOf = (rows: CalibrationRows | undefined): number[] =>
  [rows ?? 0].flat().map(row => (row === 0 ? 0 : (row.Calibration_Timestamp ?? 0)))

const connectedTester = (tester: DeviceInfoModel): NoxelDeviceDetail => ({
  Serial_Number: tester.SerialNumber,
  STM_Version: tester.STMVersion,
  NRF_Version: tester.NRFVersion,
  HardWare_Version: tester.HardwareVersion,
  Calibration_Date: String(
    Math.max(
      ...timesOf(tester.CALIBRATION_850),
      ...timesOf(tester.CALIBRATION_1300),
      ...timesOf(tester.CALIBRATION_1310),
      ...timesOf(tester.CALIBRATION_1550),
    ),
  ),
})

const measuringTester = (end: EndMeasurement | undefined): NoxelDeviceDetail => ({
  Serial_Number: end?.Serial_Number ?? '',
  STM_Version: end?.STM_Version ?? '',
  NRF_Version: end?.NRF_Version ?? '',
  HardWare_Version: end?.HardWare_Version ?? '',
  Calibration_Date: end?.Calibration_Date ?? '',
})

/** Testers tell no more of their battery than its charge. */
export const batteryOf = ({ BatteryPercentage }: DeviceInfoModel): DeviceBatteryInfoModel => ({
  BatteryPercentage,
  BatteryVoltage: null,
  BatteryInputVoltage: null,
  BatteyTimeToFull: null,
  BatteyTimeToEmpty: null,
  BatteryCurrent: null,
})

function testersOf(
  { NearMeasurement, FarMeasurement }: GradedRun,
  { Configuration: configuration }: ProjectProfileModel,
  tester: DeviceInfoModel,
) {
  const { LL, SIMPLEX } = DeviceConfigurationType
  // Of the far end of a simplex test nothing is known but its light.
  const isAlone = configuration === LL || configuration === SIMPLEX
  return {
    MainDeviceData: isAlone ? connectedTester(tester) : measuringTester(NearMeasurement),
    RemoteDeviceData: isAlone ? null : measuringTester(FarMeasurement),
  }
}

// Readings

const toPowerText = (level: number | undefined): string => (readNumber(level) ?? 0).toFixed(2)

function referenceFields({ reference }: GradedRun) {
  const { TakenBy, JumperMethod, ...SetRefDetail } = reference ?? new SetRefrenceModel()
  const { NearMeasurement: near, FarMeasurement: far } = SetRefDetail
  return {
    SetRefDetail,
    F1MainRefPower: toPowerText(near?.Loss_ShortWaveLength),
    F1RemoteRefPower: toPowerText(far?.Loss_ShortWaveLength),
    F2MainRefPower: toPowerText(near?.Loss_LongWaveLength),
    F2RemoteRefPower: toPowerText(far?.Loss_LongWaveLength),
  }
}

function readingFields(run: GradedRun) {
  const { NearMeasurement: near, FarMeasurement: far } = run
  const { BiNearMeasurement: secondNear, BiFarMeasurement: secondFar } = run
  const TemperatureDetail: TemperatureDetailsModel = {
    Temperature_Near: near?.Temperature_Near ?? '',
    Temperature_Far: far?.Temperature_Far ?? '',
    Temperature_BI_Near: secondNear?.Temperature_Near ?? '',
    Temperature_BI_Far: secondFar?.Temperature_Far ?? '',
  }
  return {
    PowerLongNear: near?.Power_LongWaveLength,
    PowerShortNear: near?.Power_ShortWaveLength,
    PowerLongFar: far?.Power_LongWaveLength,
    PowerShortFar: far?.Power_ShortWaveLength,
    ADC_Count_NearLong: near?.ADC_Count_Long,
    ADC_Count_NearShort: near?.ADC_Count_Short,
    ADC_Count_FarLong: far?.ADC_Count_Long,
    ADC_Count_FarShort: far?.ADC_Count_Short,
    OP_AMP_Gain1_Long_M: near?.OP_AMP_Gain1_Long_M,
    OP_AMP_Gain2_Long_M: near?.OP_AMP_Gain2_Long_M,
    OP_AMP_Gain1_Short_M: near?.OP_AMP_Gain1_Short_M,
    OP_AMP_Gain2_Short_M: near?.OP_AMP_Gain2_Short_M,
    OP_AMP_Gain1_Long_R: far?.OP_AMP_Gain1_Long_R,
    OP_AMP_Gain2_Long_R: far?.OP_AMP_Gain2_Long_R,
    OP_AMP_Gain1_Short_R: far?.OP_AMP_Gain1_Short_R,
    OP_AMP_Gain2_Short_R: far?.OP_AMP_Gain2_Short_R,
    TimeStamp: near?.TimeStamp ?? secondNear?.TimeStamp ?? Date.now(),
    TemperatureDetail,
  }
}

function detailsOf(entry: ResultEntry): Required<DetailSlots> {
  const found: DetailSlots = { ...entry, ...entry.f1, ...entry.f2 }
  const details = TEST_RESULT_DETAIL_KEYS.map(key => [key, found[key] ?? new TestDataInfoModel()])
  return Object.fromEntries(details)
}

/**
 * Makes the records of a graded test, in the order of its results. Their position follows when they
 * are stored.
 */
export async function prepareTestResult(
  run: GradedRun,
  tested: TestedJob,
  givenLabel?: string | null,
): Promise<TestResultModel[]> {
  logInfo('Combine raw measurements into test result')
  claimTestPosition(tested.job)
  // The tester may go while the record is made.
  const tester = run.tester ?? CurrentDeviceInfo
  const label = givenLabel || (await getCurrentLabelFromStorage(tested.job))
  const job = await buildProjectProfileDetail(label, tested)
  const ids = await getAssignedCableIds(label, run.results.length, job)
  const measurements = [
    run.NearMeasurement,
    run.FarMeasurement,
    run.BiNearMeasurement,
    run.BiFarMeasurement,
  ]
  const length = measurements.find(end => end?.LengthMeasurement != null)?.LengthMeasurement
  const results = run.results.map((entry, index) => {
    const id = ids[index] ?? label
    const result: TestResultModel = Object.assign(new TestResultModel(), {
      ID: label,
      Id: id,
      LocationDetail: NO_POSITION,
      ProjectProfileDetail: withLabel(job, id),
      DeviceInfoDetail: tester,
      ...testersOf(run, tested.job, tester),
      MobileDetail: new MobileInfoModel(),
      CalibrationDate: tester.CalibrationDate,
      CalibrationInfo: CalibrationDetailInfo,
      DeviceBatteryDetail: batteryOf(tester),
      TestTime: new Date().toISOString(),
      AppVersion: AppVersion.VERSION,
      Networks: [],
      Delay: roundExact(readNumber(run.Delay) ?? 0),
      Length: readNumber(length) ?? 0,
      TestStatus: entry.TestStatus,
      ...referenceFields(run),
      ...readingFields(run),
      ...detailsOf(entry),
    } satisfies Filled<Omit<TestResultModel, 'IsLocal'>>)
    return deepCopy(result)
  })
  const { Configuration } = tested.job
  nameResults(results, tested)
  logInfo(
    `Combined test results ready | count:${results.length} | config:${Configuration} | trc:${hasCordLimits(tested)}`,
  )
  return results
}
