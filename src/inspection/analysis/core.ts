// Tells the kind of a fiber by its core. What is handed over is the light by distance from the centre.
import { median } from './statistics'
import { SCALE } from './surface'

/** A core into which no light falls may not show at all. */
export type Core = 'MULTIMODE' | 'SINGLE_MODE' | 'UNSEEN'

/** The mean between two distances in µm. */
function levelOf(light: Float32Array, from: number, to: number): number {
  const rings = light.subarray(from / SCALE, to / SCALE)
  return rings.reduce((sum, level) => sum + level, 0) / rings.length
}

export function findCore(light: Float32Array): Core {
  const stepAt = (radius: number) =>
    levelOf(light, radius - 4, radius - 1) - levelOf(light, radius + 1, radius + 4)
  // Where no core ends.
  const usual = median(
    Float32Array.of(14, 16, 18, 44, 46, 48, 50, 52).map(r => Math.abs(stepAt(r))),
  )
  const enough = Math.max(0.025 * levelOf(light, 40, 52), 5 * usual)
  // Multimode cores end at 25 or 31 µm, single-mode ones at 4 or 5.
  const steps = Array.from({ length: 12 }, (_, i) => stepAt(22 + i))
  const isBrighter = levelOf(light, 8, 16) - levelOf(light, 38, 48) > enough / 2
  if (isBrighter && Math.max(...steps) > enough) return 'MULTIMODE'
  return levelOf(light, 0, 3) - levelOf(light, 8, 12) > enough ? 'SINGLE_MODE' : 'UNSEEN'
}
