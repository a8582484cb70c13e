// The rows of one job, whatever it tests.
import { ProfileType } from '../../core/constants'
import { logInfo } from '../../core/log'
import {
  type AnyTestResult,
  type CopperTestResult,
  isPortResult,
  type MPOTestResult,
  type TestResultModel,
} from '../../core/records'
import { formatTestTime } from '../../core/times'
import { strings } from '../../i18n/strings'
import type { TestResultFileFormat } from '../../repositories/resultNames'
import { hasInspectionRecords } from '../inspections'
import type { JobWatch } from '../jobsReport'
import type { ProjectReportProfile } from '../report'
import { GROUP, isUnreadable, type ReadResult, readResults } from '../results'
import { chunkArray } from '../values'
import { convertToCopperCSV } from './copperCsv'
import { convertToCSV } from './fiberCsv'
import { inspectionCsvHeaders, inspectionCsvValues } from './inspectionColumns'
import { convertToMPOCSV } from './mpoCsv'
import type { Cell, CsvReport } from './table'

/** The type of a job says what its results are. */
interface Kind<Result> {
  convert(results: readonly Result[], report: CsvReport, all: readonly Result[]): Cell[][]
  /** Results of one sort have the same columns. */
  sortOf(result: Result): unknown
  /** Whether the name of a result tells that it is of a sort that was found already. */
  isKnown(entry: TestResultFileFormat, found: ReadonlyMap<unknown, Result>): boolean
}

const fiber: Kind<TestResultModel> = {
  convert: convertToCSV,
  sortOf: () => 'fiber',
  isKnown: (_, found) => found.size > 0,
}
const mpo: Kind<MPOTestResult> = {
  convert: convertToMPOCSV,
  sortOf: ({ fiberResults }) => fiberResults?.length,
  isKnown: () => false,
}
const copper: Kind<CopperTestResult> = {
  convert: convertToCopperCSV,
  sortOf: result => (isPortResult(result) ? 'port' : 'cable'),
  // Ports have no length.
  isKnown: ({ CableLegth }, found) => Number(CableLegth) > 0 && found.has('cable'),
}

const kinds: Partial<Record<ProfileType, Kind<AnyTestResult>>> = {
  [ProfileType.MMF]: fiber,
  [ProfileType.SMF]: fiber,
  [ProfileType.ATF]: fiber,
  [ProfileType.MPOF]: mpo,
}

type Job = CsvReport & Pick<ProjectReportProfile, 'fileList'>

/** A result of each sort: between them they have all columns of the job. */
async function findSamples(
  job: Job,
  { sortOf, isKnown }: Kind<AnyTestResult>,
  signal?: AbortSignal,
): Promise<AnyTestResult[]> {
  const found = new Map<unknown, AnyTestResult>()
  for (const group of chunkArray(job.fileList, GROUP)) {
    const unknown = group.filter(entry => !isKnown(entry, found))
    for await (const read of readResults(unknown, job, { signal })) {
      for (const { result } of read) {
        if (result && !found.has(sortOf(result))) found.set(sortOf(result), result)
      }
    }
  }
  return [...found.values()]
}

/** What the name of a result tells, in place of the result itself. */
function rowFromName(header: readonly Cell[], { entry }: ReadResult, job: Job): Cell[] {
  const { Label, Status, Time, Project, Job } = strings.CSVHeaders
  const told = new Map<Cell, string>([
    [Label, entry.LabelName],
    [Status, entry.TestStatus],
    [Time, formatTestTime(entry.TimeStamp)],
    [Project, job.projectName],
    [Job, job.profileName],
  ])
  // A header may come twice; the first is that of the result itself.
  return header.map((text, index) => (header.indexOf(text) === index ? told.get(text) : ''))
}

/** The rows of a job a piece at a time, its headers first. */
export async function* toTables(
  job: Job,
  { onUnreadable, ...options }: JobWatch,
): AsyncGenerator<Cell[][]> {
  logInfo('Convert Test result to CSV file')
  const kind: Kind<AnyTestResult> = kinds[job.profileContent.ProfileType] ?? copper
  const samples = await findSamples(job, kind, options.signal)
  const { includeInspections } = options
  let isFirst = true
  for await (const group of readResults(job.fileList, job, options)) {
    for (const each of group) if (isUnreadable(each)) onUnreadable(each.entry.LabelName)
    const results = group.flatMap(({ result }) => result ?? [])
    const [header = [], ...rows] = kind.convert(results, job, samples)
    const table = group
      .filter(({ result, inspections }) => result || hasInspectionRecords(inspections))
      .map(each => [
        ...(each.result ? rows.shift()! : rowFromName(header, each, job)),
        ...(includeInspections ? inspectionCsvValues(each.inspections) : []),
      ])
    if (table.length === 0) continue
    if (isFirst) table.unshift([...header, ...(includeInspections ? inspectionCsvHeaders() : [])])
    isFirst = false
    yield table
  }
}
