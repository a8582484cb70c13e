import type { CSSProperties, ReactNode } from 'react'
import styles from './ActionButton.module.css'
import { classNames } from './classNames'
import { FitText } from './FitText'
import type { ImageSource } from './images'
import { Picture } from './Picture'
import { Spinner } from './Spinner'

interface ActionButtonProps {
  /** "negative" for what cancels or refuses. */
  tag?: 'positive' | 'negative'
  label?: string
  /** What is read out, where several buttons look the same. */
  spokenLabel?: string
  onPress?: () => void
  disabled?: boolean
  isLoading?: boolean
  testID?: string
  icon?: ImageSource
  iconStyle?: CSSProperties
  rightView?: ReactNode
  /** Lets a long label take two lines and shrink. */
  fitLabel?: boolean
  style?: CSSProperties
  contentStyle?: CSSProperties
  textStyle?: CSSProperties
}

/** The button of dialogs and action rows; it fills its share of the row. */
export function ActionButton({
  tag = 'positive',
  label,
  spokenLabel,
  onPress,
  disabled = false,
  isLoading = false,
  testID,
  icon,
  iconStyle,
  rightView,
  fitLabel = false,
  style,
  contentStyle,
  textStyle,
}: ActionButtonProps) {
  return (
    <button
      type="button"
      aria-label={spokenLabel}
      className={classNames(styles.button, tag === 'negative' && styles.negative)}
      disabled={disabled}
      // Not disabled: it would lose the focus.
      aria-disabled={isLoading}
      aria-busy={isLoading}
      onClick={() => isLoading || onPress?.()}
      style={style}
      data-testid={testID}
    >
      <span className={styles.content} style={contentStyle}>
        {icon && <Picture source={icon} size={18} tint="currentcolor" style={iconStyle} />}
        {fitLabel ? (
          <FitText lines={2} smallest={0.75} style={textStyle}>
            {label}
          </FitText>
        ) : (
          label && <span style={textStyle}>{label}</span>
        )}
        {rightView}
      </span>
      {isLoading && (
        <span className={styles.veil}>
          <Spinner />
        </span>
      )}
    </button>
  )
}
