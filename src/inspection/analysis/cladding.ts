// The outline of the cladding, to a fraction of a pixel. Lengths are in pixels.
import type { Grey } from '../../platform/grey'
import type { Circle } from './fiberSearch'
import { directions, type Point, shadeAt, shadesRound } from './pictures'
import { clamp, fitCurves, halfHeights, median, trust } from './statistics'

const rays = directions(240)

interface Outline extends Circle {
  /** Share of the directions in which the edge lies on the circle. */
  wholeness: number
}

/** The steepest rise from dark to bright on a ray, near the circle. */
function findRise(grey: Grey, { x, y, radius }: Circle, ray: Point, reach: number) {
  const half = clamp(0.012 * radius, 1, 3)
  const shade = (r: number) => shadeAt(grey, x + r * ray.x, y + r * ray.y)
  const rise = (r: number) => shade(r + half) - shade(r - half)
  let best = { radius: Number.NaN, step: 0 }
  for (let r = radius - reach; r <= radius + reach; r += 0.5) {
    const step = rise(r)
    if (step > best.step) best = { radius: r, step }
  }
  const [before, after] = [rise(best.radius - 0.5), rise(best.radius + 0.5)]
  const bend = 2 * best.step - before - after
  const off = clamp((0.25 * (after - before)) / (bend || 1), -0.5, 0.5)
  return { ray, radius: best.radius + off, step: best.step }
}

/** The circle through most of the points; these count from its present centre. */
function fitCircle(points: readonly Point[], { x, y, radius }: Circle): Outline {
  const curves = [
    Float64Array.from(points, point => point.x),
    Float64Array.from(points, point => point.y),
    Float64Array.from(points, () => 1),
  ]
  const squares = Float64Array.from(points, point => point.x ** 2 + point.y ** 2)
  let weights: ArrayLike<number> = new Float32Array(points.length).fill(1)
  let circle: Outline = { x, y, radius, wholeness: 0 }
  for (let round = 0; round < 8; round++) {
    const [twiceX = 0, twiceY = 0, rest = 0] = fitCurves(curves, squares, weights)
    const [dx, dy] = [twiceX / 2, twiceY / 2]
    const r = Math.sqrt(Math.max(1, rest + dx * dx + dy * dy))
    const off = Float32Array.from(points, point => Math.hypot(point.x - dx, point.y - dy) - r)
    weights = trust(off, 0.15)
    const isOn = (distance: number) => Math.abs(distance) < Math.max(1, 0.012 * r)
    circle = { x: x + dx, y: y + dy, radius: r, wholeness: off.filter(isOn).length / rays.length }
  }
  return circle
}

/** Follows the edge near a circle, ever closer. */
export function outlineCladding(grey: Grey, start: Circle): Outline {
  let circle: Outline = { ...start, wholeness: 0 }
  for (const share of [0.16, 0.08, 0.05]) {
    const reach = Math.max(5, share * circle.radius)
    const rises = rays
      .map(ray => findRise(grey, circle, ray, reach))
      .filter(({ radius }) => !Number.isNaN(radius))
    const enough = 0.35 * median(Float32Array.from(rises, ({ step }) => step))
    const points = rises
      .filter(({ step }) => step > enough)
      .map(({ ray, radius }) => ({ x: radius * ray.x, y: radius * ray.y }))
    circle = fitCircle(points, circle)
  }
  return circle
}

const STEP = 0.25

/** How wide blur makes the edge of the cladding, and the dark gap that may lie between it and the ferrule. */
export function measureEdge(grey: Grey, circle: Circle): { blur: number; gap: number } {
  const { radius } = circle
  const first = 0.85 * radius
  const ways = directions(120)
  const profile = Float32Array.from({ length: Math.floor((0.27 * radius) / STEP) }, (_, k) =>
    median(shadesRound(grey, circle, first + k * STEP, ways).filter(shade => !Number.isNaN(shade))),
  )
  const rises = profile.map((shade, k) => (profile[k + 2] ?? shade) - (profile[k - 2] ?? shade))
  const highest = (values: Float32Array, isMeant: (k: number) => boolean = () => true) =>
    values.reduce((best, value, k) => (value > values[best]! && isMeant(k) ? k : best), 0)
  const edge = highest(rises, k => Math.abs(first + k * STEP - radius) < 0.06 * radius)
  const { from, to } = halfHeights(rises, edge)
  const blur = (to - from) * STEP

  const inside = median(profile.subarray(0, Math.floor((0.07 * radius) / STEP)))
  const outside = median(profile.subarray(-Math.floor((0.05 * radius) / STEP)))
  const dips = profile.subarray(0, edge + 1).map(shade => inside - shade)
  const darkest = highest(dips)
  if (dips[darkest]! <= 0.08 * (outside - inside)) return { blur, gap: 0 }
  const width = (edge - halfHeights(dips, darkest).from) * STEP
  return { blur, gap: Math.min(0.04 * radius, Math.sqrt(Math.max(0, width ** 2 - blur ** 2))) }
}
