import { ActionFileType } from '../core/constants'
import type { AnyTestResult } from '../core/records'
import type { InspectionSet } from '../storage/inspectionSets'
import { StorageManager } from '../storage/storageManager'
import { inGroups } from './inGroups'
import { FiberInspectionRecords } from './inspectionRecords'
import {
  countJobResults,
  filterByBaseLabels,
  getCountByFileNameList,
  listResultFiles,
  type StatusCounts,
} from './resultCounts'
import { parseFileName, removeFileExtension, type TestResultFileFormat } from './resultNames'
import { createTestResult } from './storeResult'

/** How many files are read at once. */
const GROUP = 24

/** Older versions called the loopback set-up so. */
function normalizeConfiguration(result: AnyTestResult): AnyTestResult {
  const job = result.ProjectProfileDetail as { Configuration?: string }
  if (job.Configuration === 'Loop Back') job.Configuration = 'Loopback'
  return result
}

export const TestResultRepo = {
  createTestResult,
  parseFileName,
  removeFileExtension,
  filterByBaseLabels,
  getCountByFileNameList,

  getTestResultDataByProjectAndProfile: async (
    projectName: string,
    jobName: string,
  ): Promise<TestResultFileFormat[]> => parseFileName(await listResultFiles(projectName, jobName)),

  getTestResultPassFailCountByProjectAndProfile: async (
    projectName: string,
    jobName: string,
  ): Promise<StatusCounts> =>
    countJobResults(await listResultFiles(projectName, jobName), projectName, jobName),

  /** A file that cannot be read, or was changed outside the app, is left out. */
  async getAllTestResultDataByProjectAndProfile(
    ProjectName: string,
    ProfileName: string,
  ): Promise<AnyTestResult[]> {
    const storage = new StorageManager()
    const names = await listResultFiles(ProjectName, ProfileName)
    const results = await inGroups(names, GROUP, async name => {
      const TestResultName = removeFileExtension(name)
      const context = { ProjectName, ProfileName, TestResultName }
      try {
        const { Data } = await storage.readFileAllContent(ActionFileType.TESTRESULT, context)
        return Data ? [normalizeConfiguration(Data)] : []
      } catch (error) {
        console.error(`Error reading test result: ${name}`, error)
        return []
      }
    })
    return results.flat()
  },

  getTestResultDataByFileName: (
    TestResultName: string,
    ProjectName: string,
    ProfileName: string,
  ): Promise<AnyTestResult> =>
    new StorageManager().readFile(ActionFileType.TESTRESULT, {
      ProjectName,
      ProfileName,
      TestResultName,
    }),

  /** The analysed end faces that belong to a result. */
  async readInspectionRecords(
    TestResultName: string,
    ProjectName: string,
    ProfileName: string,
  ): Promise<InspectionSet | undefined> {
    const summary = await FiberInspectionRecords.readInspectionSummary(
      ProjectName,
      ProfileName,
      TestResultName,
    )
    if (summary) return summary
    const storage = new StorageManager()
    const context = { ProjectName, ProfileName, TestResultName }
    return storage.parseInspectionData(await storage.readInspectionSource(context))
  },
}
