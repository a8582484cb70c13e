/*
 * Builds the style sheet for the pictures of end faces and the table of what was found on them,
 * fitted to the paper and to the number of pictures. That number decides the height of a picture,
 * whether it has the full width or half of it, and the type size of the table. The edges and the
 * footer are fixed and take no room in the flow, so the padding of the body has to keep the
 * contents clear of them: 34px beside edges of 20px, and 50px above a footer of 36px.
 */
import type { PageSize } from '../report'
import { BAND, FAIL, PASS } from '../styles'

/** So that up to four pictures and the table of what was found have room on a sheet. */
function imageHeight(pageSize: PageSize, count: number): number {
  // Two pictures fit beside each other in one row. A third begins a second row, so from there on
  // the height must shrink: two rows take 320px on Letter instead of 520px, and 360px on A4, which
  // is the longer sheet.
  if (count <= 2) return 260
  return pageSize === 'Letter' ? 160 : 180
}

/** The style sheet of the inspection pages, which flow over as many sheets as they need. */
export const inspectionStyles = (pageSize: PageSize, count: number): string => `
* { box-sizing: border-box; -webkit-print-color-adjust: exact; print-color-adjust: exact }
body { margin: 0; padding: 16px 34px 50px; font: 13px/1.35 Arial, sans-serif; color: #000; background: #fff }
.edge { position: fixed; top: 0; bottom: 0; width: 20px; background: ${BAND} }
.left { left: 0 }
.right { right: 0 }
.footer {
  position: fixed; left: 0; right: 0; bottom: 0; display: flex; align-items: center; justify-content: space-between;
  height: 36px; padding: 0 34px; background: ${BAND}; font-weight: bold; font-size: 14px
}
/* On the first sheet it takes the room that the others leave free above their contents. */
h1 {
  position: relative; top: -16px; margin: 0 -14px; padding: 12px 14px; background: ${BAND};
  font-size: 18px; overflow-wrap: anywhere
}
h2 { margin: 16px 0 8px; font-size: 14px }
table { width: 100%; table-layout: fixed; border-collapse: collapse }
th, td { padding: 4px 6px; border: 1px solid #c9d6e2; text-align: left; vertical-align: top; overflow-wrap: anywhere }
th { background: #E8F1FA }
.summary th { width: 22% }
.captures { display: flex; flex-wrap: wrap; justify-content: center; margin-top: 8px }
.capture { width: ${count === 1 ? 100 : 50}%; padding: 8px; text-align: center; break-inside: avoid }
.capture img { display: block; width: 100%; height: ${imageHeight(pageSize, count)}px; object-fit: contain }
.capture p { margin: 4px 0 0; overflow-wrap: anywhere }
/* Its columns take from the criteria what their titles need. */
.zones { font-size: ${count <= 2 ? 13 : 10}px; table-layout: auto }
.zones th, .middle { text-align: center }
.zones th { padding: 4px 2px; overflow-wrap: break-word }
.part { display: inline-block; white-space: pre }
/* A zone that went on on the next sheet would have no name there. */
.zones tbody { break-inside: avoid }
.zones td { vertical-align: middle }
.pass { color: ${PASS} }
.fail { color: ${FAIL} }
.info { color: #555555 }
`
