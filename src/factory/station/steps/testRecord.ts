// What a test of a fiber device leaves behind. It is written into the device's file, so names, types and
// the order of the fields are fixed.
import { AppVersion } from '../../../core/constants'
import { readNumber } from '../../../core/numbers'
import {
  PreProduction_DualEnd_SetRefInfo,
  PreProductionAutoTest_DualEnd_Info,
  PreProductionAutoTestInfo,
  PreProductionSetRefInfo,
} from '../../../core/preProduction'
import {
  type AutoTestMeasurement,
  type DecimalValue,
  LocationDetailInfo,
  MobileInfoModel,
  type ProjectProfileModel,
  type SetRefrenceModel,
  TemperatureDetailsModel,
  TestDataInfoModel,
  TestResultModel,
} from '../../../core/records'
import type { Side } from '../../../measurement/formulas'
import { getTestPosition } from '../../../testRun/position'
import type { DeviceUnderTest } from '../../deviceUnderTest'

type Value = DecimalValue | null | undefined

/** Two decimals; what is no number has `otherwise`. */
const toText = <T>(value: Value, otherwise: T): string | T =>
  readNumber(value)?.toFixed(2) ?? otherwise

/**
 * Gives the ending that the fields of a measurement share, so that one function serves both
 * wavelengths: `FinalLimit_${named('short')}` reads FinalLimit_ShortWaveLength.
 */
const named = (side: Side) => (side === 'short' ? 'ShortWaveLength' : 'LongWaveLength')

/** `noMargin` is how the detail says that it has none. */
function toDetail(end: AutoTestMeasurement | undefined, side: Side, noMargin: DecimalValue) {
  // A limit or margin of '-' is a value of its own and is picked out before toText, which would
  // otherwise put the fallback in its place.
  const limit = end?.[`FinalLimit_${named(side)}`]
  const margin = end?.[`Margin_${named(side)}`]
  // With no measurement at all, this still gives a complete detail: a loss and a limit of 0, and
  // the margin that the caller chose. Assigning onto a new model leaves the fields it already has
  // in their place.
  return Object.assign(new TestDataInfoModel(), {
    TestResult: '' as const,
    LossData: toText(end?.[`ActualLoss_${named(side)}`], 0),
    Limit: limit === '-' ? '-' : toText(limit, 0),
    Margin: margin === '-' ? '-' : toText(margin, noMargin),
  })
}

/** dB; no number where no light arrived: a detail then holds 0, where measured losses are texts. */
export const lossOf = (detail: TestDataInfoModel | undefined): number =>
  typeof detail?.LossData === 'string' ? Number(detail.LossData) : Number.NaN

/**
 * Rounds first and compares afterwards, so 0.96 becomes '1.0' and stays, while 0.94 becomes '0.9'
 * and is recorded as the number 0. A missing length gives 0 too. From 1 m on, the result is a text
 * with one decimal.
 */
function toLength(meters: number | undefined): number | string {
  const text = (meters ?? 0).toFixed(1)
  return Number(text) >= 1 ? text : 0
}

/**
 * Just the two ends that referenceLevel reads, so the reference of a loop and that of a link both
 * fit.
 */
type Levels = Pick<SetRefrenceModel, 'NearMeasurement' | 'FarMeasurement'>

/**
 * An end that was not referenced gives the number 0, any other a text with two decimals. Mind the
 * numbering in the callers: among reference powers F1 goes with the short wavelength and F2 with
 * the long one, whereas among the details F1 is the far end and F2 the near end.
 */
const referenceLevel = (reference: Levels, end: 'Near' | 'Far', side: Side) =>
  toText(reference[`${end}Measurement`]?.[`Loss_${named(side)}`], 0)

/**
 * The job is stored whole in the record; of the device only its calibration date is used.
 */
interface Tested {
  device: DeviceUnderTest
  job: ProjectProfileModel
}

/**
 * A key left out means that this end was not measured, as with both far ones of a loop;
 * commonFields then fills in an empty detail.
 */
type Details = Partial<Record<'farLong' | 'farShort' | 'nearLong' | 'nearShort', TestDataInfoModel>>

