import styles from './Switch.module.css'

interface SwitchProps {
  value?: boolean
  onValueChange?: (value: boolean) => void
  disabled?: boolean
  /** The last change is still under way. The switch keeps the focus, which a disabled one loses. */
  isBusy?: boolean
  label?: string
  testID?: string
}

/** On or off; the screen stores the new value. */
export const Switch = ({
  value = false,
  onValueChange,
  disabled,
  isBusy = false,
  label,
  testID,
}: SwitchProps) => (
  <button
    type="button"
    role="switch"
    aria-checked={value}
    aria-label={label}
    disabled={disabled}
    aria-disabled={isBusy}
    className={styles.switch}
    onClick={() => isBusy || onValueChange?.(!value)}
    data-testid={testID}
  />
)
