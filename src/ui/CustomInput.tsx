/*
 * Puts a `TextField` into a box that shows focus, lock and error, and adds an eye button for
 * passwords. Props that the wrapper has no use for go straight to the field, the text and its
 * change handler among them, so the text is not kept here. Only focus and the visibility of a
 * password are state of this component.
 */
import { type CSSProperties, type ReactNode, type Ref, useState } from 'react'
import styles from './CustomInput.module.css'
import { classNames } from './classNames'
import { IMAGE_CONSTANT } from './images'
import { Picture } from './Picture'
import { type FieldElement, TextField, type TextFieldProps } from './TextField'

/**
 * The three omitted props are set by the wrapper: `refVal` serves as the ref, and the label is the
 * title or, without one, the placeholder.
 */
export interface CustomInputProps extends Omit<TextFieldProps, 'ref' | 'label' | 'className'> {
  title?: string
  /** Marks the field as required. */
  star?: boolean
  /**
   * An empty string counts as no error: neither the mark on the box nor the message appears.
   */
  error?: string
  /**
   * Without it `numberOfLines` has no effect: 5 still gives one line. With it there are at least
   * two, even when 1 is asked for.
   */
  multiline?: boolean
  rightView?: () => ReactNode
  /** For screens that move the focus to the field. */
  refVal?: Ref<FieldElement>
  /**
   * Spread after the other props, so these win over the same ones given directly.
   */
  inputExtra?: Pick<TextFieldProps, 'maxLength' | 'autoCapitalize'>
  /** Of the box, the whole widget and the text. */
  customStyle?: CSSProperties
  customContainerStyle?: CSSProperties
  textInputStyle?: CSSProperties
}

/** A text field with its title above and its error below. */
export function CustomInput({
  title,
  star,
  error,
  multiline,
  numberOfLines = 1,
  isEditable = true,
  isPassword,
  rightView,
  refVal,
  inputExtra,
  onFocus,
  onBlur,
  customStyle,
  customContainerStyle,
  textInputStyle,
  testID = 'customInputView',
  ...field
}: CustomInputProps) {
  const [isFocused, setFocused] = useState(false)
  // A password starts out masked on each mount. Without `isPassword` there is no eye button, so
  // this stays false.
  const [isTextShown, setTextShown] = useState(false)
  return (
    <div className={styles.field} style={customContainerStyle}>
      {title && (
        <span className={styles.title}>
          {title}
          {star && ' *'}
        </span>
      )}
      <div
        className={classNames(
          styles.box,
          isFocused && styles.focused,
          !isEditable && styles.locked,
          error && styles.wrong,
        )}
        style={customStyle}
      >
        <TextField
          {...field}
          {...inputExtra}
          ref={refVal}
          label={title ?? field.placeholder}
          className={styles.text}
          style={textInputStyle}
          isEditable={isEditable}
          isPassword={isPassword && !isTextShown}
          numberOfLines={multiline ? Math.max(2, numberOfLines) : 1}
          onFocus={event => {
            // The caller's `onFocus` and `onBlur` are taken out of the props for the sake of the
            // box, so they have to be called from here.
            setFocused(true)
            onFocus?.(event)
          }}
          onBlur={() => {
            setFocused(false)
            onBlur?.()
          }}
          testID={testID}
        />
        {isPassword && (
          <button
            type="button"
            className={styles.eye}
            aria-pressed={isTextShown}
            aria-label={title}
            onClick={() => setTextShown(!isTextShown)}
          >
            <Picture source={isTextShown ? IMAGE_CONSTANT.eye_off : IMAGE_CONSTANT.eye} size={22} />
          </button>
        )}
        {rightView?.()}
      </div>
      {error && (
        <span role="alert" className={styles.error}>
          {error}
        </span>
      )}
    </div>
  )
}