function commonFields(
  job: ProjectProfileModel,
  { farLong, farShort, nearLong, nearShort }: Details,
) {
  // A single moment serves both as the time of the record and for looking up the position, so the
  // two cannot disagree.
  const TestTime = new Date().toISOString()
  const { Latitude, Longitude } = getTestPosition(TestTime)
  // A function and not a shared constant: each unused place gets an object of its own, and a
  // change to one cannot show up in another.
  const empty = () => new TestDataInfoModel()
  return {
    F1Long_MR_TestDetail: farLong ?? empty(),
    F1Short_MR_TestDetail: farShort ?? empty(),
    F2Long_RM_TestDetail: nearLong ?? empty(),
    F2Short_RM_TestDetail: nearShort ?? empty(),
    F11Long_MR_TestDetail: empty(),
    F11Short_MR_TestDetail: empty(),
    F22Long_RM_TestDetail: empty(),
    F22Short_RM_TestDetail: empty(),
    ProjectProfileDetail: job,
    SetRefDetail: PreProductionSetRefInfo,
    LocationDetail: Object.assign(new LocationDetailInfo(), { Latitude, Longitude }),
    MobileDetail: new MobileInfoModel(),
    TestTime,
    AppVersion: AppVersion.VERSION,
  }
}

/**
 * The parameter is a plain object, so the compiler does not compare the names with the model;
 * check the spelling when adding a field. Object.assign also copies undefined, so a power that was
 * not measured replaces whatever the model had there.
 */
const toResult = (fields: object): TestResultModel => Object.assign(new TestResultModel(), fields)

/** A loop or a single fiber, with the reference that it counts from. */
export function toLoopRecord(tested: Tested, reference: Levels): TestResultModel {
  // Read at the time of the call: the record holds whatever measurement is current then, so it has
  // to be built before another test replaces it.
  const { Delay, NearMeasurement: near, ...counts } = PreProductionAutoTestInfo
  // The default steps in only for undefined; a temperature of null would be recorded as null.
  const { Temperature_Near = '' } = near ?? {}
  return toResult({
    ...commonFields(tested.job, {
      nearLong: toDetail(near, 'long', '-'),
      nearShort: toDetail(near, 'short', '-'),
    }),
    Delay: toText(Delay, '0.00'),
    CalibrationDate: tested.device.CalibrationDate,
    Length: toLength(near?.LengthMeasurement),
    TemperatureDetail: Object.assign(new TemperatureDetailsModel(), { Temperature_Near }),
    F1MainRefPower: referenceLevel(reference, 'Near', 'short'),
    F2MainRefPower: referenceLevel(reference, 'Near', 'long'),
    ADC_Count_NearLong: counts.ADC_Count_NearLong,
    ADC_Count_NearShort: counts.ADC_Count_NearShort,
    PowerLongNear: near?.Power_LongWaveLength,
    PowerShortNear: near?.Power_ShortWaveLength,
  })
}

/** Both fibers between the device and the tester at the far end. */
export function toLinkRecord(tested: Tested): TestResultModel {
  // Unlike toLoopRecord, this takes no reference from the caller but reads the dual-end one
  // itself. The length is taken from the near end alone.
  const { Delay, NearMeasurement: near, FarMeasurement: far } = PreProductionAutoTest_DualEnd_Info
  const reference = PreProduction_DualEnd_SetRefInfo
  const { Temperature_Near = '' } = near ?? {}
  const { Temperature_Far = '' } = far ?? {}
  const temperatures = { Temperature_Near, Temperature_Far }
  return toResult({
    ...commonFields(tested.job, {
      farLong: toDetail(far, 'long', '0'),
      farShort: toDetail(far, 'short', 0),
      nearLong: toDetail(near, 'long', 0),
      nearShort: toDetail(near, 'short', 0),
    }),
    Delay: toText(Delay, '0.00'),
    CalibrationDate: tested.device.CalibrationDate,
    Length: toLength(near?.LengthMeasurement),
    TemperatureDetail: Object.assign(new TemperatureDetailsModel(), temperatures),
    PowerLongNear: near?.Power_LongWaveLength,
    PowerShortNear: near?.Power_ShortWaveLength,
    PowerLongFar: far?.Power_LongWaveLength,
    PowerShortFar: far?.Power_ShortWaveLength,
    F1MainRefPower: referenceLevel(reference, 'Near', 'short'),
    F1RemoteRefPower: referenceLevel(reference, 'Far', 'short'),
    F2MainRefPower: referenceLevel(reference, 'Near', 'long'),
    F2RemoteRefPower: referenceLevel(reference, 'Far', 'long'),
    ADC_Count_NearLong: reference.ADC_Count_NearLong,
    ADC_Count_NearShort: reference.ADC_Count_NearShort,
    ADC_Count_FarLong: reference.ADC_Count_FarLong,
    ADC_Count_FarShort: reference.ADC_Count_FarShort,
  })
}
