// Draws end faces as a probe sees them, with known marks. Lengths are in µm from the fiber's centre.
import type { Grey } from '../../platform/grey'
import { createGrey, type Point, soften } from './pictures'
import { clamp } from './statistics'

export interface DrawnMark extends Point {
  kind: 'pit' | 'dust' | 'oil' | 'scratch'
  /** The greatest extent; of a scratch its width. */
  size: number
  /** Of a scratch. */
  length?: number
  /** The direction of a scratch, in radians; others get their outline by it. */
  turn?: number
  /** Share of the light that it takes away. Some scratches are brighter than the glass. */
  depth?: number
}

export interface DrawnFace {
  width: number
  height: number
  umPerPx: number
  /** Where the fiber's centre is in the picture, in pixels. */
  x: number
  y: number
  coreRadius: number
  /** Light, from 0 to 1. That of the core comes on top of the cladding's. */
  ferrule: number
  cladding: number
  core: number
  /** The dark gap round the cladding. */
  gap: number
  /** Share of the light that is lost in the corners. */
  falloff: number
  /** Standard deviation of the blur. */
  blur: number
  /** In shades: grain of the camera and of the ferrule. */
  noise: number
  grain: number
  marks: readonly DrawnMark[]
  seed: number
}

/** Repeatable random numbers from 0 to 1. */
export function createRandom(seed: number): () => number {
  let state = seed >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let bits = Math.imul(state ^ (state >>> 15), 1 | state)
    bits ^= bits + Math.imul(bits ^ (bits >>> 7), 61 | bits)
    return ((bits ^ (bits >>> 14)) >>> 0) / 2 ** 32
  }
}

/** Smooth noise from -1 to 1 with a grain of 1. */
function noiseAt(x: number, y: number, seed: number): number {
  const knot = (column: number, row: number) => {
    const mixed = Math.imul(column, 374761393) ^ Math.imul(row, 668265263) ^ Math.imul(seed, 40503)
    const bits = Math.imul(mixed ^ (mixed >>> 13), 1274126177)
    return ((bits ^ (bits >>> 16)) >>> 0) / 2 ** 31 - 1
  }
  const [column, row] = [Math.floor(x), Math.floor(y)]
  const ease = (share: number) => share * share * (3 - 2 * share)
  const [right, down] = [ease(x - column), ease(y - row)]
  const above = knot(column, row) * (1 - right) + knot(column + 1, row) * right
  const below = knot(column, row + 1) * (1 - right) + knot(column + 1, row + 1) * right
  return above * (1 - down) + below * down
}

/** The light that comes back from a clean face. */
function lightAt(face: DrawnFace, radius: number): number {
  const within = (edge: number) => clamp((edge - radius) / face.umPerPx + 0.5, 0, 1)
  const { ferrule, cladding, core, coreRadius, gap } = face
  const glue = ferrule + (0.5 * cladding - ferrule) * within(62.5 + gap)
  const glass = glue + (cladding - glue) * within(62.5)
  // Multimode cores are brightest in their middle.
  return glass + core * within(coreRadius) * (1 - 0.35 * Math.min(1, radius / coreRadius) ** 2)
}

/** How far a scratch covers a pixel so far along it and across. It bows, frays and fades at its ends. */
function coverByScratch(mark: DrawnMark, along: number, across: number, umPerPx: number): number {
  const half = mark.length! / 2
  const off = Math.abs(
    across - 0.03 * half * (1 - (along / half) ** 2) - 0.3 * noiseAt(along / 7, mark.x, 3),
  )
  const ends = clamp((half - Math.abs(along)) / (3 + 0.1 * half), 0, 1)
  const from = Math.max(off - umPerPx / 2, -mark.size / 2)
  const to = Math.min(off + umPerPx / 2, mark.size / 2)
  return ends * (0.85 + 0.3 * noiseAt(along / 4, mark.y, 5)) * clamp((to - from) / umPerPx, 0, 1)
}

/** The outline of other marks: how far it reaches in a direction. */
function radiusOf({ kind, size, turn = 0 }: DrawnMark, angle: number): number {
  const roughness = { pit: 0.03, oil: 0.1, dust: 0.18, scratch: 0 }[kind]
  const wave = (count: number) => Math.cos(count * angle + turn * (count + 1) * 1.7)
  // An odd wave moves a side out and the opposite one in, and leaves the extent as it is.
  return (size / 2) * (1 + roughness * (0.8 * wave(3) + 0.5 * wave(5)))
}

function coverAt(mark: DrawnMark, x: number, y: number, umPerPx: number): number {
  const { kind, turn = 0 } = mark
  if (kind === 'scratch') {
    const [cos, sin] = [Math.cos(turn), Math.sin(turn)]
    return coverByScratch(mark, x * cos + y * sin, y * cos - x * sin, umPerPx)
  }
  const edge = radiusOf(mark, Math.atan2(y, x)) - Math.hypot(x, y)
  if (kind === 'pit') return clamp(edge / umPerPx + 0.5, 0, 1)
  if (kind === 'dust')
    return clamp(edge / umPerPx + 0.5, 0, 1) * (0.85 + 0.3 * noiseAt(x / 2.5, y / 2.5, 11))
  return clamp(edge / 2.5 + 0.5, 0, 1) * (0.85 + 0.3 * noiseAt(x / 6, y / 6, 9))
}

/** Half the side of the square in which a mark can have pixels. */
const reachOf = ({ kind, size, length = 0 }: DrawnMark): number =>
  kind === 'scratch' ? length / 2 + 3 : 0.7 * size + 3

