import type { ReactNode } from 'react'
import { classNames } from './classNames'
import type { ImageSource } from './images'
import { Picture } from './Picture'
import styles from './ToastCard.module.css'

interface ToastCardProps {
  message: string
  /** Tells the kind; the text stands beside it, where it can be read. */
  color: string
  icon?: ImageSource | null
  /** Whether it can wait until a screen reader has finished. */
  isCalm?: boolean
  className?: string
  children?: ReactNode
  testID?: string
}

export const ToastCard = ({
  message,
  color,
  icon,
  isCalm,
  className,
  children,
  testID,
}: ToastCardProps) => (
  <div
    role={isCalm ? 'status' : 'alert'}
    className={classNames(styles.card, className)}
    // Touches go to what lies beneath.
    style={{ borderColor: color, pointerEvents: 'none' }}
    data-testid={testID}
  >
    <span className={styles.mark} style={{ background: color }}>
      {icon && <Picture source={icon} size={22} tint="var(--surface)" />}
    </span>
    <span className={styles.message}>{message}</span>
    {children}
  </div>
)
