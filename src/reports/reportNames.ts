// What the files of reports are called, without their extension.
import { getFormattedDate } from '../core/times'
import { sanitizeFileName, shortenName } from '../storage/fileNames'
import type { ProjectReportProfile } from './report'

/** Phones take names of 255 bytes, and add to them when a file is shared twice. */
const MOST_BYTES = 180

const joinNames = (names: readonly string[], ending: string): string =>
  shortenName(names.join('_'), ending, MOST_BYTES)

/** The PDF or CSV of several projects. */
export const nameOfProjectReport = (projectNames: readonly string[]): string =>
  joinNames(projectNames, '_Report')

/** The CSV of results of one job. */
export const nameOfJobCsv = (): string => `MultipleTestdata_${getFormattedDate()}`

/** The PDF of results of one job; a single result gives it its label. */
export function nameOfJobPdf({ projectName, profileName, fileList }: ProjectReportProfile): string {
  const [only, other] = fileList
  const label = only && !other ? `_${sanitizeFileName(only.LabelName)}` : ''
  return joinNames([projectName, profileName], label)
}
