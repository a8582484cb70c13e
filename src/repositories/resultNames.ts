import { ProfileType, Status, type TestStatus, TestType } from '../core/constants'
import { readNumber } from '../core/numbers'
import { type AnyTestResult, type DecimalValue, isPortResult } from '../core/records'
import {
  Extension,
  FileType,
  hasCombinedPrefix,
  hasInspectionPrefix,
  parseResultPrefix,
} from '../storage/paths'

/** Field of every result file name, after the time stamp. */
export const FixedNumber = 1000

const SEPARATOR = FileType.FileNameSeparator
const NAME_VERSION = 1

/** What a result's name tells without opening its file. */
export interface TestResultFileFormat {
  DeviceType: string
  Version: string
  LabelName: string
  TestStatus: TestStatus
  /** Metres. */
  CableLegth: string | null
  /** Milliseconds since the epoch. */
  TimeStamp: string
  RandomNumber: string | null
  TestType: TestType
  InspectionOnly: boolean
  /** Of inspection-only results, whose names have other fields. */
  FileName?: string
}

interface ResultNaming {
  jobType?: ProfileType
  label?: string
  status?: string
  /** Metres; copper results have one for each pair. */
  length?: DecimalValue | readonly DecimalValue[]
  timeStamp?: number
  /** A test reference cord was tested. */
  isCord?: boolean
  /** A live port was looked at, which neither passes nor fails. */
  isPort?: boolean
}

const deviceTypes: Partial<Record<ProfileType, string>> = {
  [ProfileType.LCU]: FileType.DeviceTypeCopper,
  [ProfileType.LPCU]: FileType.DeviceTypeCopper,
  [ProfileType.CUPOE]: FileType.DeviceTypeCopper,
  [ProfileType.MPOF]: 'M',
}

const namedStatuses: readonly string[] = [Status.PASS, Status.PASS_BORDER, Status.FAIL_BORDER]

/** A pair that could not be measured has no length. */
function shortest(lengths: readonly DecimalValue[]): number {
  const measured = lengths.flatMap(length => readNumber(length) ?? [])
  return measured.length > 0 ? Math.min(...measured) : 0
}

const isList = (length: ResultNaming['length']): length is readonly DecimalValue[] =>
  Array.isArray(length)

/** As a field of a name, in which a separator would shift all that follow. */
function labelField(label: string): string {
  if (label.includes(SEPARATOR)) {
    throw new Error(`A label cannot contain "${SEPARATOR}": ${label}`)
  }
  return label
}

/** The status in a result's name: whatever was judged and is no pass counts as failed. */
function nameStatus({ status = '', isPort }: ResultNaming): string {
  if (isPort) return Status.INFO
  return namedStatuses.includes(status) ? status : Status.FAIL
}

/** The name under which a result is stored. */
export function generateFileName(result: ResultNaming): string {
  const { jobType, label = '', length = 0, timeStamp, isCord } = result
  const deviceType = (jobType && deviceTypes[jobType]) ?? FileType.DeviceTypeFiber
  return [
    `${deviceType}${NAME_VERSION}`,
    labelField(label),
    nameStatus(result),
    isList(length) ? shortest(length) : length,
    timeStamp || Date.now(),
    FixedNumber,
    ...(isCord ? [TestType.TRCTEST] : []),
  ].join(SEPARATOR)
}

/** Names the results of one test. Two of the same name would replace each other on the disk. */
export function assignResultNames<R extends AnyTestResult>(
  results: readonly R[],
  isCord = false,
): void {
  const names = new Set<string>()
  for (const result of results) {
    const nameNow = (): string =>
      generateFileName({
        jobType: result.ProjectProfileDetail.ProfileType,
        label: result.Id ?? '',
        status: result.TestStatus,
        length: result.Length,
        timeStamp: result.TimeStamp,
        isCord,
        isPort: isPortResult(result),
      })
    while (names.has(nameNow())) result.TimeStamp += 1
    result.ID = nameNow()
    names.add(result.ID)
  }
}

