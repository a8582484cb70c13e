import { type PointerEvent, useRef, useState } from 'react'

/** Pixels, and pixels per millisecond. */
const FAR = 60
const FAST = 0.8

/** Follows a finger that goes down; far or fast enough ends in `onSwipe`, else it springs back. */
export function useDragDown(onSwipe: () => void) {
  const [offset, setOffset] = useState(0)
  const drag = useRef({ id: -1, x: 0, y: 0, lastY: 0, lastTime: 0, speed: 0, isTaken: false })

  const end = () => {
    drag.current.id = -1
    setOffset(0)
  }
  return {
    offset,
    /** True after a drag, so that its end is not taken for a tap. */
    hasMoved: () => drag.current.isTaken,
    onPointerDown({ pointerId, clientX, clientY, timeStamp }: PointerEvent) {
      drag.current = {
        id: pointerId,
        x: clientX,
        y: clientY,
        lastY: clientY,
        lastTime: timeStamp,
        speed: 0,
        isTaken: false,
      }
    },
    onPointerMove(event: PointerEvent) {
      const state = drag.current
      if (event.pointerId !== state.id) return
      const down = event.clientY - state.y
      if (!state.isTaken) {
        if (down <= 6 || down <= Math.abs(event.clientX - state.x)) return
        state.isTaken = true
        event.currentTarget.setPointerCapture(event.pointerId)
      }
      const elapsed = event.timeStamp - state.lastTime
      if (elapsed > 0) state.speed = (event.clientY - state.lastY) / elapsed
      state.lastY = event.clientY
      state.lastTime = event.timeStamp
      setOffset(Math.max(0, down))
    },
    onPointerUp(event: PointerEvent) {
      const state = drag.current
      if (event.pointerId !== state.id) return
      if (state.isTaken && (event.clientY - state.y > FAR || state.speed > FAST)) onSwipe()
      end()
    },
    onPointerCancel: end,
  }
}
