// What the CSV report of a job says of each end face that was inspected.
import { readNumber } from '../../core/numbers'
import { strings } from '../../i18n/strings'
import { translateCriteria } from '../../inspection/endFaces/records'
import {
  type InspectionRecord,
  type InspectionSet,
  inspectedEnds,
  slotOf,
} from '../../storage/inspectionSets'
import { type Cell, type Column, readCell } from './table'

/**
 * Missing and empty texts are dropped, so a cell has no blank lines. The line breaks stay within
 * the one cell.
 */
const lines = (texts: readonly (string | undefined)[] = []): string =>
  texts.filter(Boolean).join('\n')

/**
 * A missing count leaves the label with nothing behind it, while a count of 0 is shown.
 */
const counted = (count: number | undefined): string =>
  `${strings.SummaryAutoTestScreen.INSPECTION_COUNTS}: ${count ?? ''}`

/**
 * Unlike lines, this keeps empty parts, so each part stays in its place: "A", nothing and "x" give
 * "A |  | x".
 */
const row = (...parts: (string | undefined)[]): string => parts.map(part => part ?? '').join(' | ')

/** With milliseconds, in UTC; empty for what is no time. */
function isoTime(timestamp: InspectionRecord['timestamp']): string {
  // What reads as a number is taken as milliseconds since the epoch, and anything else is parsed
  // as the text of a date. A missing timestamp becomes an empty text, which gives an invalid date.
  const time = new Date(readNumber(timestamp) ?? timestamp ?? '')
  // toISOString throws on an invalid date, so the check has to come first.
  return Number.isNaN(time.getTime()) ? '' : time.toISOString()
}

type Read = Column<InspectionRecord>[1]

/** An end face that was not judged has no limits and no findings. */
const ofJudged =
  (read: Read): Read =>
  record =>
    record.verdict?.overall === 'INFO' ? '' : read(record)

/**
 * Headers and values are both made from this list, so they agree in number and order. For the
 * standard and the limit, an empty line in the details also falls back to the record's standard,
 * which "??" would not do.
 */
const columns = (): Column<InspectionRecord>[] => {
  const texts = strings.SummaryAutoTestScreen
  return [
    [strings.CSVHeaders.Time, ({ timestamp }) => isoTime(timestamp)],
    [texts.INSPECTION_PROBE, ({ probeSsid }) => probeSsid],
    [texts.INSPECTION_RESULT, ({ verdict }) => verdict?.overall],
    [texts.INSPECTION_ZONE_A, ({ verdict }) => verdict?.zoneA],
    [texts.INSPECTION_ZONE_B, ({ verdict }) => verdict?.zoneB],
    ['Standard', ofJudged(({ details, standard }) => details?.standardLine || standard?.name)],
    [
      strings.PDFHEADERS.Limit,
      ofJudged(({ details, standard }) => details?.limitLine || standard?.limitProfile),
    ],
    [
      texts.INSPECTION_DETAILS_TITLE,
      ofJudged(({ details }) =>
        lines(
          details?.zoneTable?.map(({ zone, criteria, count, result }) =>
            row(zone, translateCriteria(criteria), counted(count), result),
          ),
        ),
      ),
    ],
    [
      texts.INSPECTION_ADDITIONAL_INFO,
      ofJudged(({ details }) =>
        lines(
          details?.additionalInfo?.map(({ zone, particle, count }) =>
            row(zone, particle, counted(count)),
          ),
        ),
      ),
    ],
    ['Reasons', ({ verdict }) => lines([verdict?.infoReason, ...(verdict?.reasons ?? [])])],
  ]
}

/**
 * A function, so that the headers follow the language in use when it is called.
 */
export const inspectionCsvHeaders = (): string[] =>
  inspectedEnds.flatMap(([fiber, end]) =>
    columns().map(
      ([header]) => `${strings.SummaryAutoTestScreen.INSPECTION} F${fiber} End${end} ${header}`,
    ),
  )

/** Ten cells for each end face; those of one without a record are empty. */
export function inspectionCsvValues(inspections: InspectionSet | undefined): Cell[] {
  const slot = columns()
  return inspectedEnds.flatMap(place => {
    // Without a record each of the ten cells is undefined instead of being left out, which keeps
    // the next end faces under their own headers.
    const record = inspections?.[slotOf(place)]
    return slot.map(column => record && readCell(column, record))
  })
}
