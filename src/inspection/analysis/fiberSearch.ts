// Finds the fiber in a small picture, to a pixel or two. Lengths are in pixels.
import type { Grey } from '../../platform/grey'
import { createGrey, directions, type Point, shadesRound, soften } from './pictures'
import { quantile } from './statistics'

export interface Circle extends Point {
  radius: number
}

/** Shares of the picture's width. */
const LEAST_RADIUS = 0.03
const GREATEST_RADIUS = 0.4

const CANDIDATES = 5

/** Counts how many lines along steep edges cross in each pixel. */
function countCrossings(grey: Grey): Grey {
  const { width, height, data } = soften(soften(grey))
  const slopes = createGrey(width, height).data
  for (let p = width + 1; p < data.length - width - 1; p++) {
    slopes[p] = Math.hypot(data[p + 1]! - data[p - 1]!, data[p + width]! - data[p - width]!)
  }
  const steep = Math.max(0.3, quantile(slopes, 0.93))
  const crossings = createGrey(width, height)
  for (let y = 3; y < height - 3; y++) {
    for (let x = 3; x < width - 3; x++) {
      const p = y * width + x
      if (slopes[p]! < steep) continue
      const stepX = (data[p + 1]! - data[p - 1]!) / slopes[p]!
      const stepY = (data[p + width]! - data[p - width]!) / slopes[p]!
      for (const way of [-1, 1]) {
        for (let r = LEAST_RADIUS * width; r < GREATEST_RADIUS * width; r++) {
          const column = Math.round(x + way * r * stepX)
          const row = Math.round(y + way * r * stepY)
          if (column < 0 || row < 0 || column >= width || row >= height) break
          crossings.data[row * width + column]!++
        }
      }
    }
  }
  return soften(soften(crossings))
}

/** The centres of round things, the clearest first. */
function findCentres(grey: Grey): Point[] {
  const { width, height, data } = countCrossings(grey)
  return Array.from({ length: CANDIDATES }, () => {
    const best = data.indexOf(data.reduce((most, count) => Math.max(most, count), 0))
    const [x, y] = [best % width, Math.floor(best / width)]
    for (let row = Math.max(0, y - 8); row < Math.min(height, y + 9); row++) {
      data.fill(0, row * width + Math.max(0, x - 8), row * width + Math.min(width, x + 9))
    }
    return { x, y }
  })
}

/** The circle round a centre on which most directions go from dark to bright, and by how much. */
function findRing(grey: Grey, centre: Point): Circle & { step: number } {
  const ways = directions(72)
  const reach = Math.floor(0.45 * grey.width)
  const rings = Array.from({ length: reach }, (_, radius) =>
    shadesRound(grey, centre, radius, ways),
  )
  const best = { ...centre, radius: 0, step: 0 }
  for (let radius = Math.max(3, Math.ceil(0.05 * grey.width)); radius < reach - 3; radius++) {
    const [inner, inside, outside, outer] = [-3, -1, 1, 3].map(off => rings[radius + off]!)
    const steps = inner!
      .map((shade, i) => (outside![i]! + outer![i]! - inside![i]! - shade) / 2)
      .filter(step => !Number.isNaN(step))
    if (steps.length < 0.4 * ways.length) break
    const step = quantile(steps, 0.4)
    if (step > best.step) Object.assign(best, { radius, step })
  }
  return best
}

/** The cladding of the fiber, which is darker than the ferrule. Of several fibers the one in the middle. */
export function findFiber(grey: Grey): Circle | undefined {
  const rings = findCentres(grey).map(centre => findRing(grey, centre))
  const clearest = Math.max(...rings.map(({ step }) => step))
  if (clearest < 3) return undefined
  const toMiddle = ({ x, y }: Point) => Math.hypot(x - grey.width / 2, y - grey.height / 2)
  return rings
    .filter(({ step }) => step > 0.8 * clearest)
    .reduce((a, b) => (toMiddle(b) < toMiddle(a) ? b : a))
}
