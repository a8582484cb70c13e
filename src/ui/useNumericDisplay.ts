import { useState } from 'react'
import { normalizeDecimalInput } from '../core/numbers'
import {
  formatNumericForDisplay,
  toDotNumericString,
  toLocalizedDecimalText,
} from '../i18n/decimals'

/**
 * What a field for a number shows. The screen keeps the value with a point; the user sees the
 * phone's separator. Leaving the field hands back the tidied value when it differs.
 */
export function useNumericDisplay(
  value: number | string | null | undefined,
  decimals: number | 'preserve' = 'preserve',
  onCommit?: (text: string) => void,
) {
  const [isFocused, setIsFocused] = useState(false)
  const text = String(value ?? '')
  const commitValue = () => toDotNumericString(normalizeDecimalInput(text), decimals)
  return {
    displayValue: isFocused
      ? toLocalizedDecimalText(text)
      : formatNumericForDisplay(text, decimals),
    isFocused,
    setIsFocused,
    handleFocus: () => setIsFocused(true),
    handleBlur() {
      setIsFocused(false)
      if (commitValue() !== text) onCommit?.(commitValue())
    },
    commitValue,
  }
}
