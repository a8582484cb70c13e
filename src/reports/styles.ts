// The look of all pages of reports. `mpo/styles.ts` lays its own over it; the pages of end faces have
// `inspection/inspectionStyles.ts`.
import { ProfileType } from '../core/constants'
import type { PageSize } from './report'

/** Paper in points, as a PDF has it. */
export const PAPER: Readonly<Record<PageSize, { width: number; height: number }>> = {
  A4: { width: 595, height: 842 },
  Letter: { width: 612, height: 792 },
}

/** The colour of the bands around a page. */
export const BAND = '#bedcff'

/** The colours of verdicts. The dense pages of MPO cables have their own. */
export const PASS = '#1B8819'
/**
 * The style sheet below puts this into the text of a verdict (.fail), the round icon (.fail-icon)
 * and the small square of a chart's legend (.fail-color), so one change here moves all three
 * together. The pale ground of a table row that holds a failure, #fdeeee, is written out in the
 * sheet and does not follow: whoever picks another hue has to adapt it by hand. The same goes for
 * PASS, which colours .pass, .pass-icon and .pass-color. Both are pasted into the sheet as text,
 * so they have to stay valid CSS colours.
 */
export const FAIL = '#d83b3b'

/** A page in pixels of the style sheet: its bands take 105 of its height. */
const PIXELS: Readonly<Record<PageSize, { width: number; body: number }>> = {
  A4: { width: 794, body: 1018 },
  Letter: { width: 816, body: 951 },
}

