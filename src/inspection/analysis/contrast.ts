// How each point of the end face differs from what it would be without marks.
import type { Grey } from '../../platform/grey'
import { type Light, lightAt } from './light'
import { createGrey } from './pictures'
import { MIDDLE, SIDE } from './surface'

export interface Contrast {
  /** The difference as a share of the light there. */
  depth: Grey
  /** The difference in units of the noise there. */
  odds: Grey
}

export function findContrast(surface: Grey, light: Light): Contrast {
  const depth = createGrey(SIDE, SIDE)
  const odds = createGrey(SIDE, SIDE)
  for (let p = 0; p < surface.data.length; p++) {
    const [right, down] = [(p % SIDE) - MIDDLE, Math.floor(p / SIDE) - MIDDLE]
    const distance = Math.hypot(right, down)
    if (distance >= MIDDLE - 2 || Number.isNaN(surface.data[p])) continue
    const way = { x: right / (distance || 1), y: down / (distance || 1) }
    const expected = lightAt(light, distance, way)
    const difference = surface.data[p]! - expected
    depth.data[p] = difference / Math.max(8, expected)
    odds.data[p] = difference / light.noise[Math.floor(distance)]!
  }
  return { depth, odds }
}
