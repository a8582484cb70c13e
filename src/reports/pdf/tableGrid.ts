import { type Color, readColor } from './colors'
import type { Drawing } from './drawing'
import { shorts } from './numbers'

interface Rule {
  color: Color
  width: number
  isAcross: boolean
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
  private readonly rules = new Map<string, Rule>()

  add(
    style: CSSStyleDeclaration,
    box: Record<'left' | 'right' | 'top' | 'bottom', number>,
    zoom: number,
  ) {
    for (const [side, from, to, at] of SIDES) {
      const width = Number.parseFloat(style[`border${side}Width`]) * zoom
      if (!(width > 0)) continue
      const css = style[`border${side}Color`]
      const color = readColor(css)
      if (!color) continue
      const isAcross = at === 'top' || at === 'bottom'
      const key = `${css} ${width} ${isAcross} ${Math.round(box[at])}`
      let rule = this.rules.get(key)
      if (!rule) {
        rule = { color, width, isAcross, at: box[at], parts: [] }
        this.rules.set(key, rule)
      }
      // Half a line more, so that corners close.
      rule.parts.push([box[from] - width / 2, box[to] + width / 2])
    }
  }

  draw(drawing: Drawing): void {
    const pens = new Map<string, { color: Color; width: number; lines: string[] }>()
    for (const { color, width, isAcross, at, parts } of this.rules.values()) {
      const key = `${color.rgb} ${width}`
      const pen = pens.get(key) ?? { color, width, lines: [] }
      pens.set(key, pen)
      for (const [from, to] of joined(parts)) {
        const ends = isAcross ? [from, at, to, at] : [at, from, at, to]
        pen.lines.push(`${shorts(ends[0]!, ends[1]!)} m ${shorts(ends[2]!, ends[3]!)} l`)
      }
    }
    for (const { color, width, lines } of pens.values()) {
      drawing.stroke(lines.join(' '), color, width)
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
