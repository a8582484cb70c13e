// The records that travel between the parts of the app and into its files. Field names are the keys
// of the stored JSON. Members are declared in order and not initialised, so that what was never set
// is absent from the text over which checksums are taken.
import type { BlePeripheral } from '../platform/bleCentral'
import {
  type AutoSaveOptions,
  type CloudStorageType,
  type ConnectionType,
  type CopperDeviceType,
  type DeviceConfigurationType,
  type DeviceRole,
  DeviceType,
  type FiberDeviceType,
  type JumperType,
  type LabelSchemeType,
  type LanguageOptions,
  type Polarities,
  type ProfileLimit_Type,
  type ProfileType,
  type Role,
  type SelectedSetup,
  type Status,
  type TestOptionDetails,
  type TestOptionType,
  type TestResultFilterOptions,
  type UnitOptions,
} from './constants'

/** A date in memory is its ISO 8601 text once the record has been copied. */
type DateValue = Date | string

/** A decimal number, or its text as typed or stored; "-" stands for no value. */
export type DecimalValue = number | string

// Settings and user

export class SettingInfoModel {
  autoSave?: AutoSaveOptions
  autoStartTest?: boolean
  unitValue?: UnitOptions
  demoMode?: boolean
  autoSync?: boolean
  /** True means that results are not downloaded. */
  includeTestResultsInSync?: boolean
  localization?: LanguageOptions
  isSound?: boolean
  isAutoConnect?: boolean
  lengthEquationCorrectionDebug?: boolean
  isPowerUsingTemperature?: boolean
  testResultFilter?: TestResultFilterOptions
  lspmDebug?: boolean
}

export class UserInfo {
  /** True while no organisation account is signed in. */
  isLocal?: boolean
  isSuperUser?: boolean
  role?: Role
  /** Compared without regard to case. */
  Email?: string
  organizationName?: string
  cloudStorageType?: CloudStorageType
  /** Id of the organisation's shared cloud folder; empty once the key has expired. */
  sharedfodlerurl?: string
  keyExpiryTime?: number
  serviceAccountEmail?: string
  serviceAccountPrivateKey?: string
  token?: string
  refreshToken?: string
  /** The refresh token, enciphered. */
  oneDriveRefreshToken?: string
  driveId?: string
  sharedURLToken?: string
  /** End of the last completed sync, 0 before any. */
  lastSyncTime?: number
}

// Jobs

export class ProfileModel {
  Id?: number
  Name!: string
  CreatedOn?: DateValue
}

export class OperatorDetailsModel {
  userName!: string
  email!: string
}

export class LabelModel {
  Name!: string
  Start!: string
  End!: string
  /** The label that the next result takes. */
  CurrentLabel!: string
  LabelSchmeType?: LabelSchemeType
  CreatedOn?: DateValue | number
  /** The labels of an imported list. */
  DataArray?: string[]
}

export class CabelModel {
  Name!: string
  Manufacture!: string
  PerformanceGrade!: string
  /** A `ProfileType` for fiber, "UTP" and the like for copper. */
  CableType!: string
  RefractiveIndex1?: number
  RefractiveIndex2?: number
  LongLoss?: number
  ShortLoss?: number
  /** The label of the cable under test. */
  CableId?: string
  NVP?: number
  Shielded?: string
  Impedance?: number
  NoOfPairs?: string
  /** Pairs of wire numbers, such as "12  36  45  78". */
  PairCombinations?: string
}

export class ConnectorModel {
  Name!: string
  Manufacture!: string
  CableType!: string
  PerformanceGrade!: string
  ProfileType!: string
}

/** The loss values of a limit that a user can edit. */
export interface LimitLosses {
  ShortLoss?: DecimalValue
  LongLoss?: DecimalValue
  EndAdapterLoss?: DecimalValue
  AdapterLoss?: DecimalValue
  SpliceLoss?: DecimalValue
}

