/*
 * Draws a progress bar without a value: a track and two spans that only the style sheet can move.
 * The height is scaled to the screen, and `style` comes last, so it can replace height and
 * background.
 */
import type { CSSProperties } from 'react'
import styles from './AndroidProgressBar.module.css'
import { screenScale } from './theme'

interface AndroidProgressBarProps {
  /** Points. */
  height?: number
  backgroundColor?: string
  barColor?: string
  style?: CSSProperties
}

/** Two bars that slide past for as long as something is under way. */
export const AndroidProgressBar = ({
  height = 4,
  backgroundColor = '#e0e0e0',
  barColor = '#3b82f6',
  style,
}: AndroidProgressBarProps) => (
  <div
    role="progressbar"
    className={styles.track}
    style={{ height: screenScale(height), background: backgroundColor, ...style }}
  >
    <span className={styles.bar} style={{ background: barColor }} />
    <span className={styles.second} style={{ background: barColor }} />
  </div>
)
