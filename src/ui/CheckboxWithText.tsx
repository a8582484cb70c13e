import type { CSSProperties } from 'react'
import styles from './CheckboxWithText.module.css'
import { CustomCheckbox, type CustomCheckboxProps } from './CustomCheckbox'

interface CheckboxWithTextProps
  extends Pick<
    CustomCheckboxProps,
    'isChecked' | 'onPress' | 'borderColor' | 'backgroundColor' | 'checkmarkColor'
  > {
  label?: string
  testID?: string
  textStyle?: CSSProperties
  containerStyle?: CSSProperties
}

/** A box and its label; a press anywhere on the row counts once. */
export const CheckboxWithText = ({
  label,
  testID = 'customCheckboxWithText',
  textStyle,
  containerStyle,
  ...box
}: CheckboxWithTextProps) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: the box is a button, which its label presses too
  <label className={styles.row} style={containerStyle} data-testid={testID}>
    <CustomCheckbox {...box} accessibilityLabel={label} />
    <span className={styles.label} style={textStyle} data-testid="checkboxlabel_CheckboxWithText">
      {label}
    </span>
  </label>
)
