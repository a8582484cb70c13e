import { classNames } from '../../ui/classNames'
import type { ImageSource } from '../../ui/images'
import { Picture } from '../../ui/Picture'
import { Spinner } from '../../ui/Spinner'
import styles from './StartStopButton.module.css'

interface StartStopButtonProps {
  /** What a press does. */
  label: string
  icon?: ImageSource
  /** The tester has said so. */
  isOn: boolean
  /** The tester has yet to answer. */
  isBusy?: boolean
  disabled?: boolean
  onPress: () => void
  testID: string
}

/** Switches an instrument of the tester: green starts it, red stops it. */
export const StartStopButton = ({
  label,
  icon,
  isOn,
  isBusy = false,
  disabled,
  onPress,
  testID,
}: StartStopButtonProps) => (
  <button
    type="button"
    className={classNames(styles.button, isOn && styles.on)}
    disabled={disabled}
    // Not disabled: it would lose the focus.
    aria-disabled={isBusy}
    aria-busy={isBusy}
    aria-pressed={isOn}
    onClick={() => isBusy || onPress()}
    data-testid={testID}
  >
    {isBusy ? (
      <Spinner size={24} />
    ) : (
      icon && <Picture source={icon} size={24} tint="currentcolor" />
    )}
    {label}
  </button>
)
