import type { CSSProperties } from 'react'
import { classNames } from './classNames'
import type { ImageSource } from './images'
import { Picture } from './Picture'
import styles from './ScreenActionFab.module.css'
import { Card } from './theme'

interface ScreenActionFabProps {
  visible?: boolean
  icon: ImageSource
  label?: string
  onPress?: () => void
  disabled?: boolean
  /** Looks disabled but can be pressed, to explain why nothing happens. */
  disabledStyleOnly?: boolean
  compact?: boolean
  accentColor?: string
  testID?: string
  style?: CSSProperties
}

/** The main action of a list, floating over its lower right corner. */
export function ScreenActionFab({
  visible,
  icon,
  label,
  onPress,
  disabled,
  disabledStyleOnly,
  compact,
  accentColor = Card.ModalButtonBackgroundColor,
  testID,
  style,
}: ScreenActionFabProps) {
  if (!visible) return null
  const looksDisabled = disabled || disabledStyleOnly
  const color = looksDisabled ? 'var(--off-text)' : accentColor
  return (
    <button
      type="button"
      aria-label={label}
      disabled={disabled}
      className={classNames(
        styles.fab,
        compact && styles.compact,
        looksDisabled && styles.disabled,
      )}
      style={{ color, ...style }}
      onClick={() => onPress?.()}
      data-testid={testID}
    >
      <Picture source={icon} size={20} tint={color} />
      {label && (
        <span className={styles.label} data-testid="ScreenActionFabLabel">
          {label}
        </span>
      )}
    </button>
  )
}
