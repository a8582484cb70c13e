// Where the end face is in a picture, and whether it can be judged.
import type { Grey } from '../../platform/grey'
import { measureEdge, outlineCladding } from './cladding'
import { findFiber } from './fiberSearch'
import { type Point, shrink } from './pictures'
import { quantile } from './statistics'

/** Why a picture cannot be judged. */
export type Trouble = 'DARK' | 'BRIGHT' | 'NO_FACE' | 'CUT' | 'SMALL' | 'BLURRED'

/** The fiber's centre in the picture, and the scale there. */
export interface Face extends Point {
  umPerPx: number
  /** µm over which a sharp edge is spread. */
  blur: number
}

/** µm. All fibers have this one. */
export const CLADDING_RADIUS = 62.5
/** µm. Nothing beyond it is judged. */
const JUDGED_RADIUS = 57.5

const SOUGHT_SIZE = 320

/** Whether a circle round the fiber lies in the picture, its radius in µm. */
export function showsCircle(
  { x, y, umPerPx }: Face,
  { width, height }: { width: number; height: number },
  radius: number,
): boolean {
  const r = radius / umPerPx
  return x > r && y > r && x < width - 1 - r && y < height - 1 - r
}

/** A face that cannot be judged comes with the trouble. */
export function findFace(grey: Grey): { face?: Face; trouble?: Trouble } {
  const by = Math.max(1, Math.ceil(Math.max(grey.width, grey.height) / SOUGHT_SIZE))
  const small = shrink(grey, by)
  if (quantile(small.data, 0.95) < 25) return { trouble: 'DARK' }
  if (quantile(small.data, 0.3) > 250) return { trouble: 'BRIGHT' }
  const found = findFiber(small)
  if (!found) return { trouble: 'NO_FACE' }
  const outline = outlineCladding(grey, {
    x: (found.x + 0.5) * by - 0.5,
    y: (found.y + 0.5) * by - 0.5,
    radius: found.radius * by,
  })
  const edge = measureEdge(grey, outline)
  const umPerPx = CLADDING_RADIUS / (outline.radius - edge.gap)
  const face: Face = { x: outline.x, y: outline.y, umPerPx, blur: edge.blur * umPerPx }
  const leastWholeness = showsCircle(face, grey, CLADDING_RADIUS) ? 0.55 : 0.3
  if (outline.wholeness < leastWholeness) return { trouble: 'NO_FACE' }
  if (!showsCircle(face, grey, JUDGED_RADIUS)) return { face, trouble: 'CUT' }
  if (umPerPx > 1.25) return { face, trouble: 'SMALL' }
  if (face.blur > 3.5) return { face, trouble: 'BLURRED' }
  return { face }
}
