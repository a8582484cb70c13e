import type { PicturePart } from '../../platform/pictures'

/** Where a finger takes hold of the frame: at one of its corners, or inside. */
export interface Hold {
  x?: 'left' | 'right'
  y?: 'top' | 'bottom'
}

/** So that the corners can still be told apart. */
const LEAST = 0.2

const within = (value: number, least: number, most: number): number =>
  Math.min(Math.max(value, least), most)

/** The frame after a finger has gone so far, in shares of the picture, which it never leaves. */
export function dragFrame(frame: PicturePart, { x, y }: Hold, right: number, down: number) {
  if (!x || !y) {
    const byX = within(right, -frame.left, 1 - frame.right)
    const byY = within(down, -frame.top, 1 - frame.bottom)
    return {
      left: frame.left + byX,
      right: frame.right + byX,
      top: frame.top + byY,
      bottom: frame.bottom + byY,
    }
  }
  return {
    ...frame,
    [x]:
      x === 'left'
        ? within(frame.left + right, 0, frame.right - LEAST)
        : within(frame.right + right, frame.left + LEAST, 1),
    [y]:
      y === 'top'
        ? within(frame.top + down, 0, frame.bottom - LEAST)
        : within(frame.bottom + down, frame.top + LEAST, 1),
  }
}
