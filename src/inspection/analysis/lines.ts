// Finds straight scratches that are too faint for their pixels to stand out: what counts is the sum along them.
import type { Grey } from '../../platform/grey'
import { createGrey, type Point, shadeAt, shrink } from './pictures'
import { clamp, halfHeights, spreadOf } from './statistics'
import { MIDDLE, SCALE } from './surface'

/** In µm, from the fiber's centre to its middle. */
export interface Line extends Point {
  /** Its direction, in radians. */
  turn: number
  length: number
}

/** µm, which are pixels here. */
const REACH = 62
const SIZE = 2 * REACH + 1
const SPAN = 18

const DIRECTIONS = 24

/** Sums over a span along one direction, row by row. */
function sumAlong(odds: Grey, cos: number, sin: number): Grey {
  const sums = createGrey(SIZE, SIZE)
  const centre = (MIDDLE - 0.5) / 2
  const line = new Float32Array(SIZE + SPAN)
  for (let row = 0; row < SIZE; row++) {
    const across = row - REACH
    const end = Math.floor(Math.sqrt(REACH ** 2 - across ** 2))
    line.fill(0)
    for (let along = -end; along <= end; along++) {
      const x = centre + along * cos - across * sin
      const y = centre + along * sin + across * cos
      // No single pixel makes a line.
      line[along + REACH + SPAN] = clamp(shadeAt(odds, x, y), -4, 4)
    }
    let sum = 0
    for (let i = 0; i < SIZE; i++) {
      sum += line[i + SPAN]! - line[i]!
      if (i >= SPAN / 2) sums.data[row * SIZE + i - SPAN / 2] = sum
    }
  }
  return sums
}

/** A line is alone: what lies beside it, two and three rows away, is taken off. */
function compareRows({ data }: Grey): Float32Array {
  const rest = new Float32Array(data.length)
  for (let p = 3 * SIZE; p < data.length - 3 * SIZE; p++) {
    const next = data[p - SIZE]! + data[p + SIZE]!
    const besides =
      data[p - 3 * SIZE]! + data[p - 2 * SIZE]! + data[p + 2 * SIZE]! + data[p + 3 * SIZE]!
    rest[p] = data[p]! + next / 4 - 0.375 * besides
  }
  return rest
}

function findInDirection(odds: Grey, turn: number): (Line & { strength: number })[] {
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)]
  const rest = compareRows(sumAlong(odds, cos, sin))
  const usual = Math.max(2, spreadOf(rest.filter((value, p) => value !== 0 && p % 5 === 0)))
  const lines: (Line & { strength: number })[] = []
  for (let start = 0; start < rest.length; start++) {
    const rowEnd = start - (start % SIZE) + SIZE
    let end = start
    let strength = 0
    while (end < rowEnd && Math.abs(rest[end]!) > 7 * usual) {
      strength += Math.abs(rest[end++]!) / usual
    }
    if (end === start) continue
    const along = (start + end - 1) / 2 - (rowEnd - SIZE) - REACH
    const across = rowEnd / SIZE - 1 - REACH
    lines.push({
      x: along * cos - across * sin,
      y: along * sin + across * cos,
      turn,
      length: end - start + SPAN / 2,
      strength,
    })
    start = end
  }
  return lines
}

/** Whether most of a line lies beside another one. */
function isSame(line: Line, other: Line): boolean {
  const [cos, sin] = [Math.cos(other.turn), Math.sin(other.turn)]
  const near = [-0.4, 0, 0.4].filter(share => {
    const x = line.x + share * line.length * Math.cos(line.turn) - other.x
    const y = line.y + share * line.length * Math.sin(line.turn) - other.y
    return Math.abs(y * cos - x * sin) < 6 && Math.abs(x * cos + y * sin) < other.length / 2 + 9
  })
  return near.length > 1
}

export function findLines(odds: Grey): Line[] {
  const rough = shrink(odds, 2)
  const found = Array.from({ length: DIRECTIONS }, (_, i) =>
    findInDirection(rough, (i / DIRECTIONS) * Math.PI),
  )
  const lines: Line[] = []
  // A line answers in neighbouring directions and rows too.
  for (const line of found.flat().sort((a, b) => b.strength - a.strength)) {
    if (!lines.some(other => isSame(line, other))) lines.push(line)
  }
  return lines
}

/** Means along the line, at every quarter µm across it. The line is in the middle. */
function profileAcross(depth: Grey, { x, y, length }: Line, turn: number): Float32Array {
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)]
  const half = length / 2 / SCALE
  return Float32Array.from({ length: 41 }, (_, k) => {
    const across = (k - 20) / 2
    let sum = 0
    for (let along = -half; along <= half; along++) {
      sum += shadeAt(
        depth,
        MIDDLE + x / SCALE + along * cos - across * sin,
        MIDDLE + y / SCALE + along * sin + across * cos,
      )
    }
    return sum / (2 * half + 1)
  })
}

/** The depth of a line, its width there at half that, in µm, and its exact direction. */
export function measureAcross(
  depth: Grey,
  line: Line,
): { depth: number; width: number; turn: number } {
  const measured = [-2, -1, 0, 1, 2].map(step => {
    const turn = line.turn + (step * Math.PI) / 96
    const profile = profileAcross(depth, line, turn)
    let top = 12
    for (let k = 12; k <= 28; k++) if (Math.abs(profile[k]!) > Math.abs(profile[top]!)) top = k
    const { from, to } = halfHeights(
      profile.map(value => value * Math.sign(profile[top]!)),
      top,
    )
    return { depth: Math.abs(profile[top]!), width: ((to - from) / 2) * SCALE, turn }
  })
  return measured.reduce((best, one) => (one.depth > best.depth ? one : best))
}
