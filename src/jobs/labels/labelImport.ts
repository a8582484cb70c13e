// Lists of labels from files of the user: plain text, or the first column of a table.
import Papa from 'papaparse'
import { splitTable } from '../../core/csv'
import { decodeText } from '../../i18n/decodeText'
import { strings } from '../../i18n/strings'
import { formatString } from '../../i18n/texts'
import { findLabelFault } from '../../repositories/labelNames'
import { MOST_LABELS } from '../../repositories/labelRanges'

export const labelFileKinds = [
  '.csv',
  '.txt',
  'text/csv',
  'text/comma-separated-values',
  'text/plain',
  // So do phones with a spreadsheet app call such files.
  'application/vnd.ms-excel',
]

export interface ImportedLabels {
  /** That of the file without its extension. */
  name: string
  labels: readonly string[]
  /** The first line, where it names the column. */
  heading?: string
  /** How many labels have come before. */
  repeated: number
}

/** Says to the user why the labels of a file cannot be taken. */
export class RefusedLabels extends Error {}

/** A comma belongs to its label, unless quotes show that it separates. */
function readFirstColumn(text: string): string[] {
  const separator = ['\t', ';'].find(mark => text.includes(mark))
  const delimiter = separator ?? (text.includes('"') ? ',' : Papa.RECORD_SEP)
  return splitTable(text, delimiter)
    .map(([label = '']) => label.trim())
    .filter(Boolean)
}

const hasNumber = (label: string): boolean => /\d/.test(label)

const isHeading = (first: string, others: readonly string[]): boolean =>
  !hasNumber(first) && others.length > 0 && others.every(hasNumber)

function check(labels: readonly string[]): void {
  if (labels.length === 0) throw new RefusedLabels(strings.Toast.NOVALIDLABELSFOUNDINFILE)
  if (labels.length > MOST_LABELS) {
    const [found, most] = [labels.length, MOST_LABELS].map(count => count.toLocaleString())
    throw new RefusedLabels(formatString(strings.LABLESCHEME.TOOMANYLABELS, found, most))
  }
  for (const label of labels) {
    const fault = findLabelFault(label)
    if (fault) throw new RefusedLabels(fault)
  }
}

/** Rejects what no results could be stored under. */
export async function readLabelFile(file: File): Promise<ImportedLabels> {
  const text = decodeText(await file.arrayBuffer())
  if (text.includes('\0')) throw new Error('This is no text file.')
  const lines = readFirstColumn(text)
  const [first = '', ...others] = lines
  const heading = isHeading(first, others) ? first : undefined
  const found = heading === undefined ? lines : others
  const labels = [...new Set(found)]
  check(labels)
  return {
    name: file.name.replace(/(?<=.)\.[^.]*$/, ''),
    labels,
    heading,
    repeated: found.length - labels.length,
  }
}
