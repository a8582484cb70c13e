/*
 * Shortens the member names of results and rounds their numbers for storage, and turns the short
 * names back into long ones on reading. One table of word pairs gives both maps, and one recursive
 * walk serves both directions, which differ in the functions passed to it for names and values.
 * The way back restores names only: rounded digits and left-out members stay lost. Names that the
 * table lacks pass through unchanged.
 */
import { roundExact } from '../core/rounding'

/** Names and their short forms in result files, in the order in which the reverse table is built. */
const shortForms = `
Version V Type Typ Data D IsLocal IL F1Long_MR_TestDetail MRL F1Short_MR_TestDetail MRS
F2Long_RM_TestDetail RML F2Short_RM_TestDetail RMS SetRefDetail SRD Delay Dly NearMeasurement NM
FarMeasurement FM Voltage_LongWaveLength VLW Voltage_ShortWaveLength VSW
Current_LongWaveLength CLW Current_ShortWaveLength CSW Power_LongWaveLength PLW
Power_ShortWaveLength PSW Loss_LongWaveLength LLW Loss_ShortWaveLength LSW DeviceInfoDetail DID
Name N Model M SerialNumber SN STMVersion STM HardwareVersion HW NRFVersion NRF MacAddress MAC
IsConnected IC Responsivity_W1 RW1 Responsivity_W2 RW2 Tia_Gain_RF TGRF Ref_Voltage RV
ADC_Resolution AR Dark_Volt DV CalibrationDate CD DeviceType DT LightSource_PowerMeter LSPM
Responisvity_SM_LongWL RSLW Responisvity_SM_ShortWL RSSW Responisvity_MM_LongWL RMLW
Responisvity_MM_ShortWL RMSW VFL V BatteryPercentage BP PrinterInfo PI CALIBRATION_850 C850
CALIBRATION_1300 C1300 CALIBRATION_1310 C1310 CALIBRATION_1550 C1550 Reference_Power RP
Offset_Error OE Calibration_Timestamp CT ADC_Count AC Calibration_WaveLength CW LocationDetail LD
Latitude Lat Longitude Long MobileDetail MD DeviceBatteryDetail DBD BatteryVoltage BV
BatteryCurrent BC BatteryInputVoltage BIV BatteyTimeToEmpty BTE TestTime TT TestStatus TS
AppVersion AV Networks Nets Length Len TemperatureDetail TD Temperature_Near TempN
Temperature_Far TempF Temperature_BI_Near TempBIN Temperature_BI_Far TempBIF PowerLongNear PLN
PowerShortNear PSN PowerLongFar PLF PowerShortFar PSF F1MainRefPower F1MRP F1RemoteRefPower F1RRP
F2MainRefPower F2MRP F2RemoteRefPower F2RRP ADC_Count_NearLong ACNL ADC_Count_NearShort ACNS
ADC_Count_FarLong ACFL ADC_Count_FarShort ACFS Id Id ProjectJobDetail PJD jobModificationTime JMT
Operator Op OperatorDetails OD userName UN email EM Configuration Config JumperMethod JM
TestOption TO TestOptionDetails TOD Project Proj CreatedOn CO LabelScheme LS Start ST End EN
CurrentLabel CL LabelSchmeType LST Cable Cbl Manufacture Manu PerformanceGrade PG CableType CT
RefractiveIndex1 RI1 RefractiveIndex2 RI2 LongLoss LL ShortLoss SL CableId CblID Connector Conn
JobType JT Limit Lim Standard Std EndAdapterLoss EAL AdapterLoss AL SpliceLoss SpL
LastSyncedOn LSO OrganizationId OrgID IsLock ILK ProjectId PID ModifiedOn ModOn ISTRCON ITR
JobName JN JobLimit JL NoOfEndConnector NEC NoOfAdaptor NOA NoOfSplice NOS Certification Cert
TestResult Result LossData Loss Margin MR F11Long_MR_TestDetail F11L_MR_TD
F11Short_MR_TestDetail F11S_MR_TD F22Long_RM_TestDetail F22L_RM_TD
F22Short_RM_TestDetail F22S_RM_TD`
  .trim()
  .split(/\s+/)

/**
 * Words at even places are names, and the word after each is its short form. A single word added
 * to the list or missing from it would shift every pair behind it.
 */
const pairs = shortForms.flatMap((name, index): [string, string][] =>
  index % 2 === 0 ? [[name, shortForms[index + 1]!]] : [],
)
const keyMap = new Map(pairs)
/** "V" and "CT" each stand for two names; the later one is read back. */
const reverseKeyMap = new Map(pairs.map(([name, short]) => [short, name]))

const leftOut = new Set([
  // An imported list of labels, which its job has: with thousands of them in each result, phones run full.
  'DataArray',
  // What is known only while a tester is connected.
  'Calibration_WaveLength',
  'IsConnected',
  'ADC_Resolution',
  'LightSource_PowerMeter',
  'VFL',
  'PrinterInfo',
])

/**
 * A name that is not here passes undefined and leaves the number of decimals to `roundExact`. The
 * tests expect a latitude of 1.234565 to become 1.23456, but a length of 12.345 to become 12.35.
 */
const decimalsOf: Record<string, number | undefined> = { Latitude: 5, Longitude: 5 }
const unrounded = new Set(['RefractiveIndex1', 'RefractiveIndex2'])

type Json = Record<string, unknown>
/**
 * True for arrays and dates too, so `rewrite` has to test for arrays first. A Date has no entries
 * of its own and would end as {}, so dates must be text before they get here.
 */
const isObject = (value: unknown): value is Json => typeof value === 'object' && value !== null

/** Gives every member at any depth its new name and value. An array within an array becomes an object. */
function rewrite(
  object: Json,
  rename: (name: string) => string,
  change: (value: unknown, name: string) => unknown,
): Json {
  const changed: Json = {}
  for (const [key, value] of Object.entries(object)) {
    const name = rename(key)
    // Either spelling counts: writing meets `IsConnected` as the key, while reading meets `IC` and
    // knows it only after renaming.
    if (leftOut.has(key) || leftOut.has(name)) continue
    if (Array.isArray(value)) {
      // Bare items skip `change`, so 0.123456 directly in a list keeps its digits. Numbers in a
      // nested list become members of an object and are rounded on writing.
      changed[name] = value.map(item => (isObject(item) ? rewrite(item, rename, change) : item))
    } else {
      // `change` gets the key as it was found. On writing that is the long name, by which
      // `decimalsOf` and `unrounded` are looked up.
      changed[name] = isObject(value) ? rewrite(value, rename, change) : change(value, key)
    }
  }
  return changed
}

export const JSONCompression = {
  reverseKeyMap,

  compressJSON: (value: Json): Json =>
    rewrite(
      value,
      name => keyMap.get(name) ?? name,
      (member, name) =>
        typeof member === 'number' && !unrounded.has(name)
          ? roundExact(member, decimalsOf[name])
          : member,
    ),

  decompressJSON: (value: Json): Json =>
    rewrite(
      value,
      short => reverseKeyMap.get(short) ?? short,
      member => member,
    ),
}
