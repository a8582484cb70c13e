// What a record says of its end face, as it is shown.
import { strings } from '../../i18n/strings'
import { translateString } from '../../i18n/texts'
import type { InspectionRecord } from '../../storage/inspectionSets'

/** Records write #AARRGGBB, stylesheets the opacity last. Any other colour stays as it is. */
export function toCssColor(color: string | undefined): string | undefined {
  const parts = /^#(..)(..)(..)(..)$/.exec(color ?? '')
  if (!parts) return color
  const [opacity = 0, ...rgb] = parts.slice(1).map(part => Number.parseInt(part, 16))
  return `rgba(${rgb.join(', ')}, ${(opacity / 255).toFixed(3)})`
}

/** In which colour the border of a zone is drawn. */
export const borderColor = (
  { overlays }: InspectionRecord,
  role: 'zoneA' | 'zoneB' | 'contact',
): string | undefined => toCssColor(overlays?.find(circle => circle.role === role)?.color)

/** Records hold their criteria in English, so that they can be compared. */
export function translateCriteria(criteria = ''): string {
  const texts = strings.SummaryAutoTestScreen
  return translateString(criteria, {
    Limit: texts.INSPECTION_LIMIT,
    none: texts.INSPECTION_NONE,
    max: texts.INSPECTION_MAX,
    defects: texts.INSPECTION_DEFECTS,
    scratches: texts.INSPECTION_SCRATCHES,
  })
}

/** The same text, whose sizes stay on one line. */
export const withWholeSizes = (text: string): string =>
  text.replace(/(?<=[≤>…\d]) (?=[…\dµ])/g, '\u00A0')

interface ZoneGroup<Row> {
  zone: string | undefined
  rows: Row[]
}

/** Rows of the same zone that follow each other. */
export function groupByZone<Row extends { zone?: string }>(
  rows: readonly Row[] | undefined,
): ZoneGroup<Row>[] {
  const groups: ZoneGroup<Row>[] = []
  // The analysis may leave out any part of its record.
  for (const row of Array.isArray(rows) ? (rows as Row[]) : []) {
    const last = groups.at(-1)
    if (last && last.zone === row.zone) last.rows.push(row)
    else groups.push({ zone: row.zone, rows: [row] })
  }
  return groups
}
