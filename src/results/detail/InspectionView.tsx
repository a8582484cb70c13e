/*
 * Turns the inspection record of each end face into a table with an overall row and one row for
 * each zone. An undefined inspection is still loading and null could not be read; otherwise its
 * slots are looked up in the order of inspectedEnds. The members of a record are of unknown type,
 * so rowsOf and toCell put "-" in place of what is absent.
 */
import { Status } from '../../core/constants'
import { strings } from '../../i18n/strings'
import { type InspectionRecord, inspectedEnds, slotOf } from '../../storage/inspectionSets'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Notice } from '../../ui/Notice'
import { type Cell, ValueTable, verdictOf } from '../../ui/ValueTable'
import styles from './InspectionView.module.css'
import type { Inspection } from './useInspection'

/**
 * Matched exactly and in capitals; another spelling finds nothing and ends as "-".
 */
const verdicts: Partial<Record<string, Status>> = {
  PASS: Status.PASS,
  FAIL: Status.FAIL,
  INFO: Status.INFO,
}

/**
 * String() lets a missing verdict be looked up too: it becomes the word "undefined", which has no
 * entry.
 */
const toCell = (verdict: unknown): Cell => {
  const status = verdicts[String(verdict)]
  return status ? verdictOf(status) : { text: '-' }
}

interface ZoneRow {
  zone?: unknown
  criteria?: unknown
  count?: unknown
  result?: unknown
}

/** The analysis may leave out any part of its record. */
function rowsOf({ verdict, details }: InspectionRecord) {
  const { INSPECTION_ZONE: zone, RESULT } = strings.SummaryAutoTestScreen
  const { zoneTable } = (details ?? {}) as { zoneTable?: ZoneRow[] | null }
  const { zoneA, zoneB } = (verdict ?? {}) as Record<string, unknown>
  // An empty zoneTable still counts as a table and leaves only the overall row. Without one, zones
  // A and B are taken from the verdict and have no counts.
  const zones: ZoneRow[] = Array.isArray(zoneTable)
    ? zoneTable
    : [
        { zone: 'A', result: zoneA },
        { zone: 'B', result: zoneB },
      ]
  // A row of zone A with count 0 and no criteria becomes "Zone A", "0" and its verdict: ?? keeps
  // the zero, and the filter avoids a trailing comma.
  return [
    { title: RESULT, cells: [{ text: '' }, toCell(verdict?.overall)] },
    ...zones.map(row => ({
      title: [`${zone} ${row.zone ?? '-'}`, row.criteria].filter(Boolean).join(', '),
      cells: [{ text: String(row.count ?? '-') }, toCell(row.result)],
    })),
  ]
}

/** What the analysis found on each end face that was looked at. */
export function InspectionView({ inspection }: { inspection: Inspection }) {
  const texts = strings.SummaryAutoTestScreen
  if (inspection === undefined) return <Notice isBusy text={strings.TestResults.LOADING} />
  if (inspection === null) {
    return <Notice icon={IMAGE_CONSTANT.Warning} text={strings.Toast.FIBERINSPECTIONREADERROR} />
  }
  return (
    <section className={styles.faces} data-testid="InspectionView">
      {inspectedEnds.map(end => {
        // An end without a record is left out, so the section may be empty.
        const record = inspection[slotOf(end)]
        const [fiber, face] = end
        return (
          record && (
            <ValueTable
              key={slotOf(end)}
              title={`${texts.INSPECTION_FIBER} ${fiber}, ${texts.INSPECTION_END} ${face}`}
              columns={[texts.INSPECTION_COUNTS, texts.INSPECTION_RESULT]}
              rows={rowsOf(record)}
            />
          )
        )
      })}
    </section>
  )
}
