import { type MouseEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { strings } from '../i18n/strings'
import { classNames } from './classNames'
import { IMAGE_CONSTANT } from './images'
import { Overlay, useLayer } from './overlays'
import { Picture } from './Picture'
import styles from './Sheet.module.css'
import { useDragDown } from './useDragDown'

/** Milliseconds that a sheet takes to go. */
const CLOSING = 180

interface SheetProps {
  children?: ReactNode
  title?: string
  /** Stands in place of the title and the close button; null for content with a head of its own. */
  header?: ReactNode
  /** What can be done now, below the content, which scrolls. */
  buttons?: ReactNode
  /** False has it slide away. */
  isOpen?: boolean
  /** Called once it is out of sight. */
  onGone?: () => void
  /** The close button and the phone's back button. Without it only the sheet's own buttons lead out. */
  onClose?: () => void
  onBackdropPress?: () => void
  /** A finger can pull it down, which closes it. */
  canSwipe?: boolean
  testID?: string
}

/** The frame of every sheet: it slides up from the bottom over the dimmed screen. */
export function Sheet({ isOpen = true, onGone, ...sheet }: SheetProps) {
  const [isShown, setShown] = useState(isOpen)
  if (isOpen && !isShown) setShown(true)
  const announce = useRef(onGone)
  announce.current = onGone

  useEffect(() => {
    if (isOpen || !isShown) return
    const timer = setTimeout(() => {
      setShown(false)
      announce.current?.()
    }, CLOSING)
    return () => clearTimeout(timer)
  }, [isOpen, isShown])

  return isShown && <ShownSheet {...sheet} isClosing={!isOpen} />
}

interface ShownSheetProps extends Omit<SheetProps, 'isOpen' | 'onGone'> {
  isClosing: boolean
}

function ShownSheet({
  children,
  title,
  header,
  buttons,
  isClosing,
  onClose,
  onBackdropPress,
  canSwipe = false,
  testID,
}: ShownSheetProps) {
  const { offset, hasMoved, ...dragging } = useDragDown(() => onClose?.())
  const layer = useLayer(onClose)
  const isPulled = offset > 0 && !isClosing
  const pressBackdrop = ({ target, currentTarget }: MouseEvent) => {
    if (target === currentTarget && !hasMoved()) onBackdropPress?.()
  }
  return (
    <Overlay>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: Escape comes as the back button */}
      <div
        {...layer}
        // Nothing can be chosen twice.
        inert={layer.inert || isClosing}
        role="dialog"
        aria-modal="true"
        aria-label={title}
        className={classNames(styles.layer, isClosing && styles.closing)}
        onClick={pressBackdrop}
        data-testid={testID}
        {...(canSwipe && dragging)}
      >
        <section
          className={classNames(styles.sheet, isPulled && styles.pulled)}
          style={isPulled ? { transform: `translateY(${offset}px)` } : undefined}
        >
          {header === undefined ? (
            <header className={styles.header}>
              <h2>{title}</h2>
              {onClose && (
                <button
                  type="button"
                  aria-label={strings.ModalComponent.CLOSE}
                  onClick={onClose}
                  data-testid={testID && `close${testID}`}
                >
                  <Picture source={IMAGE_CONSTANT.closeIcon} size={24} tint="currentcolor" />
                </button>
              )}
            </header>
          ) : (
            header
          )}
          <div className={styles.content}>{children}</div>
          {buttons && <footer className={styles.buttons}>{buttons}</footer>}
        </section>
      </div>
    </Overlay>
  )
}
