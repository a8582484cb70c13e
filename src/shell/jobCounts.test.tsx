// @vitest-environment happy-dom
// Home, the statistics, a report and the cloud tell how far a job is, and must say the same.
import { act, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { ActionFileType, LabelSchemeType, ProfileType, Status } from '../core/constants'
import { setCurrentUser } from '../core/current'
import { setCurrentProfile } from '../core/currentProfile'
import type { AnyTestResult, ProjectProfileModel } from '../core/records'
import { ProjectComponent } from '../projects/ProjectComponent'
import { copyTemplateJob } from '../projects/templateJobs'
import { writePdfReport } from '../reports/pdf/writePdf'
import { generatePdfReport } from '../reports/pdfReport'
import { fiberResult, mpoFiber, mpoResult, port } from '../reports/resultFixtures'
import {
  getLocalCloudCombinedTestresultsByProjectProfile as listEverywhere,
  setCloudResults,
} from '../repositories/combinedCounts'
import { writeLabels } from '../repositories/labelFiles'
import { ProfileRepo } from '../repositories/profileRepo'
import { countOpenLabels, listResultFiles } from '../repositories/resultCounts'
import {
  assignResultNames,
  generateInspectionName,
  parseFileName,
} from '../repositories/resultNames'
import { StorageManager } from '../storage/storageManager'
import { phone, press, setUpPhone, showScreen, textOf, wait } from '../ui/testFrame'
// Loading it late would take longer than the clock of the tests.
import '../results/statistics/CurrentJobStatistics'

// A browser has to lay the pages out.
vi.mock('../reports/pdf/writePdf', () => ({ writePdfReport: vi.fn() }))

setUpPhone()

const path = { ProjectName: 'Tower', ProfileName: 'Riser' }
const { PASS, PASS_BORDER, FAIL, FAIL_BORDER } = Status
const { MMF, LCU, MPOF } = ProfileType

type Test = readonly [label: string, found: Status | 'cord' | 'inspection' | 'port']
let time: number

async function store(job: ProjectProfileModel, [Id, found]: Test): Promise<void> {
  time += 1
  const storage = new StorageManager()
  if (found === 'inspection') {
    const name = generateInspectionName(Id, PASS, time)
    return phone.files.write(`Marvex/Projects/Tower/Riser/TestResults/${name}.json`, '')
  }
  const kinds: Partial<Record<ProfileType, AnyTestResult>> = { [MPOF]: mpoResult([mpoFiber(1)]) }
  const result: AnyTestResult = {
    ...(found === 'port' ? port : (kinds[job.ProfileType] ?? fiberResult())),
    Id,
    TimeStamp: time,
    ProjectProfileDetail: job,
    TestStatus: found === 'port' ? Status.INFO : found === 'cord' ? PASS : found,
  }
  assignResultNames([result], found === 'cord')
  await storage.writeFile(result, ActionFileType.TESTRESULT, path)
}

async function makeJob(
  type: ProfileType,
  labels: readonly string[] | undefined,
  tests: readonly Test[],
): Promise<ProjectProfileModel> {
  const job = copyTemplateJob(type)!
  job.ProfileName = path.ProfileName
  job.Project.Name = path.ProjectName
  if (!labels) job.LabelScheme.LabelSchmeType = LabelSchemeType.ADHOCLABEL
  await ProfileRepo.createProfile(job)
  if (labels) await writeLabels(path, labels)
  setCurrentProfile(job)
  for (const each of tests) await store(job, each)
  return job
}

/** The counts of a table of verdicts: passed, failed and untested. */
const readTable = (html: ParentNode): (string | undefined)[] =>
  [...html.querySelectorAll('table')[0]!.querySelectorAll('tbody tr')].map(
    row => row.querySelector('td')?.textContent ?? undefined,
  )

/** The untested labels by a report about one result alone. */
async function readReport(job: ProjectProfileModel): Promise<string | undefined> {
  const names = await listResultFiles(path.ProjectName, path.ProfileName)
  const tests = parseFileName(names).filter(({ InspectionOnly }) => !InspectionOnly)
  const page = document.createElement('div')
  vi.mocked(writePdfReport).mockImplementation(async documents => {
    for await (const html of documents) page.innerHTML ||= html
    return 'Riser.pdf'
  })
  const subject = { projectName: 'Tower', profileName: 'Riser', profileContent: job }
  const fileList = tests.filter(({ TestType }) => TestType === 'Auto Test').slice(-1)
  await generatePdfReport({ ...subject, fileList }, { includeStatistics: true })
  return readTable(page)[2]
}

const read = (...ids: string[]) => ids.map(textOf)

beforeEach(() => {
  time = 1_700_000_000_000
  setCurrentUser({ isLocal: true })
})

interface Case {
  type?: ProfileType
  /** None for a job that makes them up on the way. */
  labels?: readonly string[]
  tests: readonly Test[]
  /** Results that passed and failed, labels without a test, and all labels. */
  job: readonly [string, string, string, string]
  /** Labels with and without a test, and how much is done. */
  project: readonly [string, string, string]
}

const cases: Record<string, Case> = {
  'a label that is tested again': {
    labels: ['A-1', 'A-2', 'A-3'],
    tests: [
      ['A-1', FAIL],
      ['A-1', PASS],
      ['A-2', PASS_BORDER],
    ],
    job: ['2', '1', '1', '3'],
    project: ['2', '1', '66%'],
  },
  'more tests than labels': {
    labels: ['A-1', 'A-2'],
    tests: [
      ['A-1', FAIL_BORDER],
      ['A-1', PASS],
      ['A-2', PASS],
    ],
    job: ['2', '1', '0', '2'],
    project: ['2', '0', '100%'],
  },
  'labels that begin alike': {
    labels: ['A-1', 'A-2', 'A-10', 'A-1-1'],
    tests: [
      ['A-10', PASS],
      ['A-1-1', PASS],
    ],
    job: ['2', '0', '2', '4'],
    project: ['2', '2', '50%'],
  },
  'fibers that are stored in pairs': {
    labels: ['03', '04', 'A-1', 'A-2'],
    tests: [
      ['03-A', PASS],
      ['03-B', FAIL],
      ['A-1-1', PASS],
      ['A-1-2', PASS],
    ],
    job: ['3', '1', '2', '4'],
    project: ['2', '2', '50%'],
  },
  'labels that are made up on the way': {
    tests: [
      ['Door', PASS],
      ['Door', FAIL],
      ['Roof', PASS],
    ],
    job: ['2', '1', '-', '-'],
    project: ['3', '-', '-'],
  },
  'a label that the list repeats': {
    labels: ['A', 'A', 'B'],
    tests: [['A', PASS]],
    job: ['1', '0', '1', '2'],
    project: ['1', '1', '50%'],
  },
  'results of labels that are gone': {
    labels: ['A-1', 'A-2'],
    tests: [
      ['A-1', FAIL],
      ['A-12', PASS],
      ['Z', PASS],
    ],
    job: ['2', '1', '1', '2'],
    project: ['1', '1', '50%'],
  },
  'cords, and end faces that were only looked at': {
    labels: ['A-1', 'A-2', 'A-3'],
    tests: [
      ['A-1', 'cord'],
      ['A-2', 'inspection'],
      ['A-3', PASS],
    ],
    job: ['1', '0', '2', '3'],
    project: ['1', '2', '33%'],
  },
  'live ports, which are tested but not judged': {
    type: LCU,
    labels: ['A-1', 'A-2', 'A-3', 'A-4'],
    tests: [
      ['A-1', 'port'],
      ['A-2', 'port'],
      ['A-3', PASS],
    ],
    job: ['1', '0', '1', '4'],
    project: ['3', '1', '75%'],
  },
  'MPO cables': {
    type: MPOF,
    labels: ['A-1', 'A-2'],
    tests: [['A-2', FAIL]],
    job: ['0', '1', '1', '2'],
    project: ['1', '1', '50%'],
  },
}

test.each(Object.entries(cases))('%s count alike everywhere', async (_, example) => {
  const { type = MMF, labels, tests, job, project } = example
  const record = await makeJob(type, labels, tests)
  await showScreen(ProjectComponent)
  await wait(100)
  expect(read('JobPassCount', 'JobFailCount', 'JobUntestedCount', 'JobTotalCount')).toEqual(job)
  expect(read('ProjectTested', 'ProjectUntested', 'ProjectCompleted')).toEqual(project)
  expect(textOf('ProjectTotal')).toBe(job[3])

  press('StatisticsBtn')
  await wait(100)
  // Without labels there is no count of those that are left.
  const [pass, fail, untested] = job
  expect(readTable(screen.getByTestId('StatisticsView'))).toEqual(
    labels ? [pass, fail, untested] : [pass, fail],
  )
  expect(await readReport(record)).toBe(untested)

  // Another phone has made the tests.
  const names = await listResultFiles(path.ProjectName, path.ProfileName)
  await phone.files.remove('Marvex/Projects/Tower/Riser/TestResults')
  const nothing = async () => ({ files: [] })
  setCloudResults(async () => ({
    validateUserLogin: async () => true,
    getFolderList: nothing,
    getFileList: async () => [],
    getTestResultsByProjectAndProfile: async () => names,
  }))
  await act(async () => setCurrentUser({ isLocal: false, sharedfodlerurl: 'folder' }))
  await wait(100)
  expect(read('JobPassCount', 'JobFailCount', 'JobUntestedCount', 'JobTotalCount')).toEqual(job)
  expect(read('ProjectTested', 'ProjectUntested', 'ProjectCompleted')).toEqual(project)
  if (labels) expect(String(await countOpenLabels(path, labels, listEverywhere))).toBe(untested)
})
