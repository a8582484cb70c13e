import { type Color, readColor } from './colors'
import type { Box, Drawing } from './drawing'
import { shorts } from './numbers'

/** Lines of one look that run in one direction. */
interface Pen {
  color: Color
  width: number
  isAcross: boolean
  lines: Line[]
}

interface Line {
  /** Its place beside or below the page's corner. */
  at: number
  parts: [from: number, to: number][]
}

const SIDES = [
  ['Top', 'left', 'right', 'top'],
  ['Bottom', 'left', 'right', 'bottom'],
  ['Left', 'top', 'bottom', 'left'],
  ['Right', 'top', 'bottom', 'right'],
] as const

/** The borders that the cells of a table share, drawn as lines through the whole table. */
export class TableGrid {
  private readonly pens = new Map<string, Pen>()

  add(style: CSSStyleDeclaration, box: Box, zoom: number): void {
    for (const [side, from, to, at] of SIDES) {
      const width = Number.parseFloat(style[`border${side}Width`]) * zoom
      const css = style[`border${side}Color`]
      const color = readColor(css)
      if (!(width > 0) || !color) continue
      const isAcross = at === 'top' || at === 'bottom'
      const key = `${css} ${width} ${isAcross}`
      const pen = this.pens.get(key) ?? { color, width, isAcross, lines: [] }
      this.pens.set(key, pen)
      // Neighbours may be a fraction of a pixel apart.
      let line = pen.lines.find(known => Math.abs(known.at - box[at]) < 1)
      if (!line) {
        line = { at: box[at], parts: [] }
        pen.lines.push(line)
      }
      // Half a line more, so that corners close.
      line.parts.push([box[from] - width / 2, box[to] + width / 2])
    }
  }

  draw(drawing: Drawing): void {
    for (const { color, width, isAcross, lines } of this.pens.values()) {
      const path = lines.flatMap(({ at, parts }) =>
        joined(parts).map(([from, to]) =>
          isAcross
            ? `${shorts(from, at)} m ${shorts(to, at)} l`
            : `${shorts(at, from)} m ${shorts(at, to)} l`,
        ),
      )
      drawing.stroke(path.join(' '), color, width)
    }
  }
}

function joined(parts: readonly (readonly [number, number])[]): [number, number][] {
  const result: [number, number][] = []
  for (const [from, to] of parts.toSorted((a, b) => a[0] - b[0])) {
    const last = result.at(-1)
    if (last && from <= last[1] + 0.5) last[1] = Math.max(last[1], to)
    else result.push([from, to])
  }
  return result
}