export class LimitModel implements LimitLosses {
  Id?: string
  Name!: string
  Standard?: string
  Category?: string
  /** Fiber grade. */
  Type?: string
  EndAdapterLoss?: DecimalValue
  AdapterLoss?: DecimalValue
  SpliceLoss?: DecimalValue
  /** dB per km of a certification limit, else the allowed dB; "-" for none at that wavelength. */
  LongLoss?: DecimalValue
  ShortLoss?: DecimalValue
  LongLimit?: DecimalValue
  ShortLimit?: DecimalValue
  ProfileType?: string
  Resistance?: string
  Length?: string
  isResistanceEnabled?: boolean
  isLengthEnabled?: boolean
  isMPOLengthLimitEnabled?: boolean
  isMPODelayLimitEnabled?: boolean
  isMPODelaySkewLimitEnabled?: boolean
  MPOLengthLimit?: string
  MPODelayLimit?: string
  MPODelaySkewLimit?: string
  // Kept while a limit is edited; a stored result lacks them.
  OriginalValues?: LimitLosses | null
  IsEditedLimit?: boolean
  EditedLimitFields?: string[]
  isTIAorISO?: boolean
  CappedLimitMax?: LimitLosses
}

export class ProfileLimitModel {
  NoOfEndConnector!: number
  NoOfAdaptor!: number
  NoOfSplice!: number
  Type!: ProfileLimit_Type
}

/** Copper pair id to capacitance per metre. */
export type LengthConstants = Record<string, DecimalValue | null | undefined>

/** Fiber or position numbers, counted from 1. */
export interface FiberPair {
  main: number
  remote: number
}

/** A job: "profile" in code, "job" in files and on screen. */
export class ProjectProfileModel {
  Id?: string
  /** Also the name of the job's folder. */
  ProfileName!: string
  ProfileType!: ProfileType
  ProfileId?: number
  Project!: ProfileModel
  ProjectId?: number
  Operator!: string
  OperatorDetails?: OperatorDetailsModel
  Configuration!: DeviceConfigurationType
  JumperMethod!: JumperType
  TestOption!: TestOptionType
  /** Null where no label is made up. */
  TestOptionDetails?: TestOptionDetails | null
  LabelScheme!: LabelModel
  Cable!: CabelModel
  Connector!: ConnectorModel
  Limit!: LimitModel
  ProfileLimit!: ProfileLimitModel
  /** True while the job exists only on this phone. */
  IsLocal?: boolean
  IsLock?: boolean
  LastSyncedOn?: null
  OrganizationId?: number
  createdBy?: string
  companyLogoURI?: string
  jobModificationTime?: number
  ModifiedOn?: number
  /** Results are graded against the test-reference-cord limit. */
  ISTRCON?: boolean
  IsSimplex?: boolean
  LengthConstants?: LengthConstants
  adapterType?: number
  fiberCount?: number
  polarityType?: Polarities
  wiremapConfiguration?: FiberPair[]
  customWiremap?: FiberPair[]
  learnConfigurationSupported?: boolean

  constructor() {
    this.IsSimplex = false
  }
}

/** A project as lists show it. */
export interface ProjectListEntry {
  Name: string
  IsLock?: boolean
  IsLocal?: boolean
  /** The signed-in user's role in the project, or empty. */
  roleInProject?: Role | ''
  createdBy?: string
  doNotSync?: boolean
}

/** The last project and job of each kind of tester. */
export class LastUsedProjectJobInfo {
  MMProject = ''
  MMJob = ''
  SMProject = ''
  SMJob = ''
  ATProject = ''
  ATJob = ''
  CUProject = ''
  CUJob = ''
  CUPOEProject = ''
  CUPOEJob = ''
  MPOProject = ''
  MPOJob = ''
}

/** An application limit that a job can use. */
export class AppCertificationNetWorkModel {
  Standard?: string
  FiberGrade?: string
  SpeedGrade?: string
  LimitName?: string
  ShortWL?: DecimalValue
  LongWL?: DecimalValue
  Length?: DecimalValue
  Type?: string
}

/** A test-reference-cord limit: the highest allowed loss in dB. */
export class TRCModel {
  Limit?: string
  Type?: string
  ShortWL?: DecimalValue
  LongWL?: DecimalValue
}

// Organisation

/** One member of the organisation, a row of the users file. */
export interface CloudUserEntry {
  id?: string
  name: string
  /** In lower case; it identifies the row. */
  email: string
  role: Role
  CreatedOn?: string
  organizationName?: string
}

export class UsersModel {
  TotalNumberOfUsers: number
  Users: CloudUserEntry[]

  constructor(TotalNumberOfUsers: number, Users: CloudUserEntry[]) {
    this.TotalNumberOfUsers = TotalNumberOfUsers
    this.Users = Users
  }
}

