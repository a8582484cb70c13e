import styles from './RadioButton.module.css'
import { screenScale } from './theme'

interface RadioButtonProps<Value> {
  label?: string
  value: Value
  /** The value chosen in the group; the screen keeps it. */
  selected?: Value
  onSelecting?: (value: Value) => void
  disabled?: boolean
  /** Points, or a CSS length. */
  height?: number | string
  width?: number | string
  testID?: string
}

const length = (size?: number | string) => (typeof size === 'number' ? screenScale(size) : size)

export const RadioButton = <Value,>({
  label,
  value,
  selected,
  onSelecting,
  disabled,
  height,
  width,
  testID = 'radioBtn',
}: RadioButtonProps<Value>) => (
  // biome-ignore lint/a11y/useSemanticElements: a press on the chosen value must be heard too
  <button
    type="button"
    role="radio"
    aria-checked={selected === value}
    disabled={disabled}
    className={styles.row}
    style={{ minHeight: length(height), width: length(width) }}
    onClick={() => onSelecting?.(value)}
    data-testid={testID}
  >
    <span className={styles.circle} />
    <span className={styles.label}>{label}</span>
  </button>
)
