import { ActionFileType, LabelSchemeType, Status, TestType } from '../core/constants'
import { CurrentProfile } from '../core/currentProfile'
import { inGroups } from '../core/inGroups'
import type { AnyTestResult } from '../core/records'
import { StorageManager } from '../storage/storageManager'
import { parseFileName, removeFileExtension, type TestResultFileFormat } from './resultNames'
import { splitResult } from './splitResult'
import { createTestResultV3, storeLabelled, takeScannedLabel } from './storeResult'

export interface StatusCounts {
  Pass: number
  Fail: number
  PassBoder: number
  FailBorder: number
}

const countOf: Partial<Record<string, keyof StatusCounts>> = {
  [Status.PASS]: 'Pass',
  [Status.FAIL]: 'Fail',
  [Status.PASS_BORDER]: 'PassBoder',
  [Status.FAIL_BORDER]: 'FailBorder',
}

/** How many files are read at once. */
const GROUP = 24

/** Older versions called the loopback set-up so. */
function normalizeConfiguration(result: AnyTestResult): AnyTestResult {
  const job = result.ProjectProfileDetail as { Configuration?: string }
  if (job.Configuration === 'Loop Back') job.Configuration = 'Loopback'
  return result
}

/** Begins with one of the labels: "A-1" keeps the results "A-1-1" and "A-10". */
function beginsWithLabel(labels: ReadonlySet<string>, name: string): boolean {
  for (let end = 1; end <= name.length; end++) if (labels.has(name.slice(0, end))) return true
  return false
}

async function listNames(ProjectName: string, ProfileName: string): Promise<string[]> {
  const context = { ProjectName, ProfileName }
  const files = await new StorageManager().getFileList(ActionFileType.TESTRESULT, context)
  return files.map(({ name }) => name)
}

function countStatuses(results: readonly TestResultFileFormat[]): StatusCounts {
  const counts: StatusCounts = { Pass: 0, Fail: 0, PassBoder: 0, FailBorder: 0 }
  for (const result of results) {
    if (result.TestType === TestType.TRCTEST || result.InspectionOnly) continue
    const count = countOf[result.TestStatus]
    if (count) counts[count]++
  }
  return counts
}

const addCounts = (all: readonly StatusCounts[]): StatusCounts =>
  all.reduce(
    (sum, counts) => ({
      Pass: sum.Pass + counts.Pass,
      Fail: sum.Fail + counts.Fail,
      PassBoder: sum.PassBoder + counts.PassBoder,
      FailBorder: sum.FailBorder + counts.FailBorder,
    }),
    countStatuses([]),
  )

/** Test results. Lists and counts are made from the names alone; no file is opened for them. */
export const TestResultRepo = {
  createTestResultV3,

  /**
   * Stores a finished test as the job's test option asks, under the label in its `ID` or one that was
   * just read from the cable. Resolves with the job's current label once all is on disk.
   */
  createTestResult: (test: AnyTestResult): Promise<string> =>
    storeLabelled(splitResult(test, takeScannedLabel())),

  parseFileName,
  removeFileExtension,

  getTestResultDataByProjectAndProfile: async (
    projectName: string,
    jobName: string,
  ): Promise<TestResultFileFormat[]> => parseFileName(await listNames(projectName, jobName)),

  /** A file that cannot be read, or was changed outside the app, is left out. */
  async getAllTestResultDataByProjectAndProfile(
    ProjectName: string,
    ProfileName: string,
  ): Promise<AnyTestResult[]> {
    const storage = new StorageManager()
    const names = await listNames(ProjectName, ProfileName)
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

  filterByBaseLabels(
    results: readonly TestResultFileFormat[],
    labels: readonly string[],
  ): TestResultFileFormat[] {
    const known = new Set(labels)
    return results.filter(({ LabelName }) => beginsWithLabel(known, LabelName))
  },

  getCountByFileNameList: (names: readonly string[]): StatusCounts =>
    countStatuses(parseFileName(names)),

  /** Results of labels that the job does not have are not counted. */
  async getTestResultPassFailCountByProjectAndProfile(
    ProjectName: string,
    ProfileName: string,
  ): Promise<StatusCounts> {
    const results = parseFileName(await listNames(ProjectName, ProfileName))
    const isAdHoc = CurrentProfile.LabelScheme?.LabelSchmeType === LabelSchemeType.ADHOCLABEL
    if (isAdHoc || results.length === 0) return countStatuses(results)
    const context = { ProjectName, ProfileName }
    const labels = await new StorageManager().readFile(ActionFileType.LABELS, context)
    return countStatuses(TestResultRepo.filterByBaseLabels(results, labels))
  },

  /** The results of all jobs of a project. */
  async getCountByProject(ProjectName: string): Promise<StatusCounts> {
    const storage = new StorageManager()
    const jobs = await storage.getFolderList(ActionFileType.JOBSETTING, { ProjectName })
    const counts = await inGroups(jobs, GROUP, async ({ name }) =>
      TestResultRepo.getCountByFileNameList(await listNames(ProjectName, name)),
    )
    return addCounts(counts)
  },
}