export class DeviceTokenModel {
  /** Push-messaging token of the phone. */
  deviceToken?: string
}

// Testers

/** One calibration row as the tester stores it. */
export class CalibrationModel {
  Reference_Power?: number
  Offset_Error?: number
  /** Seconds since the epoch. */
  Calibration_Timestamp?: number
  ADC_Count?: number
  Calibration_WaveLength?: number
}

/** The connected label printer. */
export class PrinterInfoModel {
  IsConnected = false
  IpAdress = ''
  Model = ''
  MacAddress = ''
  CurrentBatteryPercentage = 0
  MaxBatteryPercentage = 0
}

/** 0 when the tester sent none; an MPO tester has a row for each channel. */
export type CalibrationRows = CalibrationModel | CalibrationModel[] | 0

/** The connected tester as the radio describes it. */
export type ConnectedPeripheral = Pick<BlePeripheral, 'id'> & Partial<BlePeripheral>

/** The connected tester as it describes itself. */
export class DeviceInfoModel {
  IsConnected: boolean
  Name?: string
  Model?: string
  MacAddress?: string
  SerialNumber?: string
  NRFVersion?: string
  HardwareVersion?: string
  STMVersion?: string
  DeviceType: DeviceType
  FiberDeviceType?: FiberDeviceType
  CopperDeviceType?: CopperDeviceType
  LightSource_PowerMeter: boolean
  VFL: boolean
  BatteryPercentage: number
  CopperTesterON: boolean
  MPOTesterON: boolean
  Tia_Gain_RF?: number
  Ref_Voltage?: number
  ADC_Resolution?: number
  Dark_Volt?: number
  Dark_Volt_2?: number
  Responisvity_SM_LongWL?: number
  Responisvity_SM_ShortWL?: number
  Responisvity_MM_LongWL?: number
  Responisvity_MM_ShortWL?: number
  /** Responsivity at the long wavelength. */
  Responsivity_W1?: number
  /** Responsivity at the short wavelength. */
  Responsivity_W2?: number
  CALIBRATION_850?: CalibrationRows
  CALIBRATION_1300?: CalibrationRows
  CALIBRATION_1310?: CalibrationRows
  CALIBRATION_1550?: CalibrationRows
  /** Seconds since the epoch, the latest of all rows; 0 for none. */
  CalibrationDate?: number
  /** Of a copper tester, as it counts year and month. */
  CalibrationTime?: { year: number; month: number }
  Unique_Device_MAC?: string
  PrinterInfo?: Partial<PrinterInfoModel>

  constructor() {
    this.IsConnected = false
    this.DeviceType = DeviceType.FID
    this.LightSource_PowerMeter = false
    this.VFL = false
    this.BatteryPercentage = 0
    this.CopperTesterON = false
    this.MPOTesterON = false
  }
}

/** The calibration values of the connected tester; lists by channel for an MPO tester. */
export class CalibrationWaveLengthModel {
  Calibration_850: CalibrationRows
  Calibration_1300: CalibrationRows
  Calibration_1310: CalibrationRows
  Calibration_1550: CalibrationRows
  DarkVolADCCount?: number
  DarkVolADCCount_2?: number
  DarkVolADCCountFar?: number

  constructor() {
    this.Calibration_850 = new CalibrationModel()
    this.Calibration_1300 = new CalibrationModel()
    this.Calibration_1310 = new CalibrationModel()
    this.Calibration_1550 = new CalibrationModel()
  }
}

/** Values that a tester does not report are null, "NA" or "-". */
export class DeviceBatteryInfoModel {
  BatteryVoltage?: DecimalValue | null
  BatteryCurrent?: DecimalValue | null
  BatteryInputVoltage?: DecimalValue | null
  BatteyTimeToEmpty?: DecimalValue | null
  BatteyTimeToFull?: DecimalValue | null
  BatteryPercentage?: DecimalValue | null
  BatteryDeviceChargingState?: DecimalValue | null
}

/** Identity of one tester of a test. */
export class NoxelDeviceDetail {
  Serial_Number?: string
  STM_Version?: string
  NRF_Version?: string
  HardWare_Version?: string
  /** Seconds since the epoch. */
  Calibration_Date?: DecimalValue
}

