import type { LabelModel } from '../core/records'

/** Keeps a slip of the finger, such as "A-0000001" to "A-9000000", from filling the phone. */
export const MOST_LABELS = 100_000

// The last number counts. Fifteen digits are counted exactly; more of them belong to the text before.
const validLabel = /^([\p{L}\d -]*?)(\d{1,15})([\p{L} -]*)$/u

interface ParsedLabel {
  /** The label with its number blanked out. The labels of one range agree in it. */
  pattern: string
  numericValue: number
}

interface LabelParts {
  before: string
  digits: string
  after: string
}

function takeApart(label: string): LabelParts | undefined {
  const [, before, digits, after] = validLabel.exec(label) ?? []
  return digits ? { before: before!, digits, after: after! } : undefined
}

/** Letters, digits, blanks and hyphens, with at least one digit; nothing for any other text. */
export function parseLabel(label: string): ParsedLabel | undefined {
  const parts = takeApart(label)
  if (!parts) return undefined
  const { before, digits, after } = parts
  return {
    pattern: before + '0'.repeat(digits.length) + after,
    numericValue: Number(digits),
  }
}

/** How many labels there are from the start to the end, both included; 0 when they are no valid range. */
export function countLabels(start: string, end: string): number {
  const first = parseLabel(start)
  const last = parseLabel(end)
  if (!first || !last || first.pattern !== last.pattern) return 0
  const count = last.numericValue - first.numericValue + 1
  return count > 0 && count <= MOST_LABELS ? count : 0
}

export const validateRange = (start: string, end: string): { isValid: boolean } => ({
  isValid: countLabels(start, end) > 0,
})

/** Every label from the start to the end, both included; none when they are no valid range. */
export function getLabelRange(start: string, end: string): string[] {
  const parts = takeApart(start)
  if (!parts) return []
  const { before, digits, after } = parts
  return Array.from(
    { length: countLabels(start, end) },
    (_, i) => before + String(Number(digits) + i).padStart(digits.length, '0') + after,
  )
}

/** The labels of a job as its record tells them; none when they are typed. */
export const labelsOfScheme = ({
  Start = '',
  End = '',
  DataArray,
}: Partial<LabelModel> = {}): string[] =>
  DataArray?.length ? DataArray : getLabelRange(Start, End)

/** Counts up the number at the end of a label, or begins to count. */
export function getNextAdHocLabel(label: string): string {
  const [, text, digits] = /^(.*?-?)(\d+)$/s.exec(label) ?? []
  return digits ? `${text}${BigInt(digits) + 1n}` : `${label}-1`
}

/** Counts up the one number in a label, at its width; a label with none or several stays. */
export function getNextNumberedLabel(label: string): string {
  const [, before, digits, after] = /^(\D*)(\d+)(\D*)$/.exec(label) ?? []
  if (!digits) return label
  return `${before}${String(BigInt(digits) + 1n).padStart(digits.length, '0')}${after}`
}