/** The name of an inspection whose label has no test yet. */
export const generateInspectionName = (label: string, status: Status, time: number): string =>
  [FileType.DeviceTypeInspectionOnly + NAME_VERSION, labelField(label.trim()), status, time].join(
    SEPARATOR,
  )

/** Marks a fiber result as one that carries inspection records. */
export function withInspectionPrefix(name: string): string {
  const [first, ...fields] = name.split(SEPARATOR)
  const prefix = parseResultPrefix(first)
  if (prefix?.deviceType !== FileType.DeviceTypeFiber) return name
  return [FileType.DeviceTypeFiberWithInspection + prefix.version, ...fields].join(SEPARATOR)
}

/** The name that a fiber result had before it carried any; others keep theirs. */
export const withoutInspectionPrefix = (name: string): string =>
  name.startsWith(FileType.DeviceTypeFiberWithInspection)
    ? FileType.DeviceTypeFiber + name.slice(FileType.DeviceTypeFiberWithInspection.length)
    : name

/** A name without its extension; labels may hold points, and even ".json". */
export const removeFileExtension = (name: string): string =>
  name.endsWith(Extension.JSON) ? name.slice(0, -Extension.JSON.length) : name

/** Null for what is no such result. */
export function parseInspectionOnlyResultFile(fileName: string): TestResultFileFormat | null {
  const name = fileName.replace(/\.json$/i, '')
  const [first, label = '', status, time] = name.split(SEPARATOR)
  const prefix = parseResultPrefix(first)
  if (prefix?.deviceType !== FileType.DeviceTypeInspectionOnly || time === undefined) return null
  return {
    DeviceType: prefix.deviceType,
    Version: prefix.version,
    LabelName: label,
    TestStatus: status as TestStatus,
    CableLegth: null,
    TimeStamp: time,
    RandomNumber: null,
    TestType: TestType.AUTOTEST,
    InspectionOnly: true,
    FileName: name,
  }
}

function parseName(fileName: string): TestResultFileFormat | undefined {
  const name = removeFileExtension(fileName)
  const fields = name.split(SEPARATOR)
  const prefix = parseResultPrefix(fields[0])
  if (!prefix) return undefined
  const { deviceType: DeviceType, version: Version } = prefix
  if (DeviceType === FileType.DeviceTypeInspectionOnly) {
    return parseInspectionOnlyResultFile(fileName) ?? undefined
  }
  const [, LabelName = '', status = ''] = fields
  // Thousands of names are read at a time: a common part that is spread takes ten times as long.
  return {
    DeviceType,
    Version,
    LabelName,
    TestStatus: status as TestStatus,
    CableLegth: fields[3] ?? null,
    TimeStamp: fields[4] ?? '',
    RandomNumber: fields[5] ?? null,
    TestType: (fields[6] as TestType) ?? TestType.AUTOTEST,
    InspectionOnly: false,
  }
}

/** Files that are no results are left out. */
export const parseFileName = (names: readonly string[]): TestResultFileFormat[] =>
  names.flatMap(name => parseName(name) ?? [])

/** Neither the test of a cord nor a mere inspection says that a cable was tested. */
export const isCableTest = ({ TestType: type, InspectionOnly }: TestResultFileFormat): boolean =>
  type !== TestType.TRCTEST && !InspectionOnly

/** The very name that was parsed, unless the label was changed since. */
export function rebuildResultName(result: TestResultFileFormat): string {
  const { DeviceType, Version, LabelName, TestStatus, CableLegth, TimeStamp, RandomNumber } = result
  if (result.FileName?.split(SEPARATOR)[1] === LabelName) return result.FileName
  const first = DeviceType + Version
  const fields = [first, labelField(LabelName), TestStatus, CableLegth, TimeStamp, RandomNumber]
  const isCord = result.TestType === TestType.TRCTEST
  return [...fields, ...(isCord ? [TestType.TRCTEST] : [])]
    .filter(field => field !== null)
    .join(SEPARATOR)
}

export const isInspectionOnly = (resultName: string): boolean =>
  hasInspectionPrefix(resultName) && !hasCombinedPrefix(resultName)
