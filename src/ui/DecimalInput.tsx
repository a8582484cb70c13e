import { normalizeDecimalInput } from '../core/numbers'
import { CustomInput, type CustomInputProps } from './CustomInput'
import { useNumericDisplay } from './useNumericDisplay'

interface DecimalInputProps
  extends Omit<CustomInputProps, 'value' | 'onChangeText' | 'onFocus' | 'onBlur' | 'keyboardType'> {
  /** With a point, whatever the phone shows. */
  value?: number | string | null
  /** What the value is rounded to when the field is left; "preserve" keeps it as typed. */
  decimals?: number | 'preserve'
  onChangeValue: (value: string) => void
}

/** A field for a number in the phone's own notation. */
export function DecimalInput({ value, decimals, onChangeValue, ...field }: DecimalInputProps) {
  const number = useNumericDisplay(value, decimals, onChangeValue)
  return (
    <CustomInput
      {...field}
      keyboardType="decimal-pad"
      value={number.displayValue}
      onChangeText={text => onChangeValue(normalizeDecimalInput(text))}
      onFocus={number.handleFocus}
      onBlur={number.handleBlur}
    />
  )
}
