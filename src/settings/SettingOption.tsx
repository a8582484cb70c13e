import type { ReactNode } from 'react'
import { logInfo } from '../core/log'
import { classNames } from '../ui/classNames'
import { FitText } from '../ui/FitText'
import { IMAGE_CONSTANT } from '../ui/images'
import { type RouteName, useNavigation } from '../ui/navigation'
import { Picture } from '../ui/Picture'
import { SettingIcon, type SettingIconName } from './SettingIcon'
import styles from './SettingOption.module.css'

const DISABLED = 'var(--off-text)'

interface SettingOptionProps {
  label: string
  icon?: SettingIconName
  /** A value that is only read. */
  text?: string
  /** The present choice, before the arrow. */
  labelText?: ReactNode
  /** A control of the caller's. */
  rightView?: ReactNode
  /** The screen that the row opens; without it the row calls `callback`. */
  navigateTo?: RouteName
  callback?: () => void
  /** For a row that shows more below it. */
  isOpen?: boolean
  testId?: string
  isDisabled?: boolean
}

/** One row of a list of settings. */
export function SettingOption({
  label,
  icon,
  text,
  labelText,
  rightView,
  navigateTo,
  callback,
  isOpen,
  testId = '',
  isDisabled = false,
}: SettingOptionProps) {
  const navigation = useNavigation()
  const press = () => {
    if (!navigateTo) return callback?.()
    logInfo(`Moved to ${navigateTo}`)
    return navigation.navigate<RouteName>({ name: navigateTo, params: undefined } as never)
  }
  const hasArrow = !isOpen && Boolean(labelText || (navigateTo && !rightView) || callback)
  const content = (
    <>
      {icon && <SettingIcon name={icon} color={isDisabled ? DISABLED : undefined} />}
      <span className={styles.label}>
        <FitText smallest={0.8}>{label}</FitText>
      </span>
      {labelText && <span className={styles.choice}>{labelText}</span>}
      {hasArrow && (
        <Picture
          source={IMAGE_CONSTANT.NewRightArrow}
          size={16}
          tint={isDisabled ? DISABLED : undefined}
        />
      )}
      {text && (
        <span className={styles.text} data-testid={`${testId}_text`}>
          {text}
        </span>
      )}
      {rightView}
    </>
  )
  // A row without an action of its own works the control that it holds, wherever it is pressed.
  if (!navigateTo && !callback) {
    return (
      // biome-ignore lint/a11y/noLabelWithoutControl: the control is the caller's
      <label className={classNames(styles.row, isDisabled && styles.disabled)} data-testid={testId}>
        {content}
      </label>
    )
  }
  return (
    <button
      type="button"
      className={classNames(styles.row, isDisabled && styles.disabled)}
      disabled={isDisabled}
      aria-expanded={isOpen}
      onClick={press}
      data-testid={testId}
    >
      {content}
    </button>
  )
}
