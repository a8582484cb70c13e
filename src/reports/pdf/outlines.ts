import { drawSvgPath, grayscale } from '@cantoo/pdf-lib'
import type { Box } from './drawing'
import { short, shorts } from './numbers'

/** How far the handles of a curve stand out that is a quarter of a circle. */
const HANDLE = 0.5523

/** A rectangle with round corners, or an ellipse where they meet. */
export function roundedBox({ left, top, right, bottom }: Box, radiusX: number, radiusY = radiusX) {
  const x = Math.min(radiusX, (right - left) / 2)
  const y = Math.min(radiusY, (bottom - top) / 2)
  if (x <= 0 || y <= 0) return `${shorts(left, top, right - left, bottom - top)} re`
  const [dx, dy] = [x * (1 - HANDLE), y * (1 - HANDLE)]
  return [
    `${shorts(left + x, top)} m ${shorts(right - x, top)} l`,
    `${shorts(right - dx, top, right, top + dy, right, top + y)} c ${shorts(right, bottom - y)} l`,
    `${shorts(right, bottom - dy, right - dx, bottom, right - x, bottom)} c`,
    `${shorts(left + x, bottom)} l`,
    `${shorts(left + dx, bottom, left, bottom - dy, left, bottom - y)} c ${shorts(left, top + y)} l`,
    `${shorts(left, top + dy, left + dx, top, left + x, top)} c h`,
  ].join(' ')
}

export function polygon(points: readonly { x: number; y: number }[], isClosed: boolean): string {
  const corners = points.map(({ x, y }, index) => `${shorts(x, y)} ${index === 0 ? 'm' : 'l'}`)
  return [...corners, ...(isClosed ? ['h'] : [])].join(' ')
}

const paths = new Map<string, string>()

/** What an SVG path says, as operators of a PDF. */
export function svgPath(d: string): string {
  const known = paths.get(d)
  if (known !== undefined) return known
  const outline = drawSvgPath(d, {
    x: 0,
    y: 0,
    scale: undefined,
    // Nothing comes of a path without any.
    color: grayscale(0),
    borderColor: undefined,
    borderWidth: 0,
  })
    .map(String)
    // Around the outline stand a place and a pen that are not ours.
    .filter(operator => /(^| )[mlcv]$|^h$/.test(operator))
    .map(operator => operator.replace(/-?\d*\.\d+/g, number => short(Number(number))))
    .join(' ')
  // Only drawings that come again are worth keeping.
  if (paths.size < 50) paths.set(d, outline)
  return outline
}
