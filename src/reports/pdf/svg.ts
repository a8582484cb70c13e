/*
 * Turns an inline SVG into PDF operators by walking down its elements. Containers pass their
 * opacity on and may set a clip, shapes become outlines that are filled and stroked, and texts go
 * to the caller. Neighbouring shapes with the same matrix share one `q` … `Q` block, which `open`
 * remembers. Every block has to be closed before a clip begins or ends, or the saved graphics
 * states would not nest.
 */
import { readColor } from './colors'
import type { Drawing, Matrix } from './drawing'
import { short } from './numbers'
import { polygon, roundedBox, svgPath } from './outlines'

const CONTAINERS = new Set(['svg', 'g', 'a'])

const tagOf = (element: Element): string => element.tagName.toLowerCase()

/** An SVG shape as an outline; nothing for what is none. */
function outlineOf(element: Element): string {
  // Gives the length in the SVG's own units, with percentages and the like already resolved, and 0
  // where the element has no such property.
  const length = (name: string): number => {
    const value = (element as unknown as Record<string, SVGAnimatedLength | undefined>)[name]
    return value?.baseVal.value ?? 0
  }
  const around = (radiusX: number, radiusY: number): string => {
    const [x, y] = [length('cx'), length('cy')]
    const box = { left: x - radiusX, top: y - radiusY, right: x + radiusX, bottom: y + radiusY }
    return roundedBox(box, radiusX, radiusY)
  }
  switch (tagOf(element)) {
    case 'rect': {
      const [left, top, width, height] = ['x', 'y', 'width', 'height'].map(length) as [
        number,
        number,
        number,
        number,
      ]
      const box = { left, top, right: left + width, bottom: top + height }
      // A box without area gives no outline, so it gets no stroke either. `ry` is taken only where
      // `rx` is 0.
      return width > 0 && height > 0 ? roundedBox(box, length('rx') || length('ry')) : ''
    }
    case 'circle':
      return around(length('r'), length('r'))
    case 'ellipse':
      return around(length('rx'), length('ry'))
    case 'line':
      return polygon(
        [
          { x: length('x1'), y: length('y1') },
          { x: length('x2'), y: length('y2') },
        ],
        false,
      )
    case 'polygon':
    case 'polyline':
      return polygon([...(element as SVGPolygonElement).points], tagOf(element) === 'polygon')
    case 'path':
      return svgPath(element.getAttribute('d') ?? '')
    default:
      return ''
  }
}

/**
 * Butt caps and mitred joins are missing because PDF starts with them; `penOf` then writes
 * nothing.
 */
const CAPS: Record<string, string> = { round: '1 J', square: '2 J' }
const JOINS: Record<string, string> = { round: '1 j', bevel: '2 j' }

function penOf(style: CSSStyleDeclaration): string {
  // Computed dashes such as "4px, 2px" become `[4 2] 0 d`. The value "none" has no digits, so no
  // dash operator is written.
  const dashes = style.strokeDasharray.match(/[\d.]+/g)?.map(part => short(Number(part)))
  const operators = [
    CAPS[style.strokeLinecap],
    JOINS[style.strokeLinejoin],
    dashes && `[${dashes.join(' ')}] 0 d`,
  ]
  return operators.filter(Boolean).join(' ')
}

const toOperator = ({ a, b, c, d, e, f }: Matrix): string =>
  `${[a, b, c, d].map(part => short(part, 4)).join(' ')} ${short(e)} ${short(f)} cm`

interface SvgTools {
  drawing: Drawing
  /** From an element's units to pixels of the page. */
  matrixOf(element: SVGGraphicsElement): Matrix
  drawText(element: SVGTextContentElement): void
}

/** Draws what an inline SVG shows: shapes, outlines that clip them, and texts. */
export function drawSvg(root: SVGSVGElement, { drawing, matrixOf, drawText }: SvgTools): void {
  const view = root.ownerDocument.defaultView!
  let open = ''
  const close = (): void => {
    if (open) drawing.add('Q')
    open = ''
  }

  function shape(element: SVGGraphicsElement, style: CSSStyleDeclaration, opacity: number): void {
    const outline = outlineOf(element)
    if (!outline) return
    const matrix = toOperator(matrixOf(element))
    // Compared as text, so matrices that are the same after rounding count as one. Otherwise the
    // old block ends first, as `cm` would multiply the new matrix onto the old one.
    if (matrix !== open) {
      close()
      drawing.add(`q ${matrix}`)
      open = matrix
    }
    const paint = (css: string, part: string) => {
      const color = readColor(css)
      // All opacities multiply: a colour of alpha 0.5 in a group of 0.5 with a fill opacity of 0.8
      // is painted at 0.2. At 0 nothing is drawn.
      const alpha = (color?.alpha ?? 0) * opacity * Number(part)
      return color && alpha > 0 ? { ...color, alpha } : undefined
    }
    const fill = tagOf(element) === 'line' ? undefined : paint(style.fill, style.fillOpacity)
    if (fill) drawing.fill(outline, fill, style.fillRule === 'evenodd' ? 'f*' : 'f')
    const width = Number.parseFloat(style.strokeWidth)
    const stroke = width > 0 ? paint(style.stroke, style.strokeOpacity) : undefined
    if (stroke) drawing.stroke(outline, stroke, width, penOf(style))
  }

  function clipOf(style: CSSStyleDeclaration): string {
    const [, id] = /^url\("?#(.+?)"?\)$/.exec(style.clipPath) ?? []
    const clip = id && root.ownerDocument.getElementById(id)
    // The outlines of all children form one path, so a point inside one of several separate shapes
    // stays visible. Without a clip the answer is empty.
    return clip ? [...clip.children].map(outlineOf).join(' ') : ''
  }

  function visit(element: SVGGraphicsElement, outerOpacity: number): void {
    const tag = tagOf(element)
    const style = view.getComputedStyle(element)
    if (style.display === 'none' || style.visibility === 'hidden') return
    const opacity = outerOpacity * Number(style.opacity)
    if (tag === 'text') {
      drawText(element as SVGTextElement)
      return
    }
    // What is no container ends here, even when it has children. `defs` gives no outline and is
    // not entered, so the shapes of a clip path defined there are not drawn as part of the
    // picture.
    if (!CONTAINERS.has(tag)) {
      shape(element, style, opacity)
      return
    }
    const clip = clipOf(style)
    if (clip) {
      // The last shape's matrix must not act on the clip, which brings its own. `W n` below sets
      // the clip without painting its outline.
      close()
      const matrix = matrixOf(element)
      // Back to the page afterwards, as what is inside brings its own place.
      const inverse = new DOMMatrix([matrix.a, matrix.b, matrix.c, matrix.d, matrix.e, matrix.f])
      drawing.add(`q ${toOperator(matrix)} ${clip} W n ${toOperator(inverse.inverse())}`)
    }
    for (const child of element.children) visit(child as SVGGraphicsElement, opacity)
    if (clip) {
      // First the block of the last shape inside ends, then the `Q` below lifts the clip for what
      // follows.
      close()
      drawing.add('Q')
    }
  }

  visit(root, 1)
  // The last shape leaves its block open in the hope of a neighbour, so it is ended here.
  close()
}
