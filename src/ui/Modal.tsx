import type { MouseEvent, ReactNode } from 'react'
import { classNames } from './classNames'
import styles from './Modal.module.css'
import { Overlay, useBackButton, useBlockedBackground, useOwnFocus } from './overlays'

interface ModalProps {
  children: ReactNode
  visible?: boolean
  /** Where the content stands. */
  placement?: 'center' | 'top' | 'bottom'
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
  useBlockedBackground()
  useBackButton(() => {
    onRequestClose?.()
    return true
  })
  return (
    <Overlay>
      <Layer
        className={classNames(styles.layer, styles[placement], isDimmed && styles.dimmed)}
        onBackdropPress={onBackdropPress}
        label={label}
        testID={testID}
      >
        <div className={classNames(styles.content, styles[animation])}>{children}</div>
      </Layer>
    </Overlay>
  )
}

interface LayerProps extends Pick<ModalProps, 'children' | 'onBackdropPress' | 'label' | 'testID'> {
  className: string
}

function Layer({ children, className, onBackdropPress, label, testID }: LayerProps) {
  const layer = useOwnFocus()
  const pressBackdrop = (event: MouseEvent) => {
    const isContent = (event.target as Element).closest(`.${styles.content} > *`)
    if (!isContent) onBackdropPress?.()
  }
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape comes as the back button
    <div
      ref={layer}
      role="dialog"
      aria-modal="true"
      aria-label={label}
      tabIndex={-1}
      className={className}
      onClick={pressBackdrop}
      data-testid={testID}
    >
      {children}
    </div>
  )
}