// Set references

/** What one end of a link measured, by wavelength: V, A, dBm and dB. */
export class EndMeasurement {
  Voltage_ShortWaveLength?: number
  Voltage_LongWaveLength?: number
  Current_ShortWaveLength?: number
  Current_LongWaveLength?: number
  Power_ShortWaveLength?: number
  Power_LongWaveLength?: number
  CorrectedPower_Without_Temperature_ShortWaveLength?: number
  CorrectedPower_Without_Temperature_LongWaveLength?: number
  Loss_ShortWaveLength?: number
  Loss_LongWaveLength?: number
  TimeStamp?: number
  Serial_Number?: string
  STM_Version?: string
  NRF_Version?: string
  HardWare_Version?: string
  Calibration_Date?: DecimalValue
}

/** One end of a set reference; its losses are the reference levels in dBm. */
export class SetRefFarMeasurement extends EndMeasurement {
  Temperature?: number
}

export class SetRefNearMeasurement extends SetRefFarMeasurement {
  DateTimeSetRef?: DateValue
}

export class LongWavelengthModel {}
export class ShortWavelengthModel {}

/** The reference of a fiber tester, taken before testing; an empty record before any. */
export class SetRefrenceModel {
  /** Nanoseconds. */
  Delay?: number
  LongWavelength?: LongWavelengthModel
  ShortWavelength?: ShortWavelengthModel
  DateTimeSetRef?: DateValue
  NearMeasurement?: SetRefNearMeasurement
  /** Dual-ended only. */
  FarMeasurement?: SetRefFarMeasurement
  TestStatus?: boolean
  /** The tester's own time of the reference. */
  TimeStamp?: number
  ReferenceSetup?: SelectedSetup
  /** The tester that took it; to no other are its levels of any use. */
  TakenBy?: string
  /** How many cords it was taken through; unknown of one that was started on the tester alone. */
  JumperMethod?: JumperType

  constructor() {
    this.Delay = 0
    this.LongWavelength = new LongWavelengthModel()
    this.ShortWavelength = new ShortWavelengthModel()
    this.DateTimeSetRef = new Date()
    this.NearMeasurement = new SetRefNearMeasurement()
    this.FarMeasurement = new SetRefFarMeasurement()
    this.TestStatus = false
    this.TimeStamp = 0
  }
}

/** The references of MPO testers: tester id to its entries, one for each channel. */
export type MPOSetReferences = Record<string, MPOFiberEntry[]>

export type SetRefDetail = SetRefrenceModel | MPOSetReferences

/** The power-meter reference of one tester. Reference powers are in dBm. */
export interface MACId_PMSetRef {
  ShortWL_MM_BasePower?: number
  LongWL_MM_BasePower?: number
  ShortWL_SM_BasePower?: number
  LongWL_SM_BasePower?: number
  ShortWL_MM_SetRefDateTime?: DateValue
  LongWL_MM_SetRefDateTime?: DateValue
  ShortWL_SM_SetRefDateTime?: DateValue
  LongWL_SM_SetRefDateTime?: DateValue
  Last_Selected_WL?: string
}

export interface PowerMeterSetRef {
  MACId: string
  PMSetRef: MACId_PMSetRef
}

/** Tester id to its power-meter reference. */
export type PowerMeterSetRefs = Record<string, PowerMeterSetRef>

// The running test

/** One end of a test. */
export class AutoTestMeasurement extends EndMeasurement {
  /** The loss that is graded. */
  ActualLoss_ShortWaveLength?: number
  ActualLoss_LongWaveLength?: number
  FinalLimit_ShortWaveLength?: DecimalValue
  FinalLimit_LongWaveLength?: DecimalValue
  Margin_ShortWaveLength?: DecimalValue
  Margin_LongWaveLength?: DecimalValue
  ADC_Count_Short?: number
  ADC_Count_Long?: number
  /** Metres. */
  LengthMeasurement?: number
}

export class AutoTestNearMeasurement extends AutoTestMeasurement {
  OP_AMP_Gain1_Short_M?: number
  OP_AMP_Gain2_Short_M?: number
  OP_AMP_Gain1_Long_M?: number
  OP_AMP_Gain2_Long_M?: number
  Temperature_Near?: number
}

