// Stored files and their names hold these texts: with another wording, older results can't be read.
// What the user reads is in `i18n/english.json`.
import { buildSettings } from './buildSettings'

export type ValueOf<T> = T[keyof T]

type CodeTable = Readonly<Record<string, number>>
type CodeOf<T extends CodeTable> = Extract<ValueOf<T>, number>

/** Adds to a table of codes the way back: from each code to its key. */
export function twoWay<const T extends CodeTable>(
  codes: T,
): T & { readonly [code: number]: string | undefined } {
  const names = Object.entries(codes).map(([key, code]) => [code, key] as const)
  return Object.assign(Object.fromEntries(names), codes)
}

// Jobs

export const ProfileType = {
  MMF: 'MMF',
  SMF: 'SMF',
  ATF: 'ATF',
  LCU: 'LCU',
  LPCU: 'LPCU',
  CUPOE: 'CUPOE',
  MPOF: 'MPOF',
} as const
export type ProfileType = ValueOf<typeof ProfileType>

export const DeviceConfigurationType = {
  LL: 'LL',
  DEUD: 'DEUD',
  DEBD: 'DEBD',
  SIMPLEX: 'SIMPLEX',
} as const
export type DeviceConfigurationType = ValueOf<typeof DeviceConfigurationType>

export const TestOptionType = {
  SINGLEFIBER: 'Single Fiber',
  DUPLEXFIBER_SAMEID: 'Duplex Fiber in same Label ID',
  DUPLEXFIBER_SEPARATEID: 'Duplex Fiber in Separate Label ID',
  CU_T568A: 'T568A',
  CU_T568B: 'T568B',
} as const
export type TestOptionType = ValueOf<typeof TestOptionType>

/** How the two fibers of a duplex test get their labels when they are stored separately. */
export const TestOptionDetails = {
  SEQUENTIAL_LId: 'Sequential Label ID',
  APPEND_1_2: 'Append -1/-2',
  APPEND_A_B: 'Append -A/-B',
} as const
export type TestOptionDetails = ValueOf<typeof TestOptionDetails>

export const JumperType = {
  ONEJUMPER: 'One Jumper',
  TWOJUMPER: 'Two Jumper',
  THREEJUMPER: 'Three Jumper',
} as const
export type JumperType = ValueOf<typeof JumperType>

export const LabelSchemeType = {
  SIMPLELABEL: 'Simple Label',
  IMPORTLABEL: 'Import Label List',
  ADHOCLABEL: 'Ad Hoc Label',
} as const
export type LabelSchemeType = ValueOf<typeof LabelSchemeType>

export const ProfileLimit_Type = {
  Certification: 'Certification',
  LossBudget: 'Loss Budget',
  AppCertification: 'App Certification',
} as const
export type ProfileLimit_Type = ValueOf<typeof ProfileLimit_Type>

export const Polarities = {
  POLARITY_A: 'POLARITY_A',
  POLARITY_B: 'POLARITY_B',
  POLARITY_C: 'POLARITY_C',
  CUSTOM: 'CUSTOM',
} as const
export type Polarities = ValueOf<typeof Polarities>

// Results

/** The asterisk marks a verdict within the measuring uncertainty of the limit. */
export const Status = {
  PASS: 'Pass',
  FAIL: 'Fail',
  PASS_BORDER: 'Pass*',
  FAIL_BORDER: 'Fail*',
  INFO: 'Info',
} as const
export type Status = ValueOf<typeof Status>

/** The texts of `Status` under the keys that result file names and wiremap grading use. */
export const TestStatus = {
  PP: 'Pass',
  FF: 'Fail',
  PS: 'Pass*',
  FS: 'Fail*',
  INFO: 'Info',
} as const
export type TestStatus = ValueOf<typeof TestStatus>

export const TestType = {
  AUTOTEST: 'Auto Test',
  TRCTEST: 'TRC Test',
  SIMPLEXTEST: 'Simplex Test',
} as const
export type TestType = ValueOf<typeof TestType>

export const TestResultState = { PASS: 'Pass', FAIL: 'Fail', TOTAL: 'Total' } as const
export type TestResultState = ValueOf<typeof TestResultState>

export const TestResultFilterOptions = {
  LABEL: 'Label',
  DATE: 'Date',
  RESULTSTATUS: 'Pass/Fail',
} as const
export type TestResultFilterOptions = ValueOf<typeof TestResultFilterOptions>