/** The style sheet of all pages but those that bring their own. */
export function reportStyles(pageSize: PageSize, cableType: string | undefined): string {
  // Both numbers come from one entry, as they only fit together for the same paper. For A4 the
  // header of 64, the body of 1018 and the footer of 41 add up to 1123 pixels, at a width of 794.
  // At 96 pixels to 72 points that is 595.5 by 842.25, the paper of PAPER but for rounding;
  // Letter, 816 by 1056, gives exactly 612 by 792. Whoever changes the height of .container or
  // .footer has to take the difference from both bodies, or a page grows beyond its sheet or ends
  // short of it.
  const { width, body } = PIXELS[pageSize]
  // The kind of cable decides only the padding beneath the body: 15 pixels for MMF, 20 for
  // anything else, undefined included. As box-sizing counts padding into the height, an A4 body
  // leaves 1018 - 14 - 15 = 989 pixels for content with MMF and 984 otherwise. Its width is 794
  // less two borders of 20 and two paddings of 14, thus 726. What is higher than the body is cut
  // off and does not flow to a next page, so the callers have to divide long content themselves.
  // Without print-color-adjust a browser may drop the bands and grounds in print.
  return `
@page { size: ${pageSize === 'A4' ? 'A4' : 'letter'}; margin: 0 }
* { box-sizing: border-box; -webkit-print-color-adjust: exact; print-color-adjust: exact }
body { margin: 0; width: ${width}px; font: 16px/1 "Open Sans", sans-serif; color: #000; background: #fff }
h1, h2, h3 { font-weight: bold; letter-spacing: 0.1em; margin: 0 }
h1 { font-size: 21px; text-align: center; text-transform: uppercase }
h2 { font-size: 21px; text-align: left; color: #000 }
h3 { font-size: 15px; text-align: right }
table { width: 100%; table-layout: fixed; border-collapse: collapse; font-size: 75%; line-height: 1.25 }
th { font-weight: bold }
th, td { padding: 3px 4px; border: 0; text-align: left; vertical-align: top; overflow-wrap: anywhere }

.page { width: ${width}px; break-after: page; overflow: hidden }
.container, .footer { display: flex; align-items: center; background: ${BAND}; padding: 0 20px }
.container { height: 64px; gap: 12px }
.side { display: flex; flex: 1; align-items: center; gap: 6px; height: 100%; min-width: 0 }
.title {
  display: flex; flex: 1; flex-direction: column; justify-content: safe center; height: 85%; min-width: 0;
  font-weight: bold; line-height: 1.3; overflow-wrap: anywhere
}
.title > div { flex: none }
.right { text-align: right }
.reservation { color: #8a3c00 }
.logo { width: 40px; height: 40px; object-fit: contain; display: block }
.containerBody {
  height: ${body}px; overflow: hidden; border: solid ${BAND}; border-width: 0 20px;
  padding: 14px 14px ${cableType === ProfileType.MMF ? 15 : 20}px
}
.footer { height: 41px; justify-content: space-between; font-weight: bold; font-size: 15px }

.pairs { margin-bottom: 14px }
.pairs th, .pairs td { padding-right: 0 }
.pairs td { position: relative; padding-left: 12px }
.pairs .colon { position: absolute; left: 4px }
.pairs th:not(:first-child) { padding-left: 12px }
.pairs .heading th { background: #E8F1FA; padding-top: 5px; padding-bottom: 5px }
.pairs .indented th { padding-left: 12px }
.pairs .indented th:not(:first-child) { padding-left: 20px }
.pairs .large > * { font-size: 16px }
.pairs + .pairs { border-top: 1px solid #ddd }
.pairs + .pairs tr:first-child > * { padding-top: 10px }

.row { display: flex; margin-bottom: 14px }
.column { width: 50% }
.column:first-child { padding-right: 8px }
.column:last-child { padding-left: 8px }
.column h2 { margin: 6px 0 8px; padding-left: 4px }
.columns, .columns1 { width: 40% }
.columns th:first-child, .columns1 th:first-child { width: 38% }
/* Beneath the second column. */
.columns1 { margin-left: calc(10% + 8px) }
.tableData th, .tableData td { border: 1px solid #ddd; padding: 5px 6px; vertical-align: middle }
.tableData thead th { background: #f2f7fd }
/* What failed is found at a glance. */
.tableData tr:has(.fail) > * { background: #fdeeee }
.tableData .number { padding-right: 10px; text-align: right; font-variant-numeric: tabular-nums }
/* Each column is as wide as the longest word of its title. */
.column .customFirstColumn { table-layout: auto }
.column .customFirstColumn th { overflow-wrap: break-word }
.column .customFirstColumn th, .column .customFirstColumn td { padding-left: 4px; padding-right: 4px }
.customFirstColumn th:first-child { width: 30% }
.customFirstColumn th:first-child > span { display: block; max-height: 2.6em; line-height: 1.3; overflow: hidden }
.subject { font-weight: bold; font-size: 20px; margin-bottom: 6px; padding-left: 4px }
.networks { line-height: 1.5 }
.unit { font-weight: normal }
.column .unit { display: block }
.pass { color: ${PASS}; font-weight: bold }
.fail { color: ${FAIL}; font-weight: bold }
.table-wrapper { width: 100%; margin-bottom: 14px }
.table-center, .table-center th, .table-center td { text-align: center }
.ethernet-map { display: flex; justify-content: center }
.ethernet-map svg { display: block; max-width: 100%; height: auto }

.pass-icon, .fail-icon, .info-icon {
  display: inline-flex; flex: none; align-items: center; justify-content: center;
  width: 30px; height: 30px; border-radius: 50%
}
.pass-icon, .pass-color { background: ${PASS} }
.fail-icon, .fail-color { background: ${FAIL} }
.info-icon { background: #174D6C }
.untested-color { background: #b7c3ca }
.status-icon-svg { display: block; width: 18px; height: 18px }

.pie-chart-container, .pie-row { display: flex; width: 100% }
.pie-row { align-items: center }
.col-6 { width: 50% }
.pie-chart { display: flex; justify-content: center }
.chart-card { position: relative; width: 100%; margin: 18px 0 10px; padding: 20px 12px 12px; border: 1px solid #000 }
.chart-card-title { position: absolute; top: -9px; left: 14px; padding: 0 8px; background: #fff; font-weight: bold; font-size: 16px }
.chart-card-bar svg { display: block; max-width: 100%; margin: 0 auto }
.chart-table { table-layout: auto; font-size: 14px }
.chart-table th, .chart-table td { border: 1px solid #000; padding: 6px; text-align: center; overflow-wrap: break-word }
.chart-table tr > :first-child { width: 46%; text-align: left; white-space: nowrap }
.chart-table tr > :nth-child(2) { width: 24% }
.chart-table tr > :nth-child(3) { width: 30% }
.pass-color, .fail-color, .untested-color { display: inline-block; width: 15px; height: 15px; margin-right: 6px; vertical-align: -2px }
`
}
