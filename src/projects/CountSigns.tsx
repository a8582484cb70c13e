/*
 * Lays out a small block of counts: a column with a sign for where the counts come from, beside a
 * grid of cells that the caller passes in as children. The frame knows nothing of the numbers, and
 * the cells nothing of the frame, so a caller may mix them freely. Neither keeps state.
 */
import type { ReactNode } from 'react'
import { IMAGE_CONSTANT, type ImageSource } from '../ui/images'
import { Picture } from '../ui/Picture'
import { Spinner } from '../ui/Spinner'
import styles from './CountSigns.module.css'

interface CountsProps {
  /** The counts cover the organisation's cloud too, not this phone alone. */
  isCloud: boolean
  /**
   * Adds a spinner after the grid; the cells stay rendered meanwhile with the values they have.
   */
  isCounting: boolean
  /** Beneath the sign for where the counts come from. */
  sideView?: ReactNode
  children: ReactNode
}

/** How far something is, at a glance. */
export const Counts = ({ isCloud, isCounting, sideView, children }: CountsProps) => (
  <span className={styles.counts}>
    <span className={styles.side}>
      <Picture
        source={isCloud ? IMAGE_CONSTANT.LocalCloudCombined : IMAGE_CONSTANT.LocalRefreshment}
        size={22}
      />
      {sideView}
    </span>
    <span className={styles.grid}>{children}</span>
    {isCounting && (
      <span className={styles.veil}>
        <Spinner />
      </span>
    )}
  </span>
)

interface CountProps {
  icon: ImageSource
  label: string
  /**
   * Alone inside the element with `testID`, so that a test reads it without the share.
   */
  value: ReactNode
  share?: string
  /**
   * Colours the value and the share, not the label.
   */
  color?: string
  testID: string
}

export const CountCell = ({ icon, label, value, share, color, testID }: CountProps) => (
  <span className={styles.cell}>
    <Picture source={icon} size={18} />
    <span className={styles.label}>{label}</span>
    <span className={styles.numbers} style={{ color }}>
      <span className={styles.value} data-testid={testID}>
        {value}
      </span>
      {share}
    </span>
  </span>
)
