import { type MouseEvent, useRef } from 'react'

/** Milliseconds and pixels that the second tap of a finger is away from the first. */
const REACH = { time: 500, distance: 50 }

const CONTROLS = 'a, button, input, label, select, textarea, [role="button"]'

interface Tap {
  control: Element
  /** A control that says something else now is another one for the user. */
  label: string | null
  event: PointerEvent
}

function readTap(event: PointerEvent, touched = event.target as Element): Tap {
  const control = touched.closest(CONTROLS) ?? touched
  return { event, control, label: control.getAttribute('aria-label') ?? control.textContent }
}

const isSame = (tap: Tap, other: Tap): boolean =>
  tap.control === other.control && tap.label === other.label

/** Then a tap beside it is meant for another control, which was there as well. */
function isStillThere(tap: Tap): boolean {
  const lying = document.elementFromPoint(tap.event.clientX, tap.event.clientY)
  return lying !== null && isSame(readTap(tap.event, lying), tap)
}

function isSecondTap(event: PointerEvent, last: PointerEvent): boolean {
  // A mouse counts its clicks itself; a phone does not count taps.
  if (event.pointerType === 'mouse') return event.detail > 1
  const distance = Math.hypot(event.clientX - last.clientX, event.clientY - last.clientY)
  return event.timeStamp - last.timeStamp < REACH.time && distance < REACH.distance
}

/**
 * For the capture phase of everything that the app shows. A tap often puts another control in the
 * place of the tapped one, which must not take the second tap of a double tap: nobody has seen it yet.
 */
export function useDoubleTapGuard(): (event: MouseEvent) => void {
  const last = useRef<Tap>(undefined)
  return click => {
    const event = click.nativeEvent as PointerEvent
    // A key presses what has the focus, wherever that is.
    if (event.detail === 0) return
    const tap = readTap(event)
    const first = last.current
    last.current = tap
    if (!first || !isSecondTap(event, first.event)) return
    if (isSame(tap, first) || isStillThere(first)) return
    // A third tap is still meant for the control that was there first.
    last.current = { ...first, event }
    click.preventDefault()
    click.stopPropagation()
  }
}
