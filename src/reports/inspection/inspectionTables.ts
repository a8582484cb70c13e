// What the inspection pages say of the end faces of a result, beside each other.
import { strings } from '../../i18n/strings'
import type { InspectionRecord } from '../../storage/inspectionSets'
import type { InspectionSlot } from '../inspections'

/** The analysis has given no verdict, only a picture. */
export const isInformation = ({ verdict }: InspectionRecord): boolean =>
  (verdict?.overall ?? 'INFO') === 'INFO'

export function nameOfSlot({ fiber, end }: InspectionSlot): string {
  const { INSPECTION_SAVE_FIBER, INSPECTION_SAVE_END } = strings.SummaryAutoTestScreen
  return `${INSPECTION_SAVE_FIBER}: ${fiber} / ${INSPECTION_SAVE_END}: ${end}`
}

/** One line for all end faces where they agree, else one for each. */
export function sharedRow(
  slots: readonly InspectionSlot[],
  read: (record: InspectionRecord) => string | undefined,
): string[] {
  const values = slots.map(({ record }) => read(record) || '-')
  if (new Set(values).size === 1) return values.slice(0, 1)
  return slots.map((slot, index) => `${nameOfSlot(slot)}: ${values[index]}`)
}

export function limitOf(record: InspectionRecord): string {
  const { standard, details } = record
  const judgedBy = isInformation(record)
    ? []
    : [details?.standardLine || standard?.name, details?.limitLine]
  return [standard?.limitProfile, ...judgedBy].filter(Boolean).join(' / ')
}

interface Finding {
  count?: number
  result?: string
}

interface ZoneRow {
  criteria: string
  /** Of each end face; nothing where this was not looked for. */
  findings: (Finding | undefined)[]
}

/** Rows of a zone that follow each other. */
interface ZoneRun {
  zone: string
  rows: ZoneRow[]
}

/** The analysis may leave out any part of its record. */
const zonesOf = (record: InspectionRecord) => {
  const rows = isInformation(record) ? undefined : record.details?.zoneTable
  return Array.isArray(rows) ? rows : []
}

/** Every criterion of every end face once, in the order in which they come. */
export function toZoneRuns(slots: readonly InspectionSlot[]): ZoneRun[] {
  const runs: ZoneRun[] = []
  const known = new Map<string, ZoneRow>()
  for (const [index, { record }] of slots.entries()) {
    for (const { zone = '', criteria = '', count, result } of zonesOf(record)) {
      const key = JSON.stringify([zone, criteria])
      let row = known.get(key)
      if (!row) {
        row = { criteria, findings: slots.map(() => undefined) }
        known.set(key, row)
        if (runs.at(-1)?.zone !== zone) runs.push({ zone, rows: [] })
        runs.at(-1)!.rows.push(row)
      }
      row.findings[index] = { count, result }
    }
  }
  return runs
}
