import {
  createContext,
  type FocusEvent,
  type ReactNode,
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

interface OverlayFloor {
  root: HTMLElement | null
  /** What lies over the content, the uppermost with the highest number. */
  layers: readonly number[]
  /** Lays another one over the content until the answer is called. */
  cover(layer: number): () => void
}

const OverlayContext = createContext<OverlayFloor>({
  root: null,
  layers: [],
  cover: () => () => {},
})

let widgets = 0

/** What comes later has a higher number, and a widget has a lower one than those inside it. */
const useNumber = (): number => useState(() => ++widgets)[0]

interface OverlayHostProps {
  children: ReactNode
  /** Another screen lies over this one. */
  isCovered?: boolean
}

/** Draws the overlays of its content above it, inside the same frame. */
export function OverlayHost({ children, isCovered = false }: OverlayHostProps) {
  const [root, setRoot] = useState<HTMLElement | null>(null)
  const [layers, setLayers] = useState<readonly number[]>([])
  const isBlocked = layers.length > 0
  const focus = useReturningFocus(!isCovered && !isBlocked)
  const floor = useMemo<OverlayFloor>(
    () => ({
      root,
      layers,
      cover(layer) {
        setLayers(others => [...others, layer])
        return () => setLayers(others => others.filter(other => other !== layer))
      },
    }),
    [root, layers],
  )
  return (
    <OverlayContext value={floor}>
      <div className={styles.content} inert={isBlocked} {...focus}>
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
  // An overlay that opens together with its screen is drawn after it.
  const [content, ref] = useState<HTMLDivElement | null>(null)
  const last = useRef<HTMLElement>(null)
  useEffect(() => {
    if (!isReachable || !content || content.contains(document.activeElement)) return
    last.current?.focus({ preventScroll: true })
    // It may be gone or disabled.
    if (!content.contains(document.activeElement)) content.focus({ preventScroll: true })
  }, [isReachable, content])
  return {
    ref,
    tabIndex: -1,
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

/**
 * For what covers the screen: only the uppermost can be touched, has the keyboard and gets the back
 * button, unless it leaves that to what is beneath it. The answer belongs on its element.
 */
export function useLayer(onBack?: () => void) {
  const number = useNumber()
  const { root, layers, cover } = useContext(OverlayContext)
  const latestCover = useRef(cover)
  // At once: the handler that closes the overlay can give the focus to what was beneath it.
  useLayoutEffect(() => latestCover.current(number), [number])
  useBackButton(() => {
    onBack?.()
    return true
  }, Boolean(onBack))
  const isCovered = layers.some(other => other > number)
  // On a new screen, its element comes a moment later.
  return { inert: isCovered, ...useReturningFocus(root !== null && !isCovered) }
}

const backHandlers = new Map<number, () => boolean>()

const askUppermost = (): boolean =>
  [...backHandlers].sort(([one], [other]) => other - one).some(([, handle]) => handle())

let stopListening = (): void => {}

function handleBackButton(number: number, handle: () => boolean): () => void {
  if (backHandlers.size === 0) stopListening = platform.lifecycle.onBack(askUppermost)
  backHandlers.set(number, handle)
  return () => {
    backHandlers.delete(number)
    if (backHandlers.size === 0) stopListening()
  }
}

/**
 * The phone's back button, or Escape, while the widget is on screen. The uppermost handler is asked
 * first and answers true when it has handled the press.
 */
export function useBackButton(handler: () => boolean, isActive = true): void {
  const number = useNumber()
  const latest = useRef(handler)
  latest.current = handler
  // A layout effect ends when a covered screen is hidden, so that only what is seen gets the press.
  useLayoutEffect(
    () => (isActive ? handleBackButton(number, () => latest.current()) : undefined),
    [number, isActive],
  )
}

/**
 * For what has its own way back. A phone's back button asks whether to close the app; where there is
 * nothing to close, as in a browser, it leads back too.
 */
export const useWayBack = (goBack?: () => void): void =>
  useBackButton(() => {
    goBack?.()
    return true
  }, !platform.lifecycle.exitApp)
