/*
 * Draws a checkbox as a button that keeps no state of its own. The tick follows `isChecked` alone
 * and a press merely calls `onPress`, so nothing changes until the caller passes a new value.
 */
import type { CSSProperties } from 'react'
import styles from './CustomCheckbox.module.css'
import { classNames } from './classNames'
import { Card } from './theme'

export interface CustomCheckboxProps {
  isChecked?: boolean
  onPress?: () => void
  /** Fill while checked. */
  backgroundColor?: string
  borderColor?: string
  checkmarkColor?: string
  disabled?: boolean
  testId?: string
  accessibilityLabel?: string
  style?: CSSProperties
}

/** A small box with a touch area of finger size around it. */
export function CustomCheckbox({
  isChecked = false,
  onPress,
  backgroundColor = Card.ProjectTitleColor,
  borderColor = Card.ProjectTitleColor,
  checkmarkColor = 'var(--surface)',
  disabled,
  testId = 'customCheckbox',
  accessibilityLabel,
  style,
}: CustomCheckboxProps) {
  // Inline colours would beat those of the style sheet, so a disabled box gets none and leaves its
  // look to the class. They are spread after `style`, so an enabled box takes its colours from the
  // colour props.
  const colors = disabled
    ? undefined
    : {
        borderColor,
        background: isChecked ? backgroundColor : 'var(--surface)',
        color: checkmarkColor,
      }
  return (
    // biome-ignore lint/a11y/useSemanticElements: drawn unlike the browser's box, in the caller's colours
    <button
      type="button"
      role="checkbox"
      aria-checked={isChecked}
      aria-label={accessibilityLabel}
      disabled={disabled}
      className={classNames(styles.box, disabled && styles.disabled)}
      style={{ ...style, ...colors }}
      onClick={event => {
        // A pressable row around the box would otherwise act on the same press.
        event.stopPropagation()
        onPress?.()
      }}
      data-testid={testId}
    >
      {isChecked && '✓'}
    </button>
  )
}
