// How results are printed, by the type of their job.
import type { ComponentType } from 'react'
import { ProfileType } from '../../core/constants'
import type { AnyTestResult, MPOTestResult, ProjectProfileModel } from '../../core/records'
import { generateMPOSummaryPDF } from '../mpo/MpoPages'
import { bindPages, toMarkup } from '../page'
import type { JobReport } from '../report'
import { reportStyles } from '../styles'
import { CopperPage } from './CopperPage'
import { FiberPage } from './FiberPage'

interface ResultPages {
  /** Throws for a result that holds what no result can. */
  print(result: AnyTestResult, report: JobReport): string
  /** Complete documents with what was printed. */
  bind(printed: readonly string[], report: JobReport): readonly string[]
}

/** One sheet each, many in a document. */
function onSheets<Result extends AnyTestResult>(
  Sheet: ComponentType<{ result: Result; report: JobReport }>,
): ResultPages {
  return {
    print: (result, report) => toMarkup(<Sheet result={result as Result} report={report} />),
    bind: (printed, { pageSize, profileContent: job }) =>
      printed.length > 0 ? [bindPages(printed, reportStyles(pageSize, job.Cable?.CableType))] : [],
  }
}

const fiber = onSheets(FiberPage)
const copper = onSheets(CopperPage)

/** A document each, as one may take several sheets. */
const mpo: ResultPages = {
  print: (result, report) => generateMPOSummaryPDF(result as MPOTestResult, report),
  bind: printed => printed,
}

const pages: Readonly<Partial<Record<ProfileType, ResultPages>>> = {
  [ProfileType.MMF]: fiber,
  [ProfileType.SMF]: fiber,
  [ProfileType.ATF]: fiber,
  [ProfileType.MPOF]: mpo,
}

/** A job that was given another type keeps the results that it had. */
export const pagesOf = (
  result: AnyTestResult | undefined,
  { ProfileType: type }: ProjectProfileModel,
): ResultPages => pages[result?.ProjectProfileDetail?.ProfileType ?? type] ?? copper
