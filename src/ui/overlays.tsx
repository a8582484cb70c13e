import {
  createContext,
  type FocusEvent,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { createPortal } from 'react-dom'
import { platform } from '../platform/platform'
import styles from './overlays.module.css'

interface OverlayLayer {
  root: HTMLElement | null
  /** Takes the content beneath out of reach until the answer is called. */
  block(): () => void
}

const OverlayContext = createContext<OverlayLayer>({ root: null, block: () => () => {} })

interface OverlayHostProps {
  children: ReactNode
  /** Another screen lies over this one. */
  isCovered?: boolean
}

/** Draws the overlays of its content above it, inside the same frame. */
export function OverlayHost({ children, isCovered = false }: OverlayHostProps) {
  const [root, setRoot] = useState<HTMLElement | null>(null)
  const [blockers, setBlockers] = useState(0)
  const focus = useReturningFocus(!isCovered && blockers === 0)
  const layer = useMemo<OverlayLayer>(
    () => ({
      root,
      block() {
        setBlockers(count => count + 1)
        return () => setBlockers(count => count - 1)
      },
    }),
    [root],
  )
  return (
    <OverlayContext value={layer}>
      <div className={styles.content} inert={blockers > 0} tabIndex={-1} {...focus}>
        {children}
      </div>
      <div ref={setRoot} className={styles.overlays} />
    </OverlayContext>
  )
}

/**
 * Puts the focus where it was before the content was out of reach, so that screen readers and
 * keyboards go on from there; into the content itself where it is new.
 */
function useReturningFocus(isReachable: boolean) {
  const ref = useRef<HTMLDivElement>(null)
  const last = useRef<HTMLElement>(null)
  useEffect(() => {
    const content = ref.current
    if (!isReachable || !content || content.contains(document.activeElement)) return
    last.current?.focus({ preventScroll: true })
    // It may be gone or disabled.
    if (!content.contains(document.activeElement)) content.focus({ preventScroll: true })
  }, [isReachable])
  return {
    ref,
    onFocus({ currentTarget, target }: FocusEvent<HTMLElement>) {
      // What happens in an overlay is heard here too.
      if (!currentTarget.contains(target)) return
      // A text field would bring the phone's keyboard back with it.
      last.current = target.matches('input, textarea') ? null : target
    },
  }
}

/** Draws its children above the screen that it stands in. */
export function Overlay({ children }: { children: ReactNode }) {
  const { root } = useContext(OverlayContext)
  return root && createPortal(children, root)
}

/** Makes what lies under the overlay deaf to touch and keyboard for as long as the caller stands. */
export function useBlockedBackground(): void {
  const { block } = useContext(OverlayContext)
  // At once: whoever closes the overlay can give the focus to what was beneath it.
  useLayoutEffect(() => block(), [block])
}

/**
 * Gives the focus to what covers the screen, unless something in it has it already. Without it a
 * keyboard would go on working the screen beneath.
 */
export function useOwnFocus(): RefObject<HTMLDivElement | null> {
  const layer = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!layer.current?.contains(document.activeElement)) layer.current?.focus()
  }, [])
  return layer
}

/**
 * The phone's back button while the widget is on screen. The newest handler is asked first and
 * answers true when it has handled the press.
 */
export function useBackButton(handler: () => boolean, isActive = true): void {
  const latest = useRef(handler)
  latest.current = handler
  // A layout effect ends when a covered screen is hidden, so that only what is seen gets the press.
  useLayoutEffect(
    () => (isActive ? platform.lifecycle.onBack(() => latest.current()) : undefined),
    [isActive],
  )
}
