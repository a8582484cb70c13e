import type { PageSize } from '../report'
import { BAND, reportStyles } from '../styles'

const HEADER = 40
const FOOTER = 34
const BORDER = 20

/** A page in pixels: larger than paper is on a screen, as it holds more than any other. */
export const MPO_PAGE: Readonly<Record<PageSize, { width: number; content: number }>> = {
  A4: { width: 810, content: 1072 },
  Letter: { width: 834, content: 1005 },
}

/** Around the blocks of a page, and between them. */
export const GAP = 10
export const SECTION_TITLE = 24
/** What the tables of a result take, with a line of networks or three, and two long titles. */
export const INFORMATION = 412

/** So wide is a chart: two stand side by side. */
export const columnWidth = (pageSize: PageSize): number =>
  (MPO_PAGE[pageSize].width - 2 * BORDER - 3 * GAP) / 2

export function mpoStyles(pageSize: PageSize): string {
  const { width, content } = MPO_PAGE[pageSize]
  return `${reportStyles(pageSize, undefined)}
body { width: ${width}px; font: 10px/1.2 Arial, sans-serif }
table { font-size: 100%; line-height: 1.2 }
.page { width: ${width}px; height: ${HEADER + content + FOOTER}px }
.container { height: ${HEADER}px; padding: 0 ${BORDER + GAP}px; font-size: 14px }
.footer { height: ${FOOTER}px; padding: 0 ${BORDER + GAP}px; font-size: 10px; font-weight: normal }
.title { line-height: 1.15 }
.logo { width: 34px; height: 34px }
.containerBody { height: ${content}px; border-width: 0 ${BORDER}px; padding: ${GAP}px ${GAP}px 0 }
.block { margin-bottom: ${GAP}px }

.pairs { margin-bottom: ${GAP}px }
.pairs th, .pairs td { padding-top: 0.5px; padding-bottom: 0.5px }

.section { display: flex; align-items: center; justify-content: space-between; gap: 8px; height: ${SECTION_TITLE}px; line-height: 0.92; padding: 2px 6px 0; background: #bbdcff; font-weight: bold; font-size: 11.5px }
.section > :last-child:not(:first-child) { font-weight: normal; font-size: 10.5px; text-align: right }
/* Where both are long, what stands beside a title takes the second line. */
.section > :first-child:not(:last-child) { flex: none; max-width: 60% }
.section.centered { height: 20px; justify-content: center; background: ${BAND} }
.figures { margin-bottom: ${GAP}px }
.figures th, .figures td { height: 17px; padding: 1px 5px; border: 1px solid #8aa9c9; text-align: center; vertical-align: middle }
.figures thead th, .figures .head { background: ${BAND} }
.judged { display: flex; align-items: center; justify-content: center; white-space: pre }
.network, .worst { white-space: nowrap }
.pass { color: #158447 }
.fail { color: #D93025 }
.pass-icon, .fail-icon { width: 14px; height: 14px; margin-left: 4px }
.container .pass-icon, .container .fail-icon { width: 18px; height: 18px; margin-left: 6px }
.pass-icon { background: #27AE60 }
.fail-icon { background: #E74C3C }
.status-icon-svg { width: 70%; height: 70% }

.charts { display: flex; gap: ${GAP}px }
.charts > * { flex: 1; min-width: 0 }
.length-chart { display: block; width: 100% }
`
}