// Testers

export const DeviceType = { FID: 'FID', CUD: 'CUD' } as const
export type DeviceType = ValueOf<typeof DeviceType>

const fiberDeviceTypes = { MM: 0, SM: 1, AT: 3, MPO: 6 } as const
export const FiberDeviceType = twoWay(fiberDeviceTypes)
export type FiberDeviceType = CodeOf<typeof fiberDeviceTypes>

const copperDeviceTypes = { COPPER_LITE: 2, COPPER_LITE_PLUS: 4, COPPER_POE: 5 } as const
export const CopperDeviceType = twoWay(copperDeviceTypes)
export type CopperDeviceType = CodeOf<typeof copperDeviceTypes>

const deviceRoles = { Main: 1, Remote: 2, Unknown: 0 } as const
export const DeviceRole = twoWay(deviceRoles)
export type DeviceRole = CodeOf<typeof deviceRoles>

const connectionTypes = {
  NOTHING_UNKNOWN: 0,
  LOCAL_LOOP_CONNECTED: 1,
  DUAL_END_CONNECTED: 2,
} as const
export const ConnectionType = twoWay(connectionTypes)
export type ConnectionType = CodeOf<typeof connectionTypes>

const wiremapStatuses = {
  NOTHING_UNKNOWN: 0,
  MAIN_TO_REMOTE_CONNECTED: 1,
  REMOTE_TO_MAIN_CONNECTED: 2,
  BOTH_CONNECTED: 3,
  /** The tester has not settled on one yet. */
  UNSETTLED: 4,
} as const
export const WiremapStatus = twoWay(wiremapStatuses)
export type WiremapStatus = CodeOf<typeof wiremapStatuses>

const wiremapModes = { NORMAL_WIREMAP: 1, POE_WIREMAP: 2 } as const
export const WiremapMode = twoWay(wiremapModes)
export type WiremapMode = CodeOf<typeof wiremapModes>

/** With which a tester announces what was started on the other end. */
const testTypeSetups = { SETREFERENCE: 1, AUTOTEST: 2, TRCTEST: 3 } as const
export const TestTypeSetup = twoWay(testTypeSetups)
export type TestTypeSetup = CodeOf<typeof testTypeSetups>

/** The scan filters advertising testers by this 16-bit service id. */
export const BLEServiceUUID = { MAIN: '5500' } as const

/** Nothing reads this. */
export const CalibrationRead = {
  ALL: 'All',
  ShortWaveLength_MM: '850',
  LongWaveLength_MM: '1300',
  ShortWaveLength_SM: '1310',
  LongWaveLength_SM: '1550',
} as const
export type CalibrationRead = ValueOf<typeof CalibrationRead>

/** Instrument names on calibration screens, reports and certificates. */
export const NoxelDeviceType = {
  SMF: 'Noxel SingleMode',
  MMF: 'Noxel MultiMode',
  ATF: 'Noxel Automotive',
} as const
export type NoxelDeviceType = ValueOf<typeof NoxelDeviceType>

export const SelectedSetup = { LL: 'Loopback', DE: 'Dual Ended' } as const
export type SelectedSetup = ValueOf<typeof SelectedSetup>

// Settings

export const AutoSaveOptions = { ALL: 'ALL', ONLYPASS: 'ONLYPASS', NONE: 'NONE' } as const
export type AutoSaveOptions = ValueOf<typeof AutoSaveOptions>

export const UnitOptions = { METER: 'METER', FEET: 'FEET' } as const
export type UnitOptions = ValueOf<typeof UnitOptions>

export const LanguageOptions = {
  ENGLISH: 'ENGLISH',
  GERMAN: 'GERMAN',
  JAPANESE: 'JAPANESE',
  SPANISH: 'SPANISH',
  CZECH: 'CZECH',
  CHINESE: 'CHINESE',
  ITALIAN: 'ITALIAN',
  DUTCH: 'DUTCH',
  POLISH: 'POLISH',
  RUSSIAN: 'RUSSIAN',
  FRENCH: 'FRENCH',
} as const
export type LanguageOptions = ValueOf<typeof LanguageOptions>

// Storage, cloud and accounts

export const FileFolderType = { FILE: 'File', FOLDER: 'Folder' } as const
export type FileFolderType = ValueOf<typeof FileFolderType>

