import type {
  CSSProperties,
  FocusEvent,
  HTMLInputTypeAttribute,
  InputHTMLAttributes,
  KeyboardEvent,
  Ref,
} from 'react'

type KeyboardType = 'default' | 'email-address' | 'number-pad' | 'decimal-pad' | 'phone-pad' | 'url'
type ReturnKeyType = 'next' | 'done' | 'go' | 'search' | 'send'

const keyboards: Record<KeyboardType, InputHTMLAttributes<HTMLElement>['inputMode']> = {
  default: 'text',
  'email-address': 'email',
  'number-pad': 'numeric',
  'decimal-pad': 'decimal',
  'phone-pad': 'tel',
  url: 'url',
}

export type FieldElement = HTMLInputElement | HTMLTextAreaElement

export interface TextFieldProps {
  /** Of a label that stands elsewhere. */
  id?: string
  /** What the field is called in its record. */
  name?: string
  value?: string
  onChangeText?: (text: string) => void
  placeholder?: string
  keyboardType?: KeyboardType
  returnKeyType?: ReturnKeyType
  /** The return key of the phone's keyboard. In a field of several lines it then begins none. */
  onSubmitEditing?: () => void
  onFocus?: (event: FocusEvent<FieldElement>) => void
  onBlur?: () => void
  isEditable?: boolean
  /** What it holds cannot be saved. */
  isWrong?: boolean
  isPassword?: boolean
  /** More than one makes the field as high as that many lines. */
  numberOfLines?: number
  maxLength?: number
  autoCapitalize?: 'none' | 'sentences' | 'words' | 'characters'
  ref?: Ref<FieldElement>
  label?: string
  className?: string
  style?: CSSProperties
  testID?: string
}

/** The bare text field with the right keyboard; others dress it. */
export function TextField({
  value,
  onChangeText,
  keyboardType = 'default',
  returnKeyType = 'next',
  onSubmitEditing,
  isEditable = true,
  isWrong,
  isPassword,
  numberOfLines = 1,
  autoCapitalize,
  ref,
  label,
  testID,
  ...rest
}: TextFieldProps) {
  const submit = ({ key, shiftKey, nativeEvent, currentTarget }: KeyboardEvent<FieldElement>) => {
    // The Enter that ends a Japanese word is not yet the end of the text.
    if (key !== 'Enter' || nativeEvent.isComposing) return
    if (numberOfLines > 1) {
      if (!onSubmitEditing || shiftKey) return
      nativeEvent.preventDefault()
    }
    onSubmitEditing?.()
    // A web page's keyboard stays until the field is left.
    currentTarget.blur()
  }
  const isAddress = keyboardType === 'email-address' || keyboardType === 'url'
  const shared = {
    ...rest,
    value: value ?? '',
    onChange: (event: { target: FieldElement }) => onChangeText?.(event.target.value),
    inputMode: keyboards[keyboardType],
    enterKeyHint: returnKeyType,
    autoCapitalize: autoCapitalize ?? (isAddress ? 'none' : 'sentences'),
    autoComplete: 'off',
    autoCorrect: 'off',
    spellCheck: false,
    readOnly: !isEditable,
    'aria-label': label,
    'aria-invalid': isWrong,
    'data-testid': testID,
    onKeyDown: submit,
  } as const
  if (numberOfLines > 1) {
    return <textarea {...shared} ref={ref as Ref<HTMLTextAreaElement>} rows={numberOfLines} />
  }
  const type: HTMLInputTypeAttribute = isPassword ? 'password' : 'text'
  return <input {...shared} ref={ref as Ref<HTMLInputElement>} type={type} />
}
