// Finds whatever stands out on the end face, each thing as its pixels.
import type { Grey } from '../../platform/grey'
import type { Contrast } from './contrast'
import { average, createGrey, type Point, soften } from './pictures'
import { spreadOf } from './statistics'
import { distanceOf, placeOf, SCALE, SIDE } from './surface'

/** Lengths are in µm. */
export interface Blot {
  pixels: readonly number[]
  /** Its greatest extent. */
  length: number
  /** Its mean width along that. */
  width: number
  /** Its extent across that. */
  across: number
  /** The direction of its greatest extent, in radians. */
  turn: number
}

export function centreOf(pixels: readonly number[]): Point {
  const places = pixels.map(placeOf)
  const mean = (values: readonly number[]) => values.reduce((a, b) => a + b, 0) / values.length
  return { x: mean(places.map(({ x }) => x)), y: mean(places.map(({ y }) => y)) }
}

export function shapeOf(pixels: readonly number[]): Blot {
  const centre = centreOf(pixels)
  const offsets = pixels.map(placeOf).map(({ x, y }) => ({ x: x - centre.x, y: y - centre.y }))
  const sum = (of: (offset: Point) => number) => offsets.reduce((all, it) => all + of(it), 0)
  const turn =
    Math.atan2(
      2 * sum(({ x, y }) => x * y),
      sum(({ x, y }) => x * x - y * y),
    ) / 2
  const extents = Array.from({ length: 16 }, (_, i) => {
    const [cos, sin] = [Math.cos(turn + (i / 16) * Math.PI), Math.sin(turn + (i / 16) * Math.PI)]
    let [least, greatest] = [0, 0]
    for (const { x, y } of offsets) {
      least = Math.min(least, x * cos + y * sin)
      greatest = Math.max(greatest, x * cos + y * sin)
    }
    return greatest - least + SCALE
  })
  const length = Math.max(...extents)
  const width = (pixels.length * SCALE ** 2) / length
  return { pixels, length, width, across: extents[8]!, turn }
}

const besides = (pixel: number): number[] => [pixel - 1, pixel + 1, pixel - SIDE, pixel + SIDE]

/** Adds neighbours and theirs, in so many steps at most. */
function grow(
  pixels: readonly number[],
  joins: (next: number, pixel: number) => boolean,
  steps = Number.POSITIVE_INFINITY,
): number[] {
  const grown = new Set(pixels)
  let border = pixels
  for (let step = 0; border.length > 0 && step < steps; step++) {
    const next: number[] = []
    for (const pixel of border) {
      for (const beside of besides(pixel)) {
        if (grown.has(beside) || !joins(beside, pixel)) continue
        grown.add(beside)
        next.push(beside)
      }
    }
    border = next
  }
  return [...grown]
}

/** Pieces less than 2 µm apart are one mark: a bubble is a dark ring with a bright middle. */
function unite(blots: readonly Blot[]): Blot[] {
  const isPiece = ({ pixels, length, width }: Blot) => {
    const { x, y } = centreOf(pixels)
    // Worn edges and lines stay as they are.
    return Math.hypot(x, y) < 55 && length < 5 * width
  }
  const united: Blot[] = []
  for (const blot of blots.filter(isPiece)) {
    const near = new Set(grow(blot.pixels, () => true, 2 / SCALE + 1))
    const touching = united.filter(({ pixels }) => pixels.some(pixel => near.has(pixel)))
    for (const other of touching) united.splice(united.indexOf(other), 1)
    const parts = [blot, ...touching]
    united.push(parts.length > 1 ? shapeOf(parts.flatMap(({ pixels }) => pixels)) : blot)
  }
  return [...blots.filter(blot => !isPiece(blot)), ...united]
}

/** The usual odds of what is not 0, from a sample. */
const usualOf = ({ data }: Grey): number =>
  spreadOf(data.filter((it, p) => it !== 0 && p % 11 === 0))

/** Pixels from which marks can be grown, the deepest first. */
function findSeeds({ depth, odds }: Contrast, leastDepth: number): number[] {
  // Blur spreads each real mark over several pixels; noise stands alone.
  const even = soften(odds)
  const usual = usualOf(even)
  const seeds: number[] = []
  for (let p = 0; p < even.data.length; p++) {
    const standsOut = Math.abs(even.data[p]!) > 7 * usual && Math.abs(odds.data[p]!) > 5
    if (standsOut && Math.abs(depth.data[p]!) > leastDepth) seeds.push(p)
  }
  return seeds.sort((a, b) => Math.abs(depth.data[b]!) - Math.abs(depth.data[a]!))
}