export class AutoTestFarMeasurement extends AutoTestMeasurement {
  OP_AMP_Gain1_Short_R?: number
  OP_AMP_Gain2_Short_R?: number
  OP_AMP_Gain1_Long_R?: number
  OP_AMP_Gain2_Long_R?: number
  Temperature_Far?: number
}

/** One end of an MPO fiber; its fields do not say which end it is. */
export class MPOMeasurement extends AutoTestMeasurement {
  OP_AMP_Gain1_Short?: number
  OP_AMP_Gain2_Short?: number
  OP_AMP_Gain1_Long?: number
  OP_AMP_Gain2_Long?: number
  Temperature?: number
  /** The fiber number seen at that end, 0 for none. */
  fiberCount?: number
}

/** Findings of a copper wiremap. */
export interface CopperFindings {
  isPatched: boolean
  isHighVoltage: boolean
  isMiswire: boolean
  isSplit: boolean
  isShort: boolean
  isOpen: boolean
  isCrossover: boolean
}

/** Power over Ethernet as a tester measured it on a live port. */
export interface PoEData {
  isPoE: boolean
  type: number
  class: number
  dcHigh: number
  dcLow: number
  dc: number
  /** Volts. */
  voltage: number
  /** Nominal watts; absent when the table has none for type and class. */
  wattage?: number
  /** Pairs that carry power, or "-". */
  pair: string
}

/** What a tester measured on a pair; "-" where it could not. Older results hold 0 there. */
export type PairValue = number | '-'

/** The measured part of a copper test. Resistances are ohms as the tester's driver formats them. */
export interface CopperData extends Partial<CopperFindings> {
  TimeStamp?: number
  Main_Data?: number[]
  Remote_Data?: number[]
  Short_Data?: number[]
  Length?: PairValue[]
  RawLength?: PairValue[]
  Resistance?: DecimalValue[]
  ShieldStatus?: boolean
  remoteId?: DecimalValue
  PoEData?: PoEData
}

/** The measurements of the test in progress; by channel for an MPO tester. */
export class AutoTestModel {
  [channel: number]: MPOChannelMeasurements | undefined
  Delay?: number
  NearMeasurement?: AutoTestNearMeasurement
  FarMeasurement?: AutoTestFarMeasurement
  /** The second direction of a bidirectional test. */
  BiNearMeasurement?: AutoTestNearMeasurement
  BiFarMeasurement?: AutoTestFarMeasurement
  CopperData?: CopperData
}

export interface MPOChannelMeasurements {
  Delay?: number
  NearMeasurement?: MPOMeasurement
  FarMeasurement?: MPOMeasurement
}

export class SimplexTestStatusModel {
  /** "-" where a simplex test could grade nothing. */
  TestStatus_Near_Short?: Status | '-'
  TestStatus_Near_Long?: Status | '-'
}

export class TestStatusModel extends SimplexTestStatusModel {
  TestStatus_Far_Short?: Status
  TestStatus_Far_Long?: Status
  TestStatus_BiNear_Short?: Status
  TestStatus_BiNear_Long?: Status
  TestStatus_BiFar_Short?: Status
  TestStatus_BiFar_Long?: Status
  TestStatus_Resistance?: Status
  TestStatus_Length?: Status
}

/** The continuous test. */
export class AutomatedAutoTestModel {
  AutomatedAutoTestIsInProgress?: boolean
  /** When the current wait began; 0 when stopped. */
  StartTime?: number
  /** Seconds between runs, as entered. */
  TestInterval?: DecimalValue
}

// Wiremaps

export interface FiberWiremap {
  /** A `WiremapStatus` code. */
  wiremapStatus: number
  connectionType: ConnectionType
  deviceRole?: DeviceRole
}

/** Positions are counted from 0 in pair order; 8 stands for no wire. */
export interface CopperWiremap extends CopperFindings {
  shieldStatus: boolean
  mainData: number[]
  remoteData: number[]
  shortData: number[]
  /** Ohms by pair, or volts while `isHighVoltage`. */
  resistanceData: DecimalValue[]
  /** Metres by pair. */
  lengthData: PairValue[]
  /** Capacitance in pF by pair. */
  rawLengthData: PairValue[]
  remoteId: DecimalValue
}

interface MPOReading {
  ADC_count?: number
  op_amp_gain1?: number
  op_amp_gain2?: number
}

