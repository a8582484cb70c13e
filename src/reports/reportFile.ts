// What the files of reports are called.
import { sanitizeFileName, shortenName } from '../storage/fileNames'
import type { ProjectReportProfile } from './report'

/** Phones take names of 255 bytes, and add to them when a file is shared twice. */
const MOST_BYTES = 180

const joinNames = (names: readonly string[], ending: string): string =>
  shortenName(names.join('_'), ending, MOST_BYTES)

/** What the report of several projects is called, without its extension. */
export const nameOfProjectReport = (projectNames: readonly string[]): string =>
  joinNames(projectNames, '_Report')

/** What the report of results of one job is called; a single result gives it its label. */
export function nameOfJobReport({
  projectName,
  profileName,
  fileList,
}: ProjectReportProfile): string {
  const [only, other] = fileList
  const label = only && !other ? `_${sanitizeFileName(only.LabelName)}` : ''
  return joinNames([projectName, profileName], label)
}
