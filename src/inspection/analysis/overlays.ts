import type { InspectionCircle } from '../../storage/inspectionSets'
import type { Profile } from '../limitChoices'
import type { Face } from './face'
import { zoneRadii } from './limits'
import type { Mark } from './marks'
import type { Point } from './pictures'

/** #AARRGGBB. The borders of the zones, then marks that the limit allows and those that break it. */
const colours = {
  contact: '#FF8E24AA',
  zoneB: '#FF29B6F6',
  zoneA: '#FFFFB300',
  allowed: '#FF9CCC65',
  failing: '#FFFF1744',
}

/** µm between the marked points of a scratch. */
const BEAD_DISTANCE = 6

/** To a tenth of a pixel, which keeps records short. */
export const roundPixels = (pixels: number): number => Math.round(pixels * 10) / 10

/** Points along a scratch. */
function beadsOn({ x, y, length, turn }: Mark): Point[] {
  const gaps = Math.max(1, Math.round(length / BEAD_DISTANCE))
  return Array.from({ length: gaps + 1 }, (_, i) => {
    const along = (i / gaps - 0.5) * length
    return { x: x + along * Math.cos(turn), y: y + along * Math.sin(turn) }
  })
}

/** The zones, and what lies in those that are judged. `failing` are the marks that break the limit. */
export function drawOverlays(
  face: Face,
  marks: readonly Mark[],
  failing: ReadonlySet<Mark>,
  profile: Profile,
): InspectionCircle[] {
  const toPixels = (um: number) => roundPixels(um / face.umPerPx)
  const stroke = Math.max(1, toPixels(0.9))
  const circle = (role: string, color: string, { x, y }: Point, radius: number) => ({
    role,
    color,
    centerPx: {
      x: roundPixels(face.x + x / face.umPerPx),
      y: roundPixels(face.y + y / face.umPerPx),
    },
    radiusPx: toPixels(radius),
    strokeWidthPx: stroke,
  })
  const radii = zoneRadii(profile)
  const border = (role: 'contact' | 'zoneB' | 'zoneA', radius: number) => ({
    ...circle(role, colours[role], { x: 0, y: 0 }, radius),
    dashed: true,
    dashOnPx: roundPixels(5 * stroke),
    dashOffPx: roundPixels(4 * stroke),
  })
  return [
    border('contact', radii.D),
    border('zoneB', radii.B),
    border('zoneA', radii.A),
    ...marks
      .filter(({ near }) => near < radii.B)
      .flatMap(mark => {
        const color = failing.has(mark) ? colours.failing : colours.allowed
        return mark.kind === 'defect'
          ? [circle('defect', color, mark, mark.size / 2 + 2)]
          : beadsOn(mark).map(bead => circle('scratch', color, bead, 1))
      }),
  ]
}
