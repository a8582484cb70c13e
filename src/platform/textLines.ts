// Finds lines of print in a photo and straightens them. A recogniser hardly reads any label in a whole
// photo, and most of them this way.
import { type Grey, toGrey } from './grey'

/** Pixels. Of the picture in which lines are sought, and of the letters that are read. */
const SOUGHT_WIDTH = 640
const LETTER_HEIGHT = 36
const BORDER = 24
/** Lines that are read; a photo of one label has few others. */
const MOST_LINES = 4

function createCanvas(width: number, height: number): OffscreenCanvasRenderingContext2D {
  const canvas = new OffscreenCanvas(Math.ceil(width), Math.ceil(height))
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  context.imageSmoothingQuality = 'high'
  return context
}

function resize(photo: OffscreenCanvas, width: number): OffscreenCanvasRenderingContext2D {
  const context = createCanvas(width, (width * photo.height) / photo.width)
  context.drawImage(photo, 0, 0, context.canvas.width, context.canvas.height)
  return context
}

function readGrey(context: OffscreenCanvasRenderingContext2D): Grey {
  const { width, height } = context.canvas
  return toGrey(context.getImageData(0, 0, width, height))
}

// Marks

/** Pixels that hang together, such as a letter. */
interface Mark {
  pixels: number[]
  left: number
  right: number
  top: number
  bottom: number
  /** How much it stands out. */
  depth: number
}

/** What stands out by more than `least`, but for what runs out of the picture. */
function findMarks({ width, height, data }: Grey, least: number): Mark[] {
  const isSeen = new Uint8Array(data.length)
  const marks: Mark[] = []
  for (let start = 0; start < data.length; start++) {
    if (isSeen[start] || data[start]! <= least) continue
    const pixels = [start]
    const mark = { pixels, left: width, right: 0, top: height, bottom: 0, depth: 0 }
    isSeen[start] = 1
    // The list grows while it is gone through.
    for (const pixel of pixels) {
      const x = pixel % width
      const y = (pixel - x) / width
      mark.left = Math.min(mark.left, x)
      mark.right = Math.max(mark.right, x)
      mark.top = Math.min(mark.top, y)
      mark.bottom = Math.max(mark.bottom, y)
      mark.depth += data[pixel]!
      if (x === 0 || y === 0 || x === width - 1 || y === height - 1) continue
      for (const row of [pixel - width, pixel, pixel + width]) {
        for (const next of [row - 1, row, row + 1]) {
          if (isSeen[next] || data[next]! <= least) continue
          isSeen[next] = 1
          pixels.push(next)
        }
      }
    }
    mark.depth /= pixels.length
    const isWhole =
      mark.left > 0 && mark.top > 0 && mark.right < width - 1 && mark.bottom < height - 1
    if (isWhole) marks.push(mark)
  }
  return marks
}

// Lines

const heightOf = ({ top, bottom }: Mark): number => bottom - top + 1
const widthOf = ({ left, right }: Mark): number => right - left + 1
const centreOf = ({ left, right, top, bottom }: Mark) => ({
  x: (left + right) / 2,
  y: (top + bottom) / 2,
})

function isLetter(mark: Mark): boolean {
  const [width, height] = [widthOf(mark), heightOf(mark)]
  return height >= 9 && width < 2.2 * height && mark.pixels.length > 0.12 * width * height
}

/** Whether a mark goes on with the line that ends in another one. A hyphen or a blank may lie between. */
function follows(last: Mark, mark: Mark): boolean {
  const heights = [heightOf(last), heightOf(mark)]
  const height = Math.max(...heights)
  const [from, to] = [centreOf(last), centreOf(mark)]
  return (
    Math.min(...heights) > 0.6 * height &&
    Math.min(last.depth, mark.depth) > 0.5 * Math.max(last.depth, mark.depth) &&
    mark.left - last.right < 1.8 * height &&
    mark.left > last.left + 0.3 * widthOf(last) &&
    Math.abs(to.y - from.y) < 0.25 * height + 0.62 * (to.x - from.x)
  )
}

function findLines(marks: readonly Mark[]): Mark[][] {
  const lines: Mark[][] = []
  for (const mark of marks.filter(isLetter).sort((a, b) => a.left - b.left)) {
    const line = lines.find(letters => follows(letters.at(-1)!, mark))
    if (line) line.push(mark)
    else lines.push([mark])
  }
  return lines.filter(({ length }) => length > 1)
}

/** A box around a line, turned with it. Lengths count from its centre, along the line and across. */
interface Frame {
  centre: { x: number; y: number }
  angle: number
  along: [from: number, to: number]
  across: [from: number, to: number]
  letterHeight: number
  isLight: boolean
  /** How likely it is what the photo was taken for. */
  weight: number
}

const sum = (values: readonly number[]): number => values.reduce((total, value) => total + value, 0)
const mean = (values: readonly number[]): number => sum(values) / values.length

