import { md5 } from '@noble/hashes/legacy.js'
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { ActionFileType, TestOptionType } from '../core/constants'
import { deepCopy } from '../core/json'
import type { AnyTestResult, ProjectProfileModel } from '../core/records'
import { normalizeEpochSeconds } from '../core/times'
import { FileType, Path } from './paths'
import { JSONCompression } from './resultCompression'

type Json = Record<string, unknown>

export interface Envelope<Data = unknown> {
  Version?: number
  Type: string
  Data: Data
  Checksum?: string
  InspectionData?: unknown
  inspectionChecksum?: string | null
}

/** Over the JSON text of a value as it stands in the file. */
export const checksumOf = (value: unknown): string =>
  bytesToHex(md5(utf8ToBytes(Path.EncryptKey + JSON.stringify(value))))

// Files speak of jobs, the app of profiles.

const jobNames = {
  ProfileName: 'JobName',
  ProfileType: 'JobType',
  ProfileId: 'JobId',
  ProfileLimit: 'JobLimit',
} as const
const toFile = Object.entries(jobNames)
const toMemory = toFile.map(([name, stored]): [string, string] => [stored, name])

/** Renamed members go to the end. */
function renameMembers(record: Json, names: readonly (readonly [string, string])[]): Json {
  const renamed = { ...record }
  for (const [from, to] of names) if (record[from] !== undefined) renamed[to] = record[from]
  for (const [from] of names) delete renamed[from]
  return renamed
}

function renameJob(job: Json, names: readonly (readonly [string, string])[]): Json {
  const typeOnly = names.filter(([from]) => from === 'ProfileType' || from === 'JobType')
  const renamed = { ...job }
  for (const part of ['Connector', 'Limit']) {
    const record = job[part]
    if (typeof record !== 'object' || record === null) throw new Error(`The job has no ${part}`)
    renamed[part] = renameMembers(record as Json, typeOnly)
  }
  return renameMembers(renamed, names)
}

/** The value to store as `Data`. The caller's record is not changed, and may lend its parts. */
export function convertProfileToJob(record: unknown, kind: ActionFileType): unknown {
  // A copy of thousands of imported labels would take longer than the file.
  if (kind === ActionFileType.JOBSETTING) return renameJob(record as Json, toFile)
  if (kind !== ActionFileType.TESTRESULT) return record
  const { ProjectProfileDetail, ...result } = deepCopy(record) as Json
  const ProjectJobDetail = renameJob((ProjectProfileDetail ?? {}) as Json, toFile)
  return JSONCompression.compressJSON({ ...result, ProjectJobDetail })
}

/** `asStored`: members of `Data` that are written as they are. */
export const createResultEnvelope = (
  result: unknown,
  inspection?: unknown,
  asStored?: Json,
): Envelope => {
  const Data = { ...(convertProfileToJob(result, ActionFileType.TESTRESULT) as Json), ...asStored }
  const envelope: Envelope = {
    Version: 3,
    Type: FileType.TestResult,
    Data,
    Checksum: checksumOf(Data),
  }
  if (!inspection) return envelope
  return { ...envelope, InspectionData: inspection, inspectionChecksum: checksumOf(inspection) }
}

const holdsData = (detail: unknown): boolean =>
  typeof detail === 'object' &&
  detail !== null &&
  Object.values(detail).some(value => value !== '' && value != null)

/** Files of the first version keep a single fiber's readings under the other direction. */
function repairSingleFiber(result: Json): void {
  const isEmpty =
    !holdsData(result.F1Short_MR_TestDetail) && !holdsData(result.F1Long_MR_TestDetail)
  const isMisplaced =
    holdsData(result.F2Short_RM_TestDetail) || holdsData(result.F2Long_RM_TestDetail)
  if (!isEmpty || !isMisplaced) return
  result.F1Short_MR_TestDetail = result.F2Short_RM_TestDetail
  result.F1Long_MR_TestDetail = result.F2Long_RM_TestDetail
  result.F2Short_RM_TestDetail = {}
  result.F2Long_RM_TestDetail = {}
}

function normalizeDates(result: Json): void {
  result.CalibrationDate = normalizeEpochSeconds(result.CalibrationDate)
  const dated = [
    ['DeviceInfoDetail', 'CalibrationDate'],
    ['MainDeviceData', 'Calibration_Date'],
    ['RemoteDeviceData', 'Calibration_Date'],
  ] as const
  for (const [part, field] of dated) {
    const record = result[part] as Json | null | undefined
    if (record) record[field] = normalizeEpochSeconds(record[field])
  }
}

/** What a result's file says of the job for which it was tested, as far as files and app have one word for it. */
export const readStoredJob = ({ Data }: Envelope): Json =>
  (JSONCompression.decompressJSON((Data ?? {}) as Json).ProjectJobDetail ?? {}) as Json

function readResult(data: Json, version: number): AnyTestResult {
  const { ProjectJobDetail, ...result } = JSONCompression.decompressJSON(data)
  const job = renameJob((ProjectJobDetail ?? {}) as Json, toMemory)
  if (version < 2 && job.TestOption === TestOptionType.SINGLEFIBER) repairSingleFiber(result)
  if (version < 3) normalizeDates(result)
  return { ...result, ProjectProfileDetail: job } as unknown as AnyTestResult
}

interface Converted {
  [ActionFileType.TESTRESULT]: AnyTestResult
  [ActionFileType.JOBSETTING]: ProjectProfileModel
}
export type ConvertedData<K> = K extends keyof Converted ? Converted[K] : unknown

/** The whole envelope in the words of the app. The checksum is the caller's to check. */
export function convertJobToProfile<K extends ActionFileType>(
  text: string,
  kind: K,
): Envelope<ConvertedData<K>> {
  const envelope: Envelope = JSON.parse(text)
  if (kind === ActionFileType.TESTRESULT) {
    envelope.Data = readResult(envelope.Data as Json, Number(envelope.Version ?? 1))
  } else if (kind === ActionFileType.JOBSETTING) {
    envelope.Data = renameJob(envelope.Data as Json, toMemory)
  }
  return envelope as Envelope<ConvertedData<K>>
}
