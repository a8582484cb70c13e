// What is done with whole pictures, and round points in them.
import type { Grey } from '../../platform/grey'

export const createGrey = (width: number, height: number): Grey => ({
  width,
  height,
  data: new Float32Array(width * height),
})

/** Also between pixels. NaN outside the picture. */
export function shadeAt({ width, height, data }: Grey, x: number, y: number): number {
  const column = Math.floor(x)
  const row = Math.floor(y)
  if (column < 0 || row < 0 || column >= width - 1 || row >= height - 1) return Number.NaN
  const p = row * width + column
  const right = x - column
  const above = data[p]! + right * (data[p + 1]! - data[p]!)
  const below = data[p + width]! + right * (data[p + width + 1]! - data[p + width]!)
  return above + (y - row) * (below - above)
}

export interface Point {
  x: number
  y: number
}

/** So many directions, evenly all round, as steps of length 1. */
export const directions = (count: number): Point[] =>
  Array.from({ length: count }, (_, i) => {
    const angle = (i / count) * 2 * Math.PI
    return { x: Math.cos(angle), y: Math.sin(angle) }
  })

/** The shades on a circle, one for each direction. */
export function shadesRound(
  grey: Grey,
  { x, y }: Point,
  radius: number,
  ways: readonly Point[],
): Float32Array {
  const shades = new Float32Array(ways.length)
  for (let i = 0; i < ways.length; i++) {
    shades[i] = shadeAt(grey, x + radius * ways[i]!.x, y + radius * ways[i]!.y)
  }
  return shades
}

/** Each pixel is the mean of a square so many pixels wide. */
export function shrink({ width, height, data }: Grey, by: number): Grey {
  const small = createGrey(Math.floor(width / by), Math.floor(height / by))
  for (let y = 0; y < small.height * by; y++) {
    const row = Math.floor(y / by) * small.width
    for (let x = 0; x < small.width * by; x++) {
      small.data[row + Math.floor(x / by)]! += data[y * width + x]! / (by * by)
    }
  }
  return small
}

/** A pixel counts twice, its neighbours once. */
export function soften({ width, height, data }: Grey): Grey {
  const pass = (from: Float32Array, step: number) => {
    const to = from.slice()
    for (let p = step; p < from.length - step; p++) {
      to[p] = (from[p - step]! + 2 * from[p]! + from[p + step]!) / 4
    }
    return to
  }
  return { width, height, data: pass(pass(data, 1), width) }
}

/** Each pixel becomes the mean of the square that reaches so many pixels from it. */
export function average({ width, height, data }: Grey, reach: number): Grey {
  const pass = (from: Float32Array, lines: number, line: number, length: number, step: number) => {
    const to = new Float32Array(from.length)
    for (let first = 0; first < lines * line; first += line) {
      let sum = 0
      for (let i = -reach; i < length; i++) {
        if (i + reach < length) sum += from[first + (i + reach) * step]!
        if (i > reach) sum -= from[first + (i - reach - 1) * step]!
        if (i >= 0) to[first + i * step] = sum / (2 * reach + 1)
      }
    }
    return to
  }
  const rows = pass(data, height, width, width, 1)
  return { width, height, data: pass(rows, width, 1, height, width) }
}