export const QueueActionType = {
  CREATED: 'Created',
  MODIFIED: 'Modified',
  DELETED: 'Deleted',
  MOVED: 'Moved',
} as const
export type QueueActionType = ValueOf<typeof QueueActionType>

export const QueueLogFlags = {
  /** The deletion is done even when the user did not create the file. */
  HARD_DELETE: 'HARDDELETE',
  /** The result was copied from another job, of which no change of it waited. */
  COPY: 'COPY',
} as const
export type QueueLogFlags = ValueOf<typeof QueueLogFlags>

export const Role = {
  SUPER_USER: 'SUPER_USER',
  MANAGER: 'MANAGER',
  LEADER: 'LEADER',
  OPERATOR: 'OPERATOR',
  VIEWER: 'VIEWER',
  UNKNOWN: 'NOACCESS',
} as const
export type Role = ValueOf<typeof Role>

export const CloudStorageType = {
  GOOGLE_DRIVE: 'GOOGLE_DRIVE',
  ONE_DRIVE: 'ONE_DRIVE',
  /** Nothing reads this: there is no such drive in the app. */
  DROPBOX: 'DROPBOX',
} as const
export type CloudStorageType = ValueOf<typeof CloudStorageType>

/** Why the user was signed out: no longer in the organisation's list, or the key has expired. */
export const LogoutType = { USERLOGOUT: 'userLogout', TOKENEXPIRE: 'tokenExpire' } as const
export type LogoutType = ValueOf<typeof LogoutType>

/** Marks the organisation key file of an owner. */
export const SECURITY_TYPE = { PASSWORDTYPEONE: 'PASSWORDTYPE1' } as const

export const CLIENT_APP = { MARVEX: 'MARVEX', BROLVIK: 'BROLVIK' } as const
export type CLIENT_APP = ValueOf<typeof CLIENT_APP>

export const CLIENT_PACKAGE = {
  MARVEX: buildSettings.packageIds.main,
  MARVEX_BETA: buildSettings.packageIds.mainBeta,
  BROLVIK_ANDROID: buildSettings.packageIds.partnerAndroid,
  BROLVIK_IOS: buildSettings.packageIds.partnerIos,
} as const

export const UserAction = {
  CREATE_STORAGE_ACCOUNT: 'CREATE_STORAGE_ACCOUNT',
  SHARE_STORAGE_ACCOUNT: 'SHARE_STORAGE_ACCOUNT',
  CREATE_CLOUD_PROJECT: 'CREATE_CLOUD_PROJECT',
  EDIT_CLOUD_PROJECT: 'EDIT_CLOUD_PROJECT',
  DELETE_CLOUD_PROJECT: 'DELETE_CLOUD_PROJECT',
  READ_CLOUD_PROJECT: 'READ_CLOUD_PROJECT',
  DOWNLOAD_PROJECT: 'DOWNLOAD_PROJECT',
  CREATE_CLOUD_JOB: 'CREATE_CLOUD_JOB',
  EDIT_CLOUD_JOB: 'EDIT_CLOUD_JOB',
  DELETE_CLOUD_JOB: 'DELETE_CLOUD_JOB',
  READ_CLOUD_JOB: 'READ_CLOUD_JOB',
  DOWNLOAD_JOB: 'DOWNLOAD_JOB',
  PERFORM_TEST: 'PERFORM_TEST',
  UPLOAD_TEST_RESULT: 'UPLOAD_TEST_RESULT',
  DOWNLOAD_TEST_RESULT: 'DOWNLOAD_TEST_RESULT',
  VIEW_TEST_RESULT: 'VIEW_TEST_RESULT',
  EXPORT_TEST_RESULT: 'EXPORT_TEST_RESULT',
} as const
export type UserAction = ValueOf<typeof UserAction>