/** What an MPO tester says about one end of a fiber. */
export interface MPOFiberEnd {
  /** Fiber number, 0 for none. */
  fiber_count: number
  temperature?: number
  waveLength?: { short?: MPOReading; long?: MPOReading }
  testDate?: number
  deviceData?: {
    HWVersion?: string
    STMVersion?: string
    SerialNumber?: string
    nrfFirmwareVersion?: string
    calibrationDate?: number
  }
}

/** One notification of an MPO tester, decoded. */
export interface MPOFiberNotification {
  main: MPOFiberEnd
  remote: MPOFiberEnd
  delay_count?: number
  battery_status?: number
  tia_gain?: number
  dark_voltage_adc_count?: number
}

export interface LossLimitMarginData {
  main: { shortData: TestDataInfoModel; longData: TestDataInfoModel }
  remote: { shortData: TestDataInfoModel; longData: TestDataInfoModel }
}

/** One fiber of an MPO tester, calculated and graded. */
export interface MPOFiberEntry {
  rawData?: MPOFiberNotification
  lossLimitMarginData?: LossLimitMarginData
  /** Nanoseconds. */
  Delay?: number
  rawDelay?: number
  batteryStatus?: number
  darkVoltageADCCount?: number
  TIA_Gain?: number
  NearMeasurement?: MPOMeasurement
  FarMeasurement?: MPOMeasurement
  TimeStamp?: number
}

/** Entries by fiber number − 1; `flag` is false while the wiremap is invalid. */
export type MPOWiremap = (MPOFiberEntry | null | undefined)[] & { flag?: boolean }

export type WiremapInfo = FiberWiremap | CopperWiremap | MPOWiremap

export const isMPOWiremap = (wiremap: unknown): wiremap is MPOWiremap => Array.isArray(wiremap)

export const isCopperWiremap = (wiremap: unknown): wiremap is CopperWiremap =>
  typeof wiremap === 'object' && wiremap !== null && 'mainData' in wiremap

export const isFiberWiremap = (wiremap: unknown): wiremap is FiberWiremap =>
  typeof wiremap === 'object' && wiremap !== null && 'connectionType' in wiremap

// Results

/** Names every field of a record, also those that may be undefined: a forgotten one does not compile. */
export type Filled<R> = { [K in keyof Required<R>]: R[K] }

/** One graded value; texts with two decimals, "-" where there is no limit. */
export class TestDataInfoModel {
  TestResult?: Status | ''
  LossData?: DecimalValue
  Limit?: DecimalValue
  Margin?: DecimalValue
}

export class LocationDetailInfo {
  Latitude?: number
  Longitude?: number
}

export class MobileInfoModel {}

export class TemperatureDetailsModel {
  Temperature_Near: DecimalValue
  Temperature_Far: DecimalValue
  Temperature_BI_Near: DecimalValue
  Temperature_BI_Far: DecimalValue

  constructor() {
    this.Temperature_Near = ''
    this.Temperature_Far = ''
    this.Temperature_BI_Near = ''
    this.Temperature_BI_Far = ''
  }
}

/** What every stored result holds. */
interface TestResultBase {
  /** The label of a fiber or MPO result. */
  Id?: string
  /** The result's stored name; the label until it is named. */
  ID: string
  /** ISO 8601. */
  TestTime: string
  /** Milliseconds since the epoch. */
  TimeStamp: number
  TestStatus: Status
  ProjectProfileDetail: ProjectProfileModel
  LocationDetail?: LocationDetailInfo
  DeviceBatteryDetail?: DeviceBatteryInfoModel
  AppVersion?: string
  IsLocal?: boolean
}

