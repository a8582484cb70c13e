// What folders are called. `core/names.ts` has the names of files, `filePlaces.ts` says what lies where.
import { buildSettings } from '../core/buildSettings'
import { isQeb } from '../core/edition'

const brand = isQeb ? 'Tarnello' : 'Marvex'

export const Path = {
  AssetsPath: `${brand}/MASTER/`,
  FirmwareUpdatePath: `${brand}/FirmwareUpdate`,
  /** Stands before the text over which a result file's checksum is taken. */
  EncryptKey: buildSettings.resultChecksumKey,
  /** Protects shared-folder values, share keys and service-account private keys. */
  EncryptKeyForSharedFolderUrl: buildSettings.sharedFolderKey,
  /** The outer layer of access-key files and stored refresh tokens. */
  EncryptKeyForExtraLayerofIV: buildSettings.accessKeyLayerKey,
  ProjectBasePath: 'Projects',
  MasterBasePath: 'MASTER',
  LabelPath: 'Labels',
  Cable: 'Cable',
  Connector: 'Connector',
  Limit: 'Limits',
  TestResultsPath: 'TestResults',
  BrandFolderName: brand,
  AppFolderName: brand,
  RecycleBin: 'RecycleBin',
  ProjectArchive: 'ProjectArchive',
  QueueLogBasePath: 'QueueLogs',
  SyncRecords: 'SyncRecords',
  QuickStartUserGuide: `${brand}/PDF/`,
  DefaultServiceAccounts: buildSettings.defaultServiceAccounts,
  TransferOwnerShipArea: 'temp',
} as const

interface ResultPrefix {
  /** Letters in upper case. */
  deviceType: string
  /** Digits as they stand, leading zeros included. */
  version: string
}

/** Reads the first field of a result name, such as "F1" or "FI1". */
export function parseResultPrefix(text: unknown): ResultPrefix | undefined {
  if (typeof text !== 'string') return undefined
  const [, letters, version] = /^([a-z]+)([0-9]+)$/i.exec(text.trim()) ?? []
  return letters && version ? { deviceType: letters.toUpperCase(), version } : undefined
}

const deviceTypeOf = (resultName: unknown): string | undefined =>
  typeof resultName === 'string'
    ? parseResultPrefix(resultName.split(FileType.FileNameSeparator)[0])?.deviceType
    : undefined

/** A fiber result that carries inspection records. */
export const hasCombinedPrefix = (resultName: unknown): boolean =>
  deviceTypeOf(resultName) === FileType.DeviceTypeFiberWithInspection

/** A result with inspection records, with or without measurements. */
export const hasInspectionPrefix = (resultName: unknown): boolean =>
  hasCombinedPrefix(resultName) || deviceTypeOf(resultName) === FileType.DeviceTypeInspectionOnly

export const FileType = {
  // The `Type` of each file's envelope.
  TestResult: 'Test Result',
  Profile: 'Job',
  Settings: 'Settings',
  Labels: 'Labels',
  Projectsettings: 'Projectsettings',
  Users: 'Users',
  ServiceAccount: 'ServiceAccount',
  QueueLog: 'QueueLog',
  CloudID: 'CloudID',
  /**
   * Between the fields of a result name. JavaScript reads "$&" in a replacement text as "the match",
   * so names are replaced through functions.
   */
  FileNameSeparator: '$&',
  /** Between a label and its type word. */
  LabelNameTypeSeparator: '$^+',
  // Letters of a result name's first field.
  DeviceTypeFiber: 'F',
  DeviceTypeCopper: 'C',
  DeviceTypeFiberWithInspection: 'FI',
  DeviceTypeInspectionOnly: 'I',
  parseResultPrefix,
  hasCombinedPrefix,
  hasInspectionPrefix,
} as const

export const Extension = { JSON: '.json', ZIP: '.zip' } as const

/** Names the target of one storage operation. */
export class ParentModal {
  ProjectName?: string
  ProfileName?: string
  LabelSchemeName?: string
  /** As the user sees it; the storage manager escapes it. */
  TestResultName?: string
  /** The time in ms; with ".json" when read. */
  QueueLog?: string
  CustomPath?: string
  CSVFileName?: string
}
