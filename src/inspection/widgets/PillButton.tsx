import type { CSSProperties, ReactNode } from 'react'
import { classNames } from '../../ui/classNames'
import styles from './PillButton.module.css'

interface PillButtonProps {
  icon?: ReactNode
  label: string
  onPress: () => void
  disabled?: boolean
  /** What it switches is off. */
  inactive?: boolean
  /** The next thing to press. */
  isNext?: boolean
  style?: CSSProperties
  testID?: string
}

export const PillButton = ({
  icon,
  label,
  onPress,
  disabled,
  inactive,
  isNext,
  style,
  testID,
}: PillButtonProps) => (
  <button
    type="button"
    className={classNames(styles.pill, inactive && styles.inactive, isNext && styles.next)}
    disabled={disabled}
    aria-pressed={inactive === undefined ? undefined : !inactive}
    style={style}
    onClick={onPress}
    data-testid={testID}
  >
    {icon}
    <span>{label}</span>
  </button>
)
