import styles from './Switch.module.css'

interface SwitchProps {
  value?: boolean
  onValueChange?: (value: boolean) => void
  disabled?: boolean
  label?: string
  testID?: string
}

/** On or off; the screen stores the new value. */
export const Switch = ({ value = false, onValueChange, disabled, label, testID }: SwitchProps) => (
  <button
    type="button"
    role="switch"
    aria-checked={value}
    aria-label={label}
    disabled={disabled}
    className={styles.switch}
    onClick={() => onValueChange?.(!value)}
    data-testid={testID}
  />
)
