/*
 * Builds the SVG of a wire map as a string, without touching a DOM. Every tag goes through one
 * helper that escapes attribute values but takes its content as finished markup, so texts have to
 * be escaped before they are handed over. The parts are listed in painting order, later ones
 * covering earlier ones, and then wrapped in a group that is clipped to a rounded outline.
 */
import type { Line, WireMapModel } from '../../copper/wiremapPicture'
import { escapeMarkup } from '../../core/markup'

type Attributes = Record<string, string | number | undefined>

/** Attributes without a value are left out. */
function element(name: string, attributes: Attributes, content = ''): string {
  // Only undefined and the empty string are dropped. A zero is kept, so x: 0 is written as x="0".
  const written = Object.entries(attributes)
    .filter(([, value]) => value !== undefined && value !== '')
    .map(([attribute, value]) => ` ${attribute}="${escapeMarkup(String(value))}"`)
    .join('')
  return `<${name}${written}>${content}</${name}>`
}

const line = ({ x1, y1, x2, y2, color, width, dash }: Line): string =>
  element('line', {
    x1,
    y1,
    x2,
    y2,
    stroke: color,
    'stroke-width': width,
    'stroke-dasharray': dash,
  })

const SHORT_COLOR = '#4f4747ff'
/**
 * Counts on across calls, since url(#...) looks an id up in the whole document and two pictures
 * there must not share one.
 */
let pictures = 0

/** The picture as text, for the page of a report. Each one has a clip outline of its own. */
export function renderSvgPdf(model: WireMapModel): string {
  const { width, height, clipRadius } = model
  const clipId = `wiremapClipPdf-${++pictures}`
  // Renames strokeWidth to the hyphenated attribute of SVG; a missing fill or stroke stays
  // undefined and is then left out by element.
  const shape = ({
    fill,
    stroke,
    strokeWidth,
  }: {
    fill?: string
    stroke?: string
    strokeWidth?: number
  }) => ({
    fill,
    stroke,
    'stroke-width': strokeWidth,
  })
  const body = [
    ...model.rects.map(({ x, y, width, height, rx, ...rect }) =>
      element('rect', { x, y, width, height, ...shape(rect), rx }),
    ),
    ...model.polygons.map(polygon =>
      element('polygon', { points: polygon.points, ...shape(polygon) }),
    ),
    ...model.paths.map(path => element('path', { d: path.d, ...shape(path) })),
    ...model.wires.map(line),
    ...model.connectors.map(line),
    ...model.labels.map(({ x, y, anchor, size, weight, text }) => {
      const style = `font-size:${size}px;font-weight:${weight};`
      return element(
        'text',
        { x, y, 'text-anchor': anchor, style, fill: '#333' },
        escapeMarkup(text),
      )
    }),
    ...model.shorts.flatMap(({ x, lineStartY, lineEndY, circleYs }) => [
      line({ x1: x, y1: lineStartY, x2: x, y2: lineEndY, color: SHORT_COLOR, width: 2 }),
      ...circleYs.map(y => element('circle', { cx: x, cy: y, r: 3, fill: SHORT_COLOR })),
    ]),
    ...model.texts
      .filter(({ text }) => text)
      .map(({ x, y, anchor = 'middle', size, color, weight, baseline = 'auto', text }) => {
        const style = `font-size:${size}px;fill:${color};font-weight:${weight};dominant-baseline:${baseline};`
        return element('text', { x, y, 'text-anchor': anchor, style }, escapeMarkup(text))
      }),
    ...(model.shieldLine ? [line(model.shieldLine)] : []),
  ].join('\n')

  // Has the size of the picture itself, so the clip cuts off just the corners and whatever reaches
  // past the edges.
  const outline = element('rect', { x: 0, y: 0, width, height, rx: clipRadius })
  const clip = element('defs', {}, element('clipPath', { id: clipId }, outline))
  const picture = element('g', { 'clip-path': `url(#${clipId})` }, `\n${body}\n`)
  return element(
    'svg',
    { width, height, xmlns: 'http://www.w3.org/2000/svg' },
    `\n${clip}\n${picture}\n`,
  )
}
