import type { CSSProperties } from 'react'
import type { ImageSource } from './images'
import styles from './Picture.module.css'
import { screenScale } from './theme'

interface PictureProps {
  source: ImageSource
  /** Width and height in points. */
  size?: number
  /** Draws the picture's shape in one colour. */
  tint?: string
  /** What it says to those who don't see it; none for decoration. */
  label?: string
  style?: CSSProperties
  className?: string
  testID?: string
}

export function Picture({ source, size, tint, label, style, className, testID }: PictureProps) {
  const box: CSSProperties | undefined =
    size === undefined ? undefined : { width: screenScale(size), height: screenScale(size) }
  const classes = [styles.picture, tint && styles.tinted, className].filter(Boolean).join(' ')
  if (tint) {
    return (
      <span
        role="img"
        aria-label={label}
        aria-hidden={!label}
        className={classes}
        style={{ ...box, background: tint, maskImage: `url("${source}")`, ...style }}
        data-testid={testID}
      />
    )
  }
  return (
    <img
      src={source}
      alt={label ?? ''}
      className={classes}
      draggable={false}
      style={{ ...box, ...style }}
      data-testid={testID}
    />
  )
}
