// The stored results that a report is made from.
import { LogCategory } from '../core/constants'
import { logError, logInfo } from '../core/log'
import type { AnyTestResult } from '../core/records'
import { inGroups } from '../repositories/inGroups'
import { rebuildResultName, type TestResultFileFormat } from '../repositories/resultNames'
import { TestResultRepo } from '../repositories/testResultRepo'
import type { InspectionSet } from '../storage/inspectionSets'
import { hasInspectionPrefix } from '../storage/paths'
import { hasInspectionRecords } from './inspections'
import type { ProjectReportProfile } from './report'
import { chunkArray } from './values'

/** How many files are read at once. */
export const GROUP = 16

/** The result of each name, in their order; nothing in the place of one that cannot be read. */
export async function fetchTestResults(
  names: readonly string[],
  ProjectName: string,
  ProfileName: string,
): Promise<(AnyTestResult | undefined)[]> {
  return inGroups(names, GROUP, name =>
    TestResultRepo.getTestResultDataByFileName(name, ProjectName, ProfileName).catch(error => {
      logError(`'${name}' is not reported`, LogCategory.DATABASE, error)
      return undefined
    }),
  )
}

export interface ReadResult {
  entry: TestResultFileFormat
  /** Missing where only end faces were inspected, and where it cannot be read. */
  result: AnyTestResult | undefined
  inspections: InspectionSet | undefined
}

/** Whether a file has not given what its name promises. */
export const isUnreadable = ({ entry, result, inspections }: ReadResult): boolean =>
  entry.InspectionOnly ? !hasInspectionRecords(inspections) : !result

type Job = Pick<ProjectReportProfile, 'projectName' | 'profileName'>

async function readGroup(
  entries: readonly TestResultFileFormat[],
  { projectName, profileName }: Job,
  hasInspections: boolean,
): Promise<ReadResult[]> {
  const measured = entries.filter(({ InspectionOnly }) => !InspectionOnly)
  const results = await fetchTestResults(measured.map(rebuildResultName), projectName, profileName)
  return Promise.all(
    entries.map(async entry => {
      const name = rebuildResultName(entry)
      return {
        entry,
        result: results[measured.indexOf(entry)],
        inspections:
          hasInspections && hasInspectionPrefix(name)
            ? await TestResultRepo.readInspectionRecords(name, projectName, profileName)
            : undefined,
      }
    }),
  )
}

interface ReadOptions {
  /** Without them a label that was only inspected is left out. */
  includeInspections?: boolean
  signal?: AbortSignal
  /** Called when the caller is through with some more of them. */
  onDone?: (count: number) => void
}

/** Hands a job's results over some at a time: a report may be about thousands. */
export async function* readResults(
  entries: readonly TestResultFileFormat[],
  job: Job,
  { includeInspections = false, signal, onDone }: ReadOptions = {},
): AsyncGenerator<ReadResult[]> {
  const wanted = entries.filter(({ InspectionOnly }) => includeInspections || !InspectionOnly)
  for (const group of chunkArray(wanted, GROUP)) {
    signal?.throwIfAborted()
    yield await readGroup(group, job, includeInspections)
    onDone?.(group.length)
  }
  signal?.throwIfAborted()
  const text = 'Data from the test result of creating a dynamic table has been fetched.'
  logInfo(text, LogCategory.DATABASE, wanted.length)
}
