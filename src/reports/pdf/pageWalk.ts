/*
 * Walks through elements that the browser has laid out and repeats their boxes, pictures, text and
 * SVG drawings on one page of the PDF. Positions are measured in the live document and moved so
 * that the page starts at 0, 0. Clip, zoom and underline pass from parent to child in a copied
 * record. The walk also changes the document: it shortens texts that overflow and splits text
 * nodes, and both must happen before their lines are measured.
 */
import type { Baselines } from './baselines'
import { readColor } from './colors'
import type { Box, Drawing, Line, Matrix } from './drawing'
import { roundedBox } from './outlines'
import { drawSvg } from './svg'
import { TableGrid } from './tableGrid'
import { linesOf, type TextLine } from './textLines'

/**
 * What an element hands down to its children. Each visit changes its own copy, so siblings do not
 * affect each other; only the grid is a shared object, which the cells of a table fill together.
 */
interface Surroundings {
  /** What lies outside is hidden. */
  clip: Box
  /** Of a part that is drawn smaller to fit. */
  zoom: number
  /**
   * Handed down because the computed style of a child does not mention the underline of its
   * parent.
   */
  isUnderlined: boolean
  grid?: TableGrid
}

export interface PageTools {
  drawing: Drawing
  baselines: Baselines
  /** The name of a picture in the PDF. */
  imageName(image: HTMLImageElement): string | undefined
  /** For letters that no font has: a picture of them. */
  drawLetters(line: Line, box: Box): void
}

const SIDES = ['Top', 'Right', 'Bottom', 'Left'] as const
/**
 * The document keeps the letters as written and the browser changes them only in display, so the
 * change is repeated here: `capitalize` makes "net total" into "Net Total".
 */
const CASES: Record<string, (text: string) => string> = {
  uppercase: text => text.toUpperCase(),
  lowercase: text => text.toLowerCase(),
  capitalize: text => text.replace(/(^|\s)\S/g, letter => letter.toUpperCase()),
}

const overlap = (one: Box, other: Box): Box => ({
  left: Math.max(one.left, other.left),
  top: Math.max(one.top, other.top),
  right: Math.min(one.right, other.right),
  bottom: Math.min(one.bottom, other.bottom),
})

/**
 * The first name without its quotes: `"Open Sans", Arial` gives `Open Sans`.
 */