function drawMark({ data, width, height }: Grey, face: DrawnFace, mark: DrawnMark): void {
  const { umPerPx, x, y } = face
  const reach = reachOf(mark)
  const toPixel = (um: number, most: number) => clamp(Math.round(um), 0, most)
  const [left, right] = [-reach, reach].map(um => toPixel(x + (mark.x + um) / umPerPx, width))
  const [top, bottom] = [-reach, reach].map(um => toPixel(y + (mark.y + um) / umPerPx, height))
  for (let row = top!; row < bottom!; row++) {
    for (let column = left!; column < right!; column++) {
      const right = (column - x) * umPerPx - mark.x
      const down = (row - y) * umPerPx - mark.y
      data[row * width + column]! *= 1 - (mark.depth ?? 0.7) * coverAt(mark, right, down, umPerPx)
    }
  }
}

export function drawFace(face: DrawnFace): Pick<ImageData, 'width' | 'height' | 'data'> {
  const { width, height, umPerPx, seed } = face
  let light = createGrey(width, height)
  for (let p = 0; p < light.data.length; p++) {
    const [column, row] = [p % width, Math.floor(p / width)]
    const [x, y] = [(column - face.x) * umPerPx, (row - face.y) * umPerPx]
    const radius = Math.hypot(x, y)
    const grain = radius > 62.5 ? (face.grain / 255) * noiseAt(x, y, seed) : 0
    const aside = Math.hypot(column / width - 0.6, (row - 0.4 * height) / width)
    light.data[p] = lightAt(face, radius) * (1 + grain) * (1 - 2.4 * face.falloff * aside ** 2)
  }
  for (const mark of face.marks) drawMark(light, face, mark)
  // Each time adds half a square pixel of variance.
  for (let i = Math.round(2 * (face.blur / umPerPx) ** 2); i > 0; i--) light = soften(light)
  const random = createRandom(seed)
  const data = new Uint8ClampedArray(4 * width * height).fill(255)
  for (const [p, value] of light.data.entries()) {
    const noise = (random() + random() + random() - 1.5) * 2 * face.noise
    data.fill(255 * value + noise, 4 * p, 4 * p + 3)
  }
  return { width, height, data }
}

/** A clean end face in the middle of a good picture, but for the changes. */
export const cleanFace = (changes: Partial<DrawnFace> = {}): DrawnFace => ({
  width: 640,
  height: 480,
  umPerPx: 0.67,
  x: 320,
  y: 240,
  coreRadius: 4.3,
  ferrule: 0.72,
  cladding: 0.34,
  core: 0.05,
  gap: 0.6,
  falloff: 0.25,
  blur: 0.6,
  noise: 2,
  grain: 4,
  marks: [],
  seed: 1,
  ...changes,
})

/** Sizes and depths that can be seen, from and to. */
const seen = {
  pit: { size: [2, 7], depth: [0.4, 0.9] },
  dust: { size: [2.5, 16], depth: [0.4, 0.9] },
  oil: { size: [18, 45], depth: [0.15, 0.3] },
  scratch: { size: [1.5, 5], depth: [0.25, 0.6] },
} satisfies Record<DrawnMark['kind'], Record<'size' | 'depth', [number, number]>>

function scatter(between: (low: number, high: number) => number): DrawnMark[] {
  const place = (kind: DrawnMark['kind'], radius: number): DrawnMark => {
    const [angle, turn] = [between(0, 2 * Math.PI), between(0, 2 * Math.PI)]
    return {
      kind,
      x: radius * Math.cos(angle),
      y: radius * Math.sin(angle),
      size: between(...seen[kind].size),
      length: between(25, 140),
      turn,
      depth: between(...seen[kind].depth),
    }
  }
  const many = (most: number, make: () => DrawnMark) =>
    Array.from({ length: Math.floor(between(0, most + 1)) }, make)
  const kinds = ['pit', 'pit', 'dust', 'dust', 'scratch', 'scratch', 'oil'] as const
  return [
    ...many(3, () => place(kinds[Math.floor(between(0, 7))]!, 58 * Math.sqrt(between(0, 1)))),
    ...many(4, () => place('dust', between(80, 200))),
  ]
}

/** Any end face that a probe may send. */
export function randomFace(seed: number): DrawnFace {
  const random = createRandom(seed)
  const between = (low: number, high: number) => low + (high - low) * random()
  const isLarge = random() < 0.1
  const [width, height] = isLarge ? [1280, 960] : [640, 480]
  const coreRadius = [25, 31.25, 4.3, 4.3][Math.floor(4 * random())]!
  const light = random() < 0.2 ? between(0.35, 0.6) : between(0.75, 1.1)
  const isLit = random() < 0.2
  const least = coreRadius < 5 ? -0.01 : 0.02
  return cleanFace({
    width,
    height,
    coreRadius,
    umPerPx: between(330, 560) / width,
    x: width * between(0.38, 0.62),
    y: height * between(0.38, 0.62),
    ferrule: light * between(0.6, 0.8),
    cladding: light * between(0.2, 0.42),
    core: light * (isLit ? between(0.2, 0.5) : between(least, 0.06)),
    gap: between(0, 2),
    falloff: between(0.05, 0.45),
    blur: between(0.35, 1.1),
    noise: between(0.8, 4),
    grain: between(1, 7),
    marks: scatter(between),
    seed,
  })
}
