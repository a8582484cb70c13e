import {
  type CSSProperties,
  type PointerEvent,
  type ReactNode,
  useEffect,
  useRef,
  useState,
} from 'react'
import { strings } from '../i18n/strings'
import { platform } from '../platform/platform'
import styles from './CustomBottomSheet.module.css'
import { classNames } from './classNames'
import { IMAGE_CONSTANT } from './images'
import { Overlay, useLayer } from './overlays'
import { Picture } from './Picture'
import { Card, screenScale } from './theme'

// Milliseconds.
const CLOSING = 220
const SWIPED_AWAY = 180

interface BottomSheetProps {
  visible: boolean
  /** Called once the sheet is gone, whatever closed it. */
  onClose?: () => void
  headerTitle?: string
  /** Stands in place of the title and the close button. */
  headerComponent?: ReactNode
  children?: ReactNode
  enableSwipeToClose?: boolean
  customMainStyle?: CSSProperties
  testID?: string
}

/** Slides up from the bottom over the dimmed screen. */
export function CustomBottomSheet({ visible, onClose, ...sheet }: BottomSheetProps) {
  const [isShown, setShown] = useState(visible)
  const [closing, setClosing] = useState<number | null>(null)
  const announce = useRef(onClose)
  announce.current = onClose

  useEffect(() => {
    if (visible) setShown(true)
    setClosing(visible ? null : CLOSING)
  }, [visible])

  useEffect(() => {
    if (!isShown || closing === null) return
    const timer = setTimeout(() => {
      setShown(false)
      announce.current?.()
    }, closing)
    return () => clearTimeout(timer)
  }, [isShown, closing])

  return isShown && <OpenSheet {...sheet} closing={closing} close={setClosing} />
}

interface OpenSheetProps extends Omit<BottomSheetProps, 'visible' | 'onClose'> {
  closing: number | null
  close: (duration: number) => void
}

function OpenSheet({
  closing,
  close,
  headerTitle = 'Sort By',
  headerComponent,
  children,
  enableSwipeToClose = false,
  customMainStyle,
  testID,
}: OpenSheetProps) {
  const { offset, hasMoved, ...dragging } = useDragDown(() => close(SWIPED_AWAY))
  const layer = useLayer(() => close(CLOSING))
  const isClosing = closing !== null
  return (
    <Overlay>
      <div
        {...layer}
        role="dialog"
        aria-modal="true"
        aria-label={headerTitle}
        className={classNames(styles.layer, isClosing && styles.closing)}
        style={{ '--duration': `${closing ?? CLOSING}ms` } as CSSProperties}
        data-testid={testID}
        {...(enableSwipeToClose && dragging)}
      >
        <button
          type="button"
          tabIndex={-1}
          aria-label={strings.ModalComponent.CLOSE}
          className={styles.backdrop}
          onClick={() => hasMoved() || close(CLOSING)}
        />
        <div
          className={classNames(styles.sheet, offset > 0 && styles.dragged)}
          style={{
            ...(offset > 0 && !isClosing && { transform: `translateY(${offset}px)` }),
            paddingBottom: `calc(env(safe-area-inset-bottom) + ${screenScale(platform.device.hasNotch ? 32 : 8)})`,
            ...customMainStyle,
          }}
        >
          {headerComponent ?? (
            <header className={styles.header}>
              <h2>{headerTitle}</h2>
              <button
                type="button"
                aria-label={strings.ModalComponent.CLOSE}
                onClick={() => close(CLOSING)}
              >
                <Picture source={IMAGE_CONSTANT.closeIcon} size={24} tint={Card.ValueColor} />
              </button>
            </header>
          )}
          {children}
        </div>
      </div>
    </Overlay>
  )
}

/** Follows a finger that goes down; far or fast enough ends in `onSwipe`, else it springs back. */
function useDragDown(onSwipe: () => void) {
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
      if (state.isTaken && (event.clientY - state.y > 60 || state.speed > 0.8)) onSwipe()
      end()
    },
    onPointerCancel: end,
  }
}
