// Results as pages for the customer.
import { LogCategory } from '../core/constants'
import { logError, logInfo } from '../core/log'
import { strings } from '../i18n/strings'
import { isCableTest } from '../repositories/resultNames'
import { buildInspectionPdfPages } from './inspection/InspectionPages'
import { type JobWatch, type ReportOptions, type ReportOutcome, reportJobs } from './jobsReport'
import { getMpoCompanyLogoUri } from './logo'
import { toDocument } from './page'
import { pagesOf } from './pages/resultPages'
import { writePdfReport } from './pdf/writePdf'
import type { JobReport, PageSize, ProjectReportProfile } from './report'
import { nameOfJobPdf } from './reportNames'
import { isUnreadable, readResults } from './results'
import { figuresOf, generateStatisticsReport } from './statistics/statisticsPages'
import { reportStyles } from './styles'

interface PageOptions {
  pageSize: PageSize
  /** Each job then begins with how it stands. */
  includeStatistics?: boolean
}

type PdfOptions = ReportOptions & Partial<PageOptions>

/** To read a result takes so much of the time that its page takes. */
const READING = 0.1

/** Reads all results once before they are printed: thousands together would not fit into a phone. */
async function printStatistics(
  { fileList, ...job }: ProjectReportProfile,
  report: JobReport,
  { signal, onDone, onUnreadable }: JobWatch,
): Promise<string[]> {
  const figures: ReturnType<typeof figuresOf>[] = []
  const onRead = (count: number) => onDone(count * READING)
  const tests = fileList.filter(isCableTest)
  for await (const group of readResults(tests, job, { signal, onDone: onRead })) {
    for (const { result } of group) if (result) figures.push(figuresOf(result, job.profileContent))
  }
  if (figures.length === 0) return []
  try {
    const pages = await generateStatisticsReport(figures, report)
    return [toDocument(pages, reportStyles(report.pageSize, job.profileContent.Cable?.CableType))]
  } catch (error) {
    logError('The statistics are not reported', LogCategory.ACTION, error)
    onUnreadable(strings.TestResults.CHART_SUMMARY_TITLE)
    return []
  }
}

/** A record that is damaged in an odd way must not cost the user the whole report. */
async function printed<T>(label: string, print: () => T | Promise<T>): Promise<T | undefined> {
  try {
    return await print()
  } catch (error) {
    logError(`'${label}' cannot be printed`, LogCategory.ACTION, error)
    return undefined
  }
}

async function* printJob(
  job: ProjectReportProfile,
  { pageSize, includeStatistics }: PageOptions,
  watch: JobWatch,
): AsyncGenerator<string> {
  const logo = await getMpoCompanyLogoUri(job)
  const report: JobReport = { ...job, pageSize, logo, printedAt: Date.now() }
  if (includeStatistics) yield* await printStatistics(job, report, watch)
  for await (const group of readResults(job.fileList, job, watch)) {
    let pages = pagesOf(group[0]?.result, job.profileContent)
    const waiting: string[] = []
    const bind = () => pages.bind(waiting.splice(0), report)
    for (const each of group) {
      const { entry, result } = each
      const next = pagesOf(result, job.profileContent)
      if (next !== pages) yield* bind()
      pages = next
      const page = result && (await printed(entry.LabelName, () => pages.print(result, report)))
      const inspections = await printed(entry.LabelName, () =>
        buildInspectionPdfPages(each.inspections, entry.LabelName, report),
      )
      const isWhole = !isUnreadable(each) && inspections && (page || !result)
      if (!isWhole) watch.onUnreadable(entry.LabelName)
      if (page) waiting.push(page)
      if (inspections?.length) yield* [...bind(), ...inspections]
    }
    yield* bind()
  }
}

function writePdf(
  jobs: readonly ProjectReportProfile[],
  name: string,
  { pageSize = 'A4', ...options }: PdfOptions,
): Promise<ReportOutcome> {
  logInfo('Create PDF.')
  return reportJobs(
    jobs,
    options,
    (job, watch) => printJob(job, { ...options, pageSize }, watch),
    // The results that are done tell the progress: how many documents they make is not known.
    documents => writePdfReport(documents, { name, pageSize, signal: options.signal }),
    options.includeStatistics ? 1 + READING : 1,
  )
}

/** The chosen results of a job. */
export const generatePdfReport = (
  job: ProjectReportProfile,
  options: PdfOptions = {},
): Promise<ReportOutcome> => writePdf([job], nameOfJobPdf(job), options)

/** All jobs of some projects. */
export const generateProjectPdfReport = (
  jobs: readonly ProjectReportProfile[],
  { sharedFileName, ...options }: PdfOptions & { sharedFileName: string },
): Promise<ReportOutcome> => writePdf(jobs, sharedFileName, options)