/** The mark round its deepest pixel. `blur` in µm. */
function outline({ depth, odds }: Contrast, seed: number, blur: number): Blot {
  const deepest = depth.data[seed]!
  const reaches = (share: number) => (next: number) =>
    Math.abs(odds.data[next]!) > 2.5 && depth.data[next]! / deepest > share
  const half = shapeOf(grow([seed], reaches(0.5)))
  // Dirt has dark rims and pale middles: drawn at a lower depth it grows by more than its blur.
  const whole = shapeOf(grow(half.pixels, reaches(0.25)))
  const growth = Math.max(whole.length - half.length, whole.across - half.across)
  if (growth < 0.57 * blur + 1 || whole.length > 5 * whole.width) return half
  return { ...whole, length: whole.length - 0.57 * blur }
}

/** µm round a mark in which lens and camera draw halos, and in which its last traces may pass for lines. */
const HALO = 3.5
const TRACES = 2

/** Answers the marks and takes them out of `odds`, with all that they leave round them. */
function takeBlots({ depth, odds }: Contrast, leastDepth: number, blur: number): Blot[] {
  const clear = (pixel: number, reach: number, isMeant = (_: number) => true) => {
    const far = reach / SCALE
    for (let row = -far; row <= far; row++) {
      for (let near = pixel + row * SIDE - far; near <= pixel + row * SIDE + far; near++) {
        if (isMeant(near)) odds.data[near] = 0
      }
    }
  }
  const blots: Blot[] = []
  const rims: number[] = []
  for (const seed of findSeeds({ depth, odds }, leastDepth)) {
    if (odds.data[seed] === 0) continue
    const blot = outline({ depth, odds }, seed, blur)
    blots.push(blot)
    // The blurred rim belongs to it, as far as it fades.
    const fades = (next: number, pixel: number) =>
      Math.abs(odds.data[next]!) > 2.5 &&
      Math.abs(depth.data[next]!) < 1.05 * Math.abs(depth.data[pixel]!)
    const rim = grow(blot.pixels, fades, 3 / SCALE)
    for (const pixel of rim) for (const p of [pixel, ...besides(pixel)]) odds.data[p] = 0
    rims.push(...rim)
    const isHalo = (p: number) => {
      const share = depth.data[p]! / depth.data[seed]!
      return share < 0 && share > -0.6
    }
    for (const pixel of blot.pixels) clear(pixel, HALO, isHalo)
  }
  for (const pixel of rims) clear(pixel, TRACES)
  return unite(blots)
}

/** Pixels from the middle of a square to its side. */
const SQUARE = 4

/** How far whole squares stand out, with others beside and above or below them: traces of scratches have none. */
function findPale(odds: Grey): Grey {
  const { data } = average(odds, SQUARE)
  const pale = createGrey(SIDE, SIDE)
  const [right, down] = [2 * SQUARE + 1, (2 * SQUARE + 1) * SIDE]
  for (let p = 0; p < data.length; p++) {
    if (distanceOf(p) > 59) continue
    const [here, left, above] = [data[p]!, data[p - right]!, data[p - down]!]
    const [beside, below] = [data[p + right]!, data[p + down]!]
    const dark = Math.max(here, Math.min(left, beside), Math.min(above, below))
    const bright = Math.min(here, Math.max(left, beside), Math.max(above, below))
    pale.data[p] = dark < 0 ? dark : Math.max(0, bright)
  }
  return pale
}

/** Films of oil are too pale for single pixels to tell, but not for means over squares. */
function findFilms({ depth, odds }: Contrast, leastDepth: number, blur: number): Blot[] {
  const pale = findPale(odds)
  const usual = usualOf(pale)
  const ground = {
    depth: average(depth, SQUARE),
    odds: { ...pale, data: pale.data.map(it => it / usual) },
  }
  return takeBlots(ground, leastDepth, blur).filter(({ width }) => width > 6)
}

/** `blur` in µm. Leaves only what is too faint for it in the odds. */
export function findBlots(contrast: Contrast, glass: number, blur: number): Blot[] {
  // A share of the light there, but at least a few shades.
  const marks = takeBlots(contrast, Math.max(0.07, 4 / glass), blur)
  return [...marks, ...findFilms(contrast, Math.max(0.05, 2 / glass), blur)]
}
