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

export function validateRange(start: string, end: string): { isValid: boolean } {
  const first = parseLabel(start)
  const last = parseLabel(end)
  if (!first || !last || first.pattern !== last.pattern) return { isValid: false }
  const steps = last.numericValue - first.numericValue
  return { isValid: steps >= 0 && steps < MOST_LABELS }
}

/** Every label from the start to the end, both included; none when they are no valid range. */
export function getLabelRange(start: string, end: string): string[] {
  const parts = takeApart(start)
  if (!parts || !validateRange(start, end).isValid) return []
  const { before, digits, after } = parts
  const first = Number(digits)
  const last = parseLabel(end)!.numericValue
  return Array.from(
    { length: last - first + 1 },
    (_, i) => before + String(first + i).padStart(digits.length, '0') + after,
  )
}
