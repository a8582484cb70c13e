import { toCsv } from '../../core/csv'
import { type Data, isRecord } from './testerData'

const INDENT = '    '

/** A tester's text may hold what parts cells, or what a spreadsheet would carry out. */
const toCell = (value: unknown): string =>
  typeof value === 'number' ? String(value) : toCsv([[value ?? '']], { isBare: true })

function toLines(data: Data | readonly unknown[], indent: string): string[] {
  // Lists count from 1.
  const entries = isRecord(data)
    ? Object.entries(data)
    : (data as readonly unknown[]).map((value, index) => [`${index + 1}`, value] as const)
  return entries.flatMap(([name, value]) =>
    typeof value === 'object' && value !== null
      ? [`${indent}${name}:`, ...toLines(value as Data, indent + INDENT)]
      : [`${indent}${name},${toCell(value)}`],
  )
}

/** Each field on a line of its own, those of a nested record further in; an empty line parts the items. */
export const toDataCsv = (items: readonly Data[]): string =>
  items.flatMap((item, index) => [...(index > 0 ? [''] : []), ...toLines(item, '')]).join('\n')
