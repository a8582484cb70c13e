// What a report can be about: chosen results of a job, or all that was tested in some projects.
import { LogCategory } from '../../core/constants'
import { logError, logInfo } from '../../core/log'
import { compareNames } from '../../i18n/nameOrder'
import { readJob, readListedJobs } from '../../repositories/jobFiles'
import { rebuildResultName, type TestResultFileFormat } from '../../repositories/resultNames'
import { TestResultRepo } from '../../repositories/testResultRepo'
import { generateCsvReport, generateProjectCsvReport } from '../csvReport'
import type { ReportOptions, ReportOutcome } from '../jobsReport'
import { generatePdfReport, generateProjectPdfReport } from '../pdfReport'
import type { PageSize, ProjectReportProfile, ReportCsvFlags } from '../report'
import { nameOfProjectReport } from '../reportNames'
import {
  columnsForProjects,
  columnsForResults,
  type FirstColumns,
  type ReportFormat,
} from './reportChoices'

/** What the screen with the options is told. */
export type ReportSubject =
  | { results: readonly TestResultFileFormat[]; projectName: string; profileName: string }
  | { projectNames: readonly string[] }

/**
 * What `readJobs` finds. The labels in `lost` go into the warning of the report as they are,
 * before those of unreadable results.
 */
export interface SubjectJobs {
  /** Those that have results. */
  jobs: readonly ProjectReportProfile[]
  /** Their results are there, but nobody knows any more of what kind they are. */
  lost: readonly string[]
}

/** What the user has chosen for either format. */
interface ChosenOptions extends ReportOptions {
  pageSize: PageSize
  includeStatistics: boolean
  flags: ReportCsvFlags
}

/** How the reports of one subject differ from those of another. */
export interface ReportSource {
  /** Inspected end faces can be left out. */
  hasInspectionChoice: boolean
  /**
   * Is given the columns on offer and those ticked for the CSV report before; the version for
   * results ignores the latter.
   */
  startColumns: FirstColumns
  log: { column: string; allColumns: string }
  readJobs: () => Promise<SubjectJobs>
  /**
   * An outcome without a `path` means that there is no file, and the dialog then shows a problem
   * that ends it.
   */
  write: (
    format: ReportFormat,
    jobs: readonly ProjectReportProfile[],
    options: ChosenOptions,
  ) => Promise<ReportOutcome>
}

/**
 * Sorts the jobs of one project into those that can be reported and those that are lost, in the
 * order in which they are listed.
 */
async function readJobsOf(projectName: string): Promise<SubjectJobs> {
  const jobs: ProjectReportProfile[] = []
  const lost: string[] = []
  for (const { ProfileName: profileName, record } of await readListedJobs(projectName)) {
    const found = await TestResultRepo.getTestResultDataByProjectAndProfile(
      projectName,
      profileName,
    )
    // Stands before the look at the record, so a job without results is left out quietly even if
    // its record is gone.
    if (found.length === 0) continue
    // Makes a sorted copy, by label, and leaves the list from the repository in its own order.
    const fileList = found.toSorted((one, other) => compareNames(one.LabelName, other.LabelName))
    // Without the record there is no `profileContent`, which the choice of columns needs. The job
    // is then only named, as in `Tower / Lost`.
    if (record) jobs.push({ projectName, profileName, fileList, profileContent: record })
    else lost.push(`${projectName} / ${profileName}`)
  }
  return { jobs, lost }
}

async function buildProjectReportProfiles(projectNames: readonly string[]): Promise<SubjectJobs> {
  const found: SubjectJobs[] = []
  // One project after the other, so the jobs come in the order of `projectNames`.
  for (const name of projectNames) found.push(await readJobsOf(name))
  const jobs = found.flatMap(each => each.jobs)
  // This is only logged. The empty list goes on to the dialog, which tells the user.
  if (jobs.length === 0) {
    logError('No test results found to generate the project report.', LogCategory.DATABASE)
  }
  return { jobs, lost: found.flatMap(({ lost }) => lost) }
}

/**
 * Both tables are keyed by the format. These writers take a single job, those below a list of
 * jobs.
 */
const writers = { csv: generateCsvReport, pdf: generatePdfReport }
const projectWriters = { csv: generateProjectCsvReport, pdf: generateProjectPdfReport }

/**
 * Tells the two kinds of subject apart by whether `results` is there. From then on the dialog
 * works with the source alone and need not know which kind it has.
 */
export function toReportSource(subject: ReportSubject): ReportSource {
  if ('results' in subject) {
    const { results: fileList, projectName, profileName } = subject
    return {
      hasInspectionChoice: true,
      startColumns: columnsForResults,
      log: {
        column: 'Selected column with generat csv file',
        allColumns: 'Selected all column with generat csv file',
      },
      async readJobs() {
        // With nothing chosen the record is not read at all, and the empty list makes the dialog
        // say that no results were found.
        if (fileList.length === 0) return { jobs: [], lost: [] }
        const path = { ProjectName: projectName, ProfileName: profileName }
        // If this rejects, the dialog shows its general export problem; a report of chosen results
        // has no lost jobs to name.
        const profileContent = await readJob(path)
        return { jobs: [{ projectName, profileName, fileList, profileContent }], lost: [] }
      },
      // `readJobs` gives one job at most, and the dialog does not call `write` for an empty list.
      // The `job!` below rests on both.
      write(format, [job], options) {
        if (format === 'csv') {
          const text = 'Select only a few fields to generate the form csv.'
          logInfo(text, LogCategory.ACTION, fileList.map(rebuildResultName))
        }
        return writers[format](job!, options)
      },
    }
  }
  const { projectNames } = subject
  // Worked out once for the source, so a second try to write uses the same name.
  const sharedFileName = nameOfProjectReport(projectNames)
  return {
    hasInspectionChoice: false,
    startColumns: columnsForProjects,
    log: {
      column: 'Selected column to generate csv file in project report',
      allColumns: 'Selected all columns to generate csv file in project report',
    },
    readJobs: () => buildProjectReportProfiles(projectNames),
    // The last two stand after the spread so that they win. Projects offer no checkbox for
    // inspections, and without this a value left in `choices` by a report of results would decide.
    write: (format, jobs, options) =>
      projectWriters[format](jobs, { ...options, includeInspections: true, sharedFileName }),
  }
}