/** A fiber result. F1 is light from main to remote, F2 from remote to main. */
export class TestResultModel implements TestResultBase {
  IsLocal: boolean
  Id!: string
  ID!: string
  TestTime!: string
  TimeStamp!: number
  TestStatus!: Status
  /** Metres. */
  Length!: number
  /** Nanoseconds; empty for a single fiber, on which no light comes back. */
  Delay!: number | ''
  /** Names of the network applications that the link carries. */
  Networks?: string[]
  ProjectProfileDetail!: ProjectProfileModel
  SetRefDetail?: SetRefrenceModel
  DeviceInfoDetail?: DeviceInfoModel
  MainDeviceData?: NoxelDeviceDetail
  RemoteDeviceData?: NoxelDeviceDetail | null
  CalibrationDate?: number
  CalibrationInfo?: CalibrationWaveLengthModel
  DeviceBatteryDetail?: DeviceBatteryInfoModel
  LocationDetail?: LocationDetailInfo
  MobileDetail?: MobileInfoModel
  AppVersion?: string
  TemperatureDetail?: TemperatureDetailsModel
  F1MainRefPower?: DecimalValue
  F2MainRefPower?: DecimalValue
  F1RemoteRefPower?: DecimalValue
  F2RemoteRefPower?: DecimalValue
  PowerShortNear?: number
  PowerLongNear?: number
  PowerShortFar?: number
  PowerLongFar?: number
  ADC_Count_NearShort?: number
  ADC_Count_NearLong?: number
  ADC_Count_FarShort?: number
  ADC_Count_FarLong?: number
  OP_AMP_Gain1_Short_M?: number
  OP_AMP_Gain2_Short_M?: number
  OP_AMP_Gain1_Long_M?: number
  OP_AMP_Gain2_Long_M?: number
  OP_AMP_Gain1_Short_R?: number
  OP_AMP_Gain2_Short_R?: number
  OP_AMP_Gain1_Long_R?: number
  OP_AMP_Gain2_Long_R?: number
  F1Short_MR_TestDetail?: TestDataInfoModel
  F1Long_MR_TestDetail?: TestDataInfoModel
  F2Short_RM_TestDetail?: TestDataInfoModel
  F2Long_RM_TestDetail?: TestDataInfoModel
  F11Short_MR_TestDetail?: TestDataInfoModel
  F11Long_MR_TestDetail?: TestDataInfoModel
  F22Short_RM_TestDetail?: TestDataInfoModel
  F22Long_RM_TestDetail?: TestDataInfoModel

  constructor() {
    this.IsLocal = true
  }
}

/** One fiber of an MPO result. */
export interface MPOFiberResult {
  lossLimitMarginData: LossLimitMarginData
  delay: number
  rawDelay: number
  darkVoltageADCCount: number
  TIA_Gain: number
  delaySkew: number
  mainMeasurement: MPOMeasurement
  remoteMeasurement: MPOMeasurement
}

export interface MPOTestResult extends TestResultBase {
  /** The verdict of the fiber map alone. */
  PortMapTestStatus: Status
  SetRefDetail: MPOFiberResult[]
  fiberResults: MPOFiberResult[]
  Networks: string[]
  Length: number
  Delay: number
  DeviceInfoDetail: MPODeviceSnapshot
  CalibrationDate: number
  MobileDetail?: MobileInfoModel
  CalibrationInfo?: CalibrationWaveLengthModel
  MainDeviceData?: NoxelDeviceDetail
  RemoteDeviceData?: NoxelDeviceDetail
}

interface MPODeviceSnapshot {
  Model?: string
  SerialNumber?: string
  STMVersion?: string
  HardwareVersion?: string
  NRFVersion?: string
  CalibrationDate?: number
  FiberDeviceType?: FiberDeviceType
  batteryStatus: number
  shortWaveLength: number
  longWaveLength: number
}

/** What a copper result tells of a cable. */
export interface CopperCableResult extends CopperFindings {
  Main_Data: number[]
  Remote_Data: number[]
  Short_Data: number[]
  Length: PairValue[]
  RawLength: PairValue[]
  Resistance: DecimalValue[]
  /** By pair. */
  Length_TestStatus: Status[]
  Resistance_TestStatus: Status[]
  Copper_type: TestOptionType
  Shielded: boolean
  remoteId: DecimalValue
}

/** Of a cable, or of the power on a live port. */
export interface CopperTestResult extends TestResultBase, Partial<CopperCableResult> {
  DeviceInfoDetail?: DeviceInfoModel
  PoEData?: PoEData
}

export type AnyTestResult = TestResultModel | MPOTestResult | CopperTestResult

export const isMPOResult = (result: object): result is MPOTestResult => 'fiberResults' in result

export const isCopperResult = (result: object): result is CopperTestResult =>
  'PoEData' in result || 'Main_Data' in result

/** Of a live port, which is described rather than judged. */
export const isPortResult = (result: object): boolean =>
  isCopperResult(result) && result.PoEData?.isPoE === true
