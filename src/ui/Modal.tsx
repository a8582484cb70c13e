import type { MouseEvent, ReactNode } from 'react'
import { classNames } from './classNames'
import styles from './Modal.module.css'
import { Overlay, useLayer } from './overlays'

interface ModalProps {
  children: ReactNode
  visible?: boolean
  /** Where the content stands. */
  placement?: 'center' | 'top'
  animation?: 'fade' | 'slide' | 'none'
  isDimmed?: boolean
  /** The back button or Escape; without it nothing happens then. */
  onRequestClose?: () => void
  onBackdropPress?: () => void
  label?: string
  testID?: string
}

/** Covers the screen, keeps touches and the back button from it, and draws its content on top. */
export function Modal(props: ModalProps) {
  return (props.visible ?? true) && <OpenModal {...props} />
}

function OpenModal({
  children,
  placement = 'center',
  animation = 'fade',
  isDimmed = true,
  onRequestClose,
  onBackdropPress,
  label,
  testID,
}: ModalProps) {
  const layer = useLayer(() => onRequestClose?.())
  const pressBackdrop = (event: MouseEvent) => {
    const isContent = (event.target as Element).closest(`.${styles.content} > *`)
    if (!isContent) onBackdropPress?.()
  }
  return (
    <Overlay>
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: Escape comes as the back button */}
      <div
        {...layer}
        role="dialog"
        aria-modal="true"
        aria-label={label}
        className={classNames(styles.layer, styles[placement], isDimmed && styles.dimmed)}
        onClick={pressBackdrop}
        data-testid={testID}
      >
        <div className={classNames(styles.content, styles[animation])}>{children}</div>
      </div>
    </Overlay>
  )
}
