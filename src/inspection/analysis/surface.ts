// The end face at one scale, whatever the picture's: the fiber's centre lies in the middle.
import type { Grey } from '../../platform/grey'
import type { Face } from './face'
import { createGrey, type Point, shadeAt, soften } from './pictures'

/** µm a pixel. */
export const SCALE = 0.5

/** Pixels from the middle to each side: 130 µm, as far as particles are counted. */
export const MIDDLE = 130 / SCALE
export const SIDE = 2 * MIDDLE + 1

/** Where a pixel lies, in µm from the fiber's centre. */
export const placeOf = (pixel: number): Point => ({
  x: ((pixel % SIDE) - MIDDLE) * SCALE,
  y: (Math.floor(pixel / SIDE) - MIDDLE) * SCALE,
})

export const distanceOf = (pixel: number): number => {
  const { x, y } = placeOf(pixel)
  return Math.hypot(x, y)
}

/** NaN beyond the picture. */
export function cutOut(grey: Grey, face: Face): Grey {
  const surface = createGrey(SIDE, SIDE)
  const step = SCALE / face.umPerPx
  // In a fine picture, several pixels make one here.
  const parts = step > 1.25 ? [-step / 4, step / 4] : [0]
  let p = 0
  for (let down = -MIDDLE; down <= MIDDLE; down++) {
    for (let right = -MIDDLE; right <= MIDDLE; right++) {
      const [x, y] = [face.x + right * step, face.y + down * step]
      let sum = 0
      for (const i of parts) for (const j of parts) sum += shadeAt(grey, x + i, y + j)
      surface.data[p++] = sum / parts.length ** 2
    }
  }
  return soften(surface)
}