function frameOf(letters: readonly Mark[], isLight: boolean): Frame {
  const centres = letters.map(centreOf)
  const centre = { x: mean(centres.map(({ x }) => x)), y: mean(centres.map(({ y }) => y)) }
  const away = centres.map(({ x, y }) => ({ x: x - centre.x, y: y - centre.y }))
  const angle = Math.atan2(sum(away.map(({ x, y }) => x * y)), sum(away.map(({ x }) => x * x)))
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  const along = away.map(({ x, y }) => x * cos + y * sin)
  const across = away.map(({ x, y }) => y * cos - x * sin)
  const range = (middles: readonly number[], sizes: readonly number[]): [number, number] => [
    Math.min(...middles.map((middle, i) => middle - sizes[i]! / 2)),
    Math.max(...middles.map((middle, i) => middle + sizes[i]! / 2)),
  ]
  const heights = letters.map(heightOf)
  const letterHeight = heights.toSorted((a, b) => a - b)[heights.length >> 1]!
  return {
    centre,
    angle,
    along: range(along, letters.map(widthOf)),
    across: range(across, heights),
    letterHeight,
    isLight,
    weight: letterHeight * Math.min(letters.length, 12),
  }
}

/** Such as the holes of zeros, which stand in a line too. */
function liesIn({ centre }: Frame, { centre: other, angle, along, across }: Frame): boolean {
  const [x, y] = [centre.x - other.x, centre.y - other.y]
  const place = x * Math.cos(angle) + y * Math.sin(angle)
  const height = y * Math.cos(angle) - x * Math.sin(angle)
  return place > along[0] && place < along[1] && height > across[0] && height < across[1]
}

// Strips

/** The line alone, level and of one size. */
function straighten(photo: OffscreenCanvas, frame: Frame): Grey {
  const { centre, angle, along, across, letterHeight } = frame
  const scale = LETTER_HEIGHT / letterHeight
  const left = along[0] - 0.12 * letterHeight
  const top = across[0] - 0.3 * letterHeight
  const width = along[1] + 0.12 * letterHeight - left
  const height = across[1] + 0.3 * letterHeight - top
  const context = createCanvas(width * scale, height * scale)
  context.scale(scale, scale)
  context.translate(-left, -top)
  context.rotate(-angle)
  context.translate(-centre.x, -centre.y)
  context.drawImage(photo, 0, 0, SOUGHT_WIDTH, (SOUGHT_WIDTH * photo.height) / photo.width)
  return readGrey(context)
}

/** Black letters on white, without what else was in the strip, such as an edge of the label. */
function clean({ width, height, data }: Grey, isLight: boolean): Grey {
  const sorted = data.toSorted()
  const [dark, light] = [0.05, 0.9].map(part => sorted[Math.floor(part * sorted.length)]!)
  const [ink, paper] = isLight ? [light!, dark!] : [dark!, light!]
  const depth = data.map(value => Math.min(1, Math.max(0, (value - paper) / (ink - paper || 1))))
  const row = width + 2 * BORDER
  const cleaned = new Float32Array(row * (height + 2 * BORDER)).fill(255)
  for (const { pixels } of findMarks({ width, height, data: depth }, 0.5)) {
    if (pixels.length < 30) continue
    for (const pixel of pixels) {
      const x = pixel % width
      const y = (pixel - x) / width
      // Letters have soft edges.
      for (let near = y - 2; near <= y + 2; near++) {
        for (let beside = x - 2; beside <= x + 2; beside++) {
          const place = (near + BORDER) * row + beside + BORDER
          cleaned[place] = 255 * (1 - (depth[near * width + beside] ?? 0))
        }
      }
    }
  }
  return { width: row, height: height + 2 * BORDER, data: cleaned }
}

/** The lines of print in a photo, the most likely first, each as a picture that can be read. */
export function cutLines(image: ImageData): Grey[] {
  const context = createCanvas(image.width, image.height)
  context.putImageData(image, 0, 0)
  const photo = context.canvas
  const small = readGrey(resize(photo, SOUGHT_WIDTH))
  const around = readGrey(resize(resize(photo, 20).canvas, SOUGHT_WIDTH))
  const depth = small.data.map((value, i) => around.data[i]! - value)
  const contrast = depth.reduce((most, value) => Math.max(most, Math.abs(value)), 1)
  const lines = [false, true].flatMap(isLight => {
    const data = isLight ? depth.map(value => -value) : depth
    const marks = findMarks({ ...small, data }, 0.2 * contrast)
    return findLines(marks).map(letters => frameOf(letters, isLight))
  })
  return lines
    .sort((a, b) => b.weight - a.weight)
    .filter((frame, i, all) => !all.slice(0, i).some(other => liesIn(frame, other)))
    .slice(0, MOST_LINES)
    .map(frame => clean(straighten(photo, frame), frame.isLight))
}
