import type { Box } from './drawing'

/** One sheet of paper: what of the document stands on it, and where. */
export interface Sheet {
  elements: readonly Element[]
  box: Box
}

const breaks = (value: string): boolean => value === 'page' || value === 'always'

/** The children of the body, parted where the style sheet asks for a new page. */
function partPages(body: HTMLElement): HTMLElement[][] {
  const view = body.ownerDocument.defaultView!
  const pages: HTMLElement[][] = []
  let isNew = true
  for (const child of body.children as unknown as Iterable<HTMLElement>) {
    const { display, position, breakBefore, breakAfter } = view.getComputedStyle(child)
    if (display === 'none' || position === 'fixed') continue
    if (isNew || breaks(breakBefore)) pages.push([])
    pages.at(-1)!.push(child)
    isNew = breaks(breakAfter)
  }
  return pages
}

/** What has `data-fit` and is too long for what holds it is drawn smaller. */
function fitParts(page: readonly HTMLElement[]): void {
  for (const part of page.flatMap(element => [
    ...element.querySelectorAll<HTMLElement>('[data-fit]'),
  ])) {
    const holder = part.parentElement!
    const { paddingBottom } = part.ownerDocument.defaultView!.getComputedStyle(holder)
    const end = holder.getBoundingClientRect().bottom - Number.parseFloat(paddingBottom)
    const room = end - part.getBoundingClientRect().top
    let scale = 1
    // A smaller part is wider in its own measure, so its lines break later and it needs less.
    while (scale > 0.3 && part.offsetHeight * scale > room + 1) {
      scale -= 0.05
      Object.assign(part.style, {
        transform: `scale(${scale})`,
        transformOrigin: '0 0',
        width: `${100 / scale}%`,
      })
    }
  }
}

/** Rows, pictures, lines of text and what else asks to stay in one piece. */
function* piecesOf(element: Element): Iterable<HTMLElement> {
  const view = element.ownerDocument.defaultView!
  for (const child of element.children as unknown as Iterable<HTMLElement>) {
    const { breakInside, display } = view.getComputedStyle(child)
    const isWhole =
      child.localName === 'tr' ||
      child.childElementCount === 0 ||
      child.localName === 'svg' ||
      breakInside.startsWith('avoid') ||
      display.startsWith('inline')
    if (isWhole) yield child
    else yield* piecesOf(child)
  }
}

/** Moves a piece down by adding room above it. The head of its table comes again. */
function moveDown(part: HTMLElement, distance: number): void {
  const { ownerDocument } = part
  const piece = part.localName === 'tbody' ? (part as HTMLTableSectionElement).rows[0]! : part
  if (piece.localName !== 'tr') {
    const room = ownerDocument.createElement('div')
    Object.assign(room.style, { flex: '0 0 100%', height: `${distance}px` })
    piece.before(room)
    return
  }
  const room = ownerDocument.createElement('tr')
  const cell = ownerDocument.createElement('td')
  cell.colSpan = 100
  cell.style.cssText = `height: ${distance}px; padding: 0; border: 0; background: none`
  room.append(cell)
  const head = piece.closest('table')?.tHead
  const isHead = piece.parentElement === head
  piece.before(room, ...(head && !isHead ? [...head.rows].map(row => row.cloneNode(true)) : []))
}

/** Cuts a long page into sheets, with the body's padding left free at the top and end of each. */
function flow(page: readonly HTMLElement[], width: number, height: number): Sheet[] {
  const body = page[0]!.parentElement!
  const { paddingTop, paddingBottom } = body.ownerDocument.defaultView!.getComputedStyle(body)
  const [free, reserved] = [Number.parseFloat(paddingTop), Number.parseFloat(paddingBottom)]
  const start = page[0]!.getBoundingClientRect().top - free
  for (const piece of [...piecesOf(body)].filter(piece =>
    page.some(part => part.contains(piece)),
  )) {
    const { top, bottom } = piece.getBoundingClientRect()
    const sheet = Math.floor((top - start) / height)
    const end = start + (sheet + 1) * height
    const isTooHigh = bottom - top > height - free - reserved
    if (bottom > end - reserved && !isTooHigh) moveDown(piece, end + free - top)
  }
  const end = page.at(-1)!.getBoundingClientRect().bottom
  const count = Math.max(1, Math.ceil((end - start) / height))
  return Array.from({ length: count }, (_, index) => {
    const top = start + index * height
    return { elements: page, box: { left: 0, top, right: width, bottom: top + height } }
  })
}

/** What has its place on the paper itself and so comes on every sheet. */
export function fixedParts(body: HTMLElement): Element[] {
  const view = body.ownerDocument.defaultView!
  return [...body.children].filter(child => view.getComputedStyle(child).position === 'fixed')
}

/**
 * Cuts a document into sheets, `ratio` times as high as they are wide. Only the page whose sheets are
 * asked for is laid out: a hundred at once would hold up the screen.
 */
export function* cutSheets(body: HTMLElement, ratio: number): Iterable<Sheet> {
  const view = body.ownerDocument.defaultView!
  const { paddingTop, paddingBottom } = view.getComputedStyle(body)
  const hasMargins = Number.parseFloat(paddingTop) + Number.parseFloat(paddingBottom) > 0
  const pages = partPages(body)
  const usual = new Map(pages.flat().map(({ style }) => [style, style.display]))
  for (const style of usual.keys()) style.setProperty('display', 'none', 'important')
  for (const page of pages) {
    for (const { style } of page) style.setProperty('display', usual.get(style)!)
    const width = Math.max(view.innerWidth, body.getBoundingClientRect().right)
    const height = width * ratio
    fitParts(page)
    const { top } = page[0]!.getBoundingClientRect()
    const { bottom } = page.at(-1)!.getBoundingClientRect()
    // Pages are as high as their paper but for a pixel or two.
    if (hasMargins || bottom - top > height * 1.01) yield* flow(page, width, height)
    else yield { elements: page, box: { left: 0, top, right: width, bottom: top + height } }
    for (const { style } of page) style.setProperty('display', 'none', 'important')
  }
}