/** Target of a storage operation. */
export const ActionFileType = {
  /** A job's settings file, or its folder for folder operations. */
  JOBSETTING: 'jobSetting',
  /** Only the existence of a job's settings file. */
  JOBSETTINGSFILE: 'jobSettingFile',
  /** A project's settings file, its folder, or the list of project folders. */
  PROJECTSETTING: 'projectSetting',
  TESTRESULT: 'testResult',
  TESTRESULTFOLDER: 'testResultFolder',
  SETTINGS: 'settings',
  LABELSCHEME: 'labelScheme',
  INDEX: 'index',
  CABLE: 'Cable',
  COPPERCABLE: 'Copper Cable',
  TRC: 'TRC',
  APPCERTIFICATION: 'App_Certification',
  CONNECTOR: 'Connector',
  COPPERCONNECTOR: 'Copper Connector',
  LIMIT_CERTIFICATION: 'Limit_Certification',
  MAINFOLDER: 'Marvex',
  PROJECTROOT: 'Projects',
  USERS: 'Users',
  LABELS: 'Labels',
  CURRENTLABEL: 'CurrentLabel',
  RECYCLEDPROJECTS: 'RecycleBinProject',
  RECYCLEDJOBS: 'RecycleBinJob',
  RECYCLEDTESTRESULT: 'RecycleBinTestResult',
  RESTOREPROJECTS: 'RestoreProject',
  RESTOREJOBS: 'RestoreJob',
  RESTORETESTRESULT: 'RestoreTestResult',
  /** Only the existence of a recycled result file. */
  RESTORETESTRESULTFILE: 'RestoreTestResultFile',
  RESTOREPROJECTSETTING: 'RestoreProjectSetting',
  RESTOREJOBSETTING: 'RestoreJobSetting',
  RESTORELABELS: 'RestoreLabels',
  RESTORECURRENTLABEL: 'RestoreCurrentLabel',
  SERVICEACCOUNTFILE: 'ServiceAccountFile',
  QUEUELOGMANAGERFILE: 'QueueLogManagerFile',
  CLOUDIDFile: 'CloudIDFile',
} as const
export type ActionFileType = ValueOf<typeof ActionFileType>

// Log

export const LogType = { WARN: 'Warn', INFO: 'Info', ERROR: 'Error', DEBUG: 'Debug' } as const
export type LogType = ValueOf<typeof LogType>

export const LogCategory = {
  BLECOMMUNICATION: 'BleCommunication',
  CALCULATION: 'Calculation',
  PERMISSION: 'Permission',
  DATABASE: 'Database',
  ACTION: 'Action',
  TEST: 'Test',
  CRASH: 'Crash',
  // The steps of one fiber test.
  TEST_STARTED: '1. Test Started',
  TEST_COMMAND_SENT: '2. Command Sent',
  TEST_COMPLETED_NOTIFICATION_RECEIVED: '3. Result Notification',
  CALCULATION_STARTED: '4. Calculation Started',
  TEST_RESULT_GENERATION_STARTED: '5. Result Generation',
  TEST_FINAL_PASS_FAIL: '6. Pass/Fail',
  TEST_RESULT_READY: '7. TestResult Ready',
  TEST_RESTARTED: '8. Test Restarted',
} as const
export type LogCategory = ValueOf<typeof LogCategory>

// Screens

/** The short- and long-wavelength choice of the result summaries. */
export const RadioValue = { VALUEONE: 'valueOne', VALUETWO: 'valueTwo' } as const
export type RadioValue = ValueOf<typeof RadioValue>

/** Access codes of hidden screens. */
export const Password = {
  FactoryMenu: buildSettings.accessCodes.factoryMenu,
  Device_Configure: buildSettings.accessCodes.configureDevice,
  CSV_PreProd: buildSettings.accessCodes.preProductionCsv,
  CalibrationScreen: buildSettings.accessCodes.calibration,
} as const

// Single values

/** As package.json has it. */
export const AppVersion = { VERSION: import.meta.env.APP_VERSION } as const

/** Nothing reads this. A tester name must be shorter. */
export const DeviceName = { MAXLENGTH: 15 } as const

/** Nothing reads this. */
export const Encoding = { ENCODINGTYPE: 'utf8' } as const

/** From a fiber tester's raw delay to nanoseconds. */
export const DELAY_MULTIPLIER = 0.9915

export const isMPOFeatureEnabled: boolean = buildSettings.isMPOFeatureEnabled

/** Nanometres of each variant's short- and long-wavelength slot. */
export const DEVICE_WAVELENGTHS: Readonly<Record<FiberDeviceType, readonly [number, number]>> = {
  [FiberDeviceType.MM]: [850, 1300],
  [FiberDeviceType.SM]: [1310, 1550],
  [FiberDeviceType.AT]: [980, 850],
  [FiberDeviceType.MPO]: [1310, 1550],
}
