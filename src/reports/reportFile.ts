// What the files of reports are called.
import { checksumOf } from '../storage/envelopes'
import { sanitizeFileName } from '../storage/fileNames'
import type { ProjectReportProfile } from './report'

/** Phones take names of 255 bytes, and add to them when a file is shared twice. */
const MOST_BYTES = 180

const byteCount = (text: string): number => new TextEncoder().encode(text).length

/**
 * What is too long for a phone loses letters before its ending, by which reports are told apart. Letters
 * and digits in their place tell it from all others that begin like it.
 */
function joinNames(names: readonly string[], ending: string): string {
  const text = names.join('_')
  if (byteCount(text + ending) <= MOST_BYTES) return text + ending
  const mark = `_${checksumOf(text).slice(0, 6)}${ending}`
  const room = new Uint8Array(Math.max(0, MOST_BYTES - byteCount(mark)))
  const { read } = new TextEncoder().encodeInto(text, room)
  return text.slice(0, read) + mark
}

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
