/*
 * Renders a button whose content stands in a fixed order: spinner, left picture, title, right
 * view. Only `disable` blocks a press, so a caller that must not be called twice while loading has
 * to set it too.
 */
import type { CSSProperties, ReactNode } from 'react'
import styles from './CustomButton.module.css'
import type { ImageSource } from './images'
import { Picture } from './Picture'
import { Spinner } from './Spinner'

interface CustomButtonProps {
  title?: string
  /**
   * Called without the click event, so a handler with an optional parameter does not receive the
   * event as its argument.
   */
  onPress?: () => void
  disable?: boolean
  /** Shows a spinner; the button stays pressable. */
  isLoading?: boolean
  leftImg?: ImageSource
  leftImgStyle?: CSSProperties
  /**
   * Called as a plain function during each render, not mounted as a component, so it must not use
   * hooks.
   */
  rightIconView?: () => ReactNode
  testID?: string
  customStyle?: CSSProperties
  titleStyle?: CSSProperties
}

/** An outlined button, nearly as wide as its action sheet. All other buttons are `ActionButton`. */
export function CustomButton({
  title,
  onPress,
  disable,
  isLoading,
  leftImg,
  leftImgStyle,
  rightIconView,
  testID = 'customButton',
  customStyle,
  titleStyle,
}: CustomButtonProps) {
  return (
    <button
      type="button"
      className={styles.button}
      disabled={disable}
      onClick={() => onPress?.()}
      style={customStyle}
      data-testid={testID}
    >
      {isLoading && <Spinner size={16} />}
      {leftImg && <Picture source={leftImg} size={14} style={leftImgStyle} />}
      <span style={titleStyle}>{title}</span>
      {rightIconView?.()}
    </button>
  )
}
