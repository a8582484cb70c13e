// What a picture of a cable is made of. Lengths are in drawing units, the origin is top left.

interface Rect {
  x: number
  y: number
  width: number
  height: number
  fill?: string
  stroke?: string
  strokeWidth?: number
  rx?: number
}

interface Shape {
  fill: string
  stroke: string
  strokeWidth: number
  /** Drawn without distortion when the picture is stretched. */
  renderLayer?: 'fixedAspect'
}
export interface Polygon extends Shape {
  points: string
}
export interface Path extends Shape {
  d: string
}

export interface Line {
  x1: number
  y1: number
  x2: number
  y2: number
  color: string
  width: number
  /** Stripe pattern; only wires have one. */
  dash?: string
}
export interface Wire extends Line {
  accessibilityLabel: string
}
export interface Connector extends Line {
  id: string
}

/** A bar with a dot on each wire that is shorted. */
interface ShortMarker {
  x: number
  lineStartY: number
  lineEndY: number
  circleYs: number[]
}

type Anchor = 'start' | 'middle' | 'end'

export interface PictureText {
  x: number
  y: number
  text: string
  size: number
  anchor?: Anchor
  baseline?: 'middle'
  color: string
  weight: 'bold'
  /** The line of a split pair, which blinks on screen in place of the word. */
  lineConfig?: Line
}

export interface PinLabel {
  x: number
  y: number
  text: string
  anchor: Anchor
  size: number
  weight: 'bold'
  /** The wire's colour, or "1" or "0" for a connected or open shield. */
  metaData: string
}

/** The bar above the wires. Reports draw it from its parts; a screen writes it larger. */
export interface Heading {
  /** Empty where no verdict is given. */
  verdict: string
  remote: string
  isGood: boolean
  /** Of its bar in the drawing. */
  height: number
}

export interface DrawingState {
  rects: Rect[]
  polygons: Polygon[]
  paths: Path[]
  wires: Wire[]
  shorts: ShortMarker[]
  texts: PictureText[]
  labels: PinLabel[]
  connectors: Connector[]
}

export interface WireMapModel extends DrawingState {
  heading: Heading
  shieldLine?: Line
  width: number
  height: number
  scale: number
  clipRadius: number
  renderMode: 'wiremap' | 'highVoltage'
  /** The box of the warning sign. */
  fixedAspectBounds?: { minX: number; maxX: number; minY: number; maxY: number }
}

export const createState = (): DrawingState => ({
  rects: [],
  polygons: [],
  paths: [],
  wires: [],
  shorts: [],
  texts: [],
  labels: [],
  connectors: [],
})

const BASE_WIREMAP_ROW_HEIGHT = 26
const BASE_WIDTH = 400
const FIRST_ROW = 33

/** How high a wiremap of so many rows is, its heading included, in a picture of the given width. */
export const heightOf = (rows: number, width: number): number =>
  (BASE_WIREMAP_ROW_HEIGHT * rows + 50) * (width / BASE_WIDTH)

/** Where the parts of a wiremap stand, for so many rows in a picture of the given width. */
export function createLayout(rows: number, targetWidth: number) {
  const scale = targetWidth / BASE_WIDTH
  return {
    scale,
    width: BASE_WIDTH * scale,
    height: heightOf(rows, targetWidth),
    rowHeight: BASE_WIREMAP_ROW_HEIGHT * scale,
    stub: 20 * scale,
    leftX: 50 * scale,
    rightX: 350 * scale,
    rowY: (row: number) => (FIRST_ROW + BASE_WIREMAP_ROW_HEIGHT * row) * scale,
    shieldY: (BASE_WIREMAP_ROW_HEIGHT * rows + FIRST_ROW) * scale,
  }
}
export type Layout = ReturnType<typeof createLayout>