const firstFamily = (names: string): string => names.split(',')[0]!.replace(/["']/g, '').trim()

/** Puts on paper what the browser has laid out in one place of the document. */
export class PageWalk {
  private readonly view: Window

  constructor(
    document: Document,
    private readonly tools: PageTools,
    /** The part of the document that is the page. */
    private readonly page: Box,
  ) {
    this.view = document.defaultView!
  }

  draw(elements: Iterable<Element>): void {
    const { left, top, right, bottom } = this.page
    // In the page's own coordinates: a page from 1000 to 2100 in the document has a clip from 0 to
    // 1100.
    const clip = { left: 0, top: 0, right: right - left, bottom: bottom - top }
    for (const element of elements) this.visit(element, { clip, zoom: 1, isUnderlined: false })
  }

  private place({ left, top, right, bottom }: Box): Box {
    const { page } = this
    return {
      left: left - page.left,
      top: top - page.top,
      right: right - page.left,
      bottom: bottom - page.top,
    }
  }

  /**
   * Draws the element's own box first, then its children in document order, so that later ones lie
   * on top.
   */
  private visit(element: Element, around: Surroundings): void {
    const style = this.view.getComputedStyle(element)
    if (style.display === 'none') return
    const rect = element.getBoundingClientRect()
    const box = this.place(rect)
    // Skips all that is inside as well. An element that only reaches over an edge is still
    // visited.
    if (box.bottom <= 0 || box.top >= around.clip.bottom) return
    const inner = { ...around }
    if (style.textDecorationLine.includes('underline')) inner.isUnderlined = true
    const html = element as HTMLElement
    // The rectangle includes a CSS transform, `offsetWidth` does not: 300 shown of 600 laid out
    // gives 0.5. Where the division yields no number, the zoom stays as it was.
    if ('fit' in (html.dataset ?? {})) inner.zoom *= rect.width / html.offsetWidth || 1
    if (element.localName === 'svg') {
      // `drawSvg` takes care of all that is inside, so the walk goes no deeper.
      this.drawSvg(element as SVGSVGElement)
      return
    }
    const isTable = element.localName === 'table' && style.borderCollapse === 'collapse'
    if (isTable) inner.grid = new TableGrid()
    // Hides only this box. The children are visited all the same, since they may be visible again.
    if (style.visibility === 'visible') this.drawBox(element, style, box, inner)
    if (style.overflowX !== 'visible' || style.overflowY !== 'visible') {
      // Comes after `drawBox`, so that the element's own border is cut by its ancestors' clip, not
      // by its own.
      inner.clip = overlap(around.clip, box)
      shorten(html, style)
    }
    let textStyle: TextLook | undefined
    for (const child of element.childNodes) {
      if (child.nodeType === 1) this.visit(child as Element, inner)
      else if (child.nodeType === 3 && style.visibility === 'visible') {
        const text = child as Text
        if (text.data.trim() === '') continue
        // Some keyboards write an accent after its letter; fonts have them in one.
        const composed = text.data.normalize()
        if (composed !== text.data) text.data = composed
        // Read once for each element, and only if it has text to draw.
        textStyle ??= readText(style)
        // What follows in the same node comes as the next child.
        splitAtUnknown(text, letter => this.tools.drawing.knows(letter, textStyle!))
        for (const line of linesOf(text)) this.drawLine(line, textStyle, inner)
      }
    }
    // Once all cells are in, and above their backgrounds, which would otherwise cover the lines.
    if (isTable) inner.grid?.draw(this.tools.drawing)
  }

  private drawBox(
    element: Element,
    style: CSSStyleDeclaration,
    box: Box,
    { clip, zoom, grid }: Surroundings,
  ): void {
    const { drawing } = this.tools
    const seen = overlap(box, clip)
    const background = readColor(style.backgroundColor)
    if (background) {
      const radius = radiusOf(style, box, zoom)
      if (radius > 0) drawing.fill(roundedBox(box, radius), background)
      else drawing.rectangle(seen, background)
    }
    // The shorthand is `none` only if all four sides are. A single side without a style has a
    // computed width of 0 and is passed over later.
    if (style.borderStyle !== 'none') {
      const isCell = element.localName === 'td' || element.localName === 'th'
      // Neighbors in a collapsed table share their borders, so the grid collects them instead of
      // each cell drawing its own.
      if (grid && isCell) grid.add(style, box, zoom)
      else this.drawBorders(style, box, clip, zoom)
    }
    if (element.localName === 'img') this.drawImage(element as HTMLImageElement, style, box, zoom)
  }

  private drawBorders(style: CSSStyleDeclaration, box: Box, clip: Box, zoom: number): void {
    const { drawing } = this.tools
    const widths = SIDES.map(side => Number.parseFloat(style[`border${side}Width`]) * zoom)
    const colors = SIDES.map(side => readColor(style[`border${side}Color`]))
    const [top, right, bottom, left] = widths as [number, number, number, number]
    const radius = radiusOf(style, box, zoom)
    const [color] = colors
    // A round border is one stroke, with the width and color of the top side for all four.
    if (radius > 0 && color && top > 0) {
      const half = top / 2
      // A stroke lies half on either side of its path. For a border of 2 the path runs 1 inside
      // the box, and a radius of 8 becomes 7, so the outer edge stays in place.
      const middle = {
        left: box.left + half,
        top: box.top + half,
        right: box.right - half,
        bottom: box.bottom - half,
      }
      drawing.stroke(roundedBox(middle, radius - half), color, top)
      return
    }
    // In the order of `SIDES`, as the index below looks up width and color. Each bar spans the
    // full length of its side, corners included.
    const bars = [
      { ...box, bottom: box.top + top },
      { ...box, left: box.right - right },
      { ...box, top: box.bottom - bottom },
      { ...box, right: box.left + left },
    ]
    for (const [index, bar] of bars.entries()) {
      const color = colors[index]
      if (color && widths[index]! > 0) drawing.rectangle(overlap(bar, clip), color)
    }
  }

  private drawImage(
    image: HTMLImageElement,
    style: CSSStyleDeclaration,
    box: Box,
    zoom: number,
  ): void {
    const name = this.tools.imageName(image)
    if (!name) return
    // Computed lengths know nothing of the zoom, while the box is already measured with it.
    const space = (side: string): number =>
      (Number.parseFloat(style.getPropertyValue(`padding-${side}`)) +
        Number.parseFloat(style.getPropertyValue(`border-${side}-width`))) *
      zoom
    const inner = {
      left: box.left + space('left'),
      top: box.top + space('top'),
      right: box.right - space('right'),
      bottom: box.bottom - space('bottom'),
    }
    const [width, height] = [inner.right - inner.left, inner.bottom - inner.top]
    if (style.objectFit !== 'contain' && style.objectFit !== 'scale-down') {
      this.tools.drawing.image(name, inner)
      return
    }
    // A picture of 400 by 200 in a space of 100 by 100 gets the scale 0.25; it is 50 high, with 25
    // left free above and below.
    const scale = Math.min(width / image.naturalWidth, height / image.naturalHeight)
    const x = (width - image.naturalWidth * scale) / 2
    const y = (height - image.naturalHeight * scale) / 2
    this.tools.drawing.image(name, {
      left: inner.left + x,
      top: inner.top + y,
      right: inner.right - x,
      bottom: inner.bottom - y,
    })
  }

  private drawLine(
    line: TextLine,
    look: TextLook,
    { clip, zoom, isUnderlined }: Surroundings,
  ): void {
    const box = this.place(line)
    const middle = (box.top + box.bottom) / 2
    // The middle decides, so a line is drawn whole or not at all: one that is 10 high and hangs 4
    // over the edge still appears.
    if (middle < clip.top || middle > clip.bottom || box.left >= clip.right) return
    const { drawing, baselines } = this.tools
    // The distance is asked for at the unzoomed font size and then scaled. Below, size and letter
    // spacing are scaled too, but place and width come from the box, which has the zoom in it.
    const baseline = box.top + baselines.below(look.families, look.weight, look.fontSize) * zoom
    const drawn = {
      ...look,
      text: look.change(line.text),
      x: box.left,
      baseline,
      width: box.right - box.left,
      size: look.size * zoom,
      letterSpacing: look.letterSpacing * zoom,
    }
    // When the fonts cannot draw the text, a picture of it takes its place.
    if (!drawing.text(drawn)) this.tools.drawLetters(drawn, box)
    if (isUnderlined) {
      // For a size of 20 the line starts 2 below the baseline and is 1.2 thick.
      const top = baseline + drawn.size * 0.1
      drawing.rectangle({ ...box, top, bottom: top + drawn.size * 0.06 }, look.color)
    }
  }

  private drawSvg(root: SVGSVGElement): void {
    const { drawing, baselines } = this.tools
    const matrixOf = (element: SVGGraphicsElement): Matrix => {
      const { a, b, c, d, e, f } = element.getScreenCTM()!
      // The browser's matrix leads to the window, so the page's corner is taken off its shift.
      return { a, b, c, d, e: e - this.page.left, f: f - this.page.top }
    }
    const drawText = (element: SVGTextContentElement): void => {
      const style = this.view.getComputedStyle(element)
      const parts = [...element.children] as SVGTextContentElement[]
      for (const part of parts) drawText(part)
      // Only elements without children draw, or the text of a `tspan` would appear again with its
      // parent.
      const text = parts.length > 0 ? '' : (element.textContent ?? '').trim().replace(/\s+/g, ' ')
      const color = readColor(style.fill)
      if (!text || !color) return
      // In the drawing's own units. The matrix brings them onto the page, so no zoom is applied
      // here.
      const { x, y, width } = element.getBBox()
      const look = { ...readText(style), color }
      // Where a text starts is also where the browser has put its middle or its end.
      const baseline = y + baselines.below(look.families, look.weight, look.fontSize)
      const line = {
        ...look,
        text: look.change(text),
        x,
        baseline,
        width,
        matrix: matrixOf(element),
      }
      if (!drawing.text(line))
        this.tools.drawLetters(line, this.place(element.getBoundingClientRect()))
    }
    drawSvg(root, { drawing, matrixOf, drawText })
  }
}

interface TextLook extends Omit<Line, 'text' | 'x' | 'baseline' | 'width'> {
  /** As the style sheet has them. */
  families: string
  weight: string
  fontSize: string
  change: (text: string) => string
}

/**
 * Computed weights are numbers, so 500 still counts as regular and 600 as bold. A letter spacing
 * of `normal` is not a number and becomes 0.
 */
function readText(style: CSSStyleDeclaration): TextLook {
  const { fontFamily, fontWeight, fontSize } = style
  return {
    families: fontFamily,
    weight: fontWeight,
    fontSize,
    family: firstFamily(fontFamily),
    isBold: Number(fontWeight) > 500,
    size: Number.parseFloat(fontSize),
    color: readColor(style.color) ?? { rgb: '0 0 0', alpha: 1 },
    letterSpacing: Number.parseFloat(style.letterSpacing) || 0,
    change: CASES[style.textTransform] ?? (text => text),
  }
}

function radiusOf(style: CSSStyleDeclaration, box: Box, zoom: number): number {
  const radius = style.borderTopLeftRadius
  const number = Number.parseFloat(radius)
  // The top left corner speaks for all four. A percentage is taken of the box, which is already
  // zoomed: 50% of a width of 40 is 20. Other lengths need the zoom.
  return radius.includes('%') ? (number / 100) * (box.right - box.left) : number * zoom
}

/** Leaves in a node only letters that our fonts have, or only such as they lack. */
function splitAtUnknown(node: Text, knows: (letter: string) => boolean): void {
  let end = 0
  let isFirstKnown: boolean | undefined
  for (const letter of node.data) {
    // A space joins the letters before it, so it never causes a split. Spaces at the start leave
    // the kind open until the first real letter.
    const isKnown = /\s/.test(letter) ? isFirstKnown : knows(letter)
    isFirstKnown ??= isKnown
    if (isKnown !== isFirstKnown) {
      node.splitText(end)
      return
    }
    // `splitText` counts UTF-16 units, and a letter outside the basic plane has two.
    end += letter.length
  }
}

/** Cuts a text that has no room: the browser hides the rest, but still counts all letters. */
function shorten(element: HTMLElement, style: CSSStyleDeclaration): void {
  // Clamped text runs over several lines, so its height is compared; otherwise the width is.
  const isClamped = style.webkitLineClamp !== 'none'
  const end = isClamped || style.textOverflow === 'ellipsis' ? '…' : ''
  if (!end && style.whiteSpace !== 'nowrap') return
  // Letters may stand out of their line a little.
  const spare = Number.parseFloat(style.fontSize) / 2
  const isTooLong = () =>
    isClamped
      ? element.scrollHeight > element.clientHeight + spare
      : element.scrollWidth > element.clientWidth + 1
  // Setting `textContent` would remove child elements, so only plain text is cut.
  if (!isTooLong() || element.childElementCount > 0) return
  // Whole code points, so that no surrogate pair is cut in half.
  const letters = [...element.textContent]
  let [fitting, tooMany] = [0, letters.length]
  // Halves the range between a length taken to fit and one known to be too long. Of 10 letters it
  // tries 5, then 7 if 5 fit or 2 if not. Each try changes the element, which the browser then
  // measures again.
  while (tooMany - fitting > 1) {
    const length = Math.floor((fitting + tooMany) / 2)
    element.textContent = `${letters.slice(0, length).join('').trimEnd()}${end}`
    if (isTooLong()) tooMany = length
    else fitting = length
  }
  // The last try may have been too long, so the best length is set once more.
  element.textContent = `${letters.slice(0, fitting).join('').trimEnd()}${end}`
}
