/*
 * Queues toasts and shows the first until its time is up. Calls reach the queue through the
 * context or through `ToastService`, with which the provider registers its function while mounted.
 * Each toast runs its own timers and then tells the provider, which drops it and shows the next.
 */
import {
  createContext,
  type ReactNode,
  use,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react'
import {
  type ShowToast,
  type ToastKind,
  type ToastPosition,
  ToastService,
  ToastTime,
} from '../core/toastService'
import { classNames } from './classNames'
import { IMAGE_CONSTANT } from './images'
import { Overlay, useBackButton } from './overlays'
import { ToastCard } from './ToastCard'
import styles from './ToastProvider.module.css'

/** Milliseconds of the way out. */
const FADE = 200

interface Toast {
  message: string
  kind: ToastKind
  duration: number
  position: ToastPosition
}

const pictures: Record<ToastKind, string> = {
  success: IMAGE_CONSTANT.Check,
  error: IMAGE_CONSTANT.Close,
  warning: IMAGE_CONSTANT.Warning,
}

const ToastContext = createContext<{ showToast: ShowToast } | null>(null)

/** Nothing calls this. */
export function useToast(): { showToast: ShowToast } {
  const value = use(ToastContext)
  if (!value) throw new Error('useToast must be used within CustomToastProvider')
  return value
}

/** Shows toasts one at a time, in the order of the calls. */
export function CustomToastProvider({ children }: { children: ReactNode }) {
  // `shownBefore` is the key of the visible toast. It grows with each one that goes, so that even
  // two equal toasts in a row get a fresh box with timers of its own.
  const [{ queue, shownBefore }, setState] = useState({ queue: [] as Toast[], shownBefore: 0 })
  // Has to stay the same function: the timers in `ToastBox` depend on it and would start over
  // whenever a new toast joined the queue.
  const showNext = useCallback(
    () => setState(state => ({ queue: state.queue.slice(1), shownBefore: state.shownBefore + 1 })),
    [],
  )
  // Made once, so that a growing queue neither redraws the readers of the context nor registers
  // with the service again.
  const value = useMemo(() => {
    const showToast: ShowToast = (
      message,
      kind = 'success',
      duration = ToastTime.SHORT,
      position = 'top',
    ) =>
      setState(state => ({
        ...state,
        queue: [...state.queue, { message, kind, duration, position }],
      }))
    return { showToast }
  }, [])

  // Comes before all plain effects, so that even those of the first screen can show a toast.
  useLayoutEffect(() => {
    ToastService.setToastRef(value.showToast)
    return () => ToastService.clearToastRef(value.showToast)
  }, [value])

  return (
    <ToastContext value={value}>
      {children}
      {queue[0] && <ToastBox key={shownBefore} {...queue[0]} onGone={showNext} />}
    </ToastContext>
  )
}

function ToastBox({ message, kind, duration, position, onGone }: Toast & { onGone: () => void }) {
  const [isLeaving, setLeaving] = useState(false)
  useBackButton(() => true)
  useEffect(() => {
    const leave = setTimeout(() => setLeaving(true), duration)
    // With a duration of 3000 the fade begins at 3000 ms and the toast goes at 3200.
    const end = setTimeout(onGone, duration + FADE)
    return () => {
      clearTimeout(leave)
      clearTimeout(end)
    }
  }, [duration, onGone])

  return (
    <Overlay>
      <ToastCard
        message={message}
        color={`var(--toast-${kind})`}
        icon={pictures[kind]}
        isCalm={kind === 'success'}
        className={classNames(
          styles.toast,
          position === 'top' ? styles.top : styles.bottom,
          isLeaving && styles.leaving,
        )}
        testID="toast"
      />
    </Overlay>
  )
}
