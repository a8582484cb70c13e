import type { ReactNode } from 'react'
import styles from './DialogCard.module.css'
import { Modal } from './Modal'
import { ProgressBar } from './ProgressBar'

interface DialogCardProps {
  title: string
  /** How it comes in. */
  animation?: 'fade' | 'slide'
  children: ReactNode
  /** How much is done of what the user waits for, from 0 to 1. */
  progress?: number
  /** What can be done now, below the content, which scrolls. */
  buttons: ReactNode
  /** The phone's back button. */
  onBack?: () => void
  testID: string
}

/** A dialog with a title, content of any length and buttons. */
export const DialogCard = ({
  title,
  animation = 'slide',
  children,
  progress,
  buttons,
  onBack,
  testID,
}: DialogCardProps) => (
  <Modal animation={animation} label={title} onRequestClose={onBack} testID={testID}>
    <div className={styles.card}>
      <h2 className={styles.title}>{title}</h2>
      <div className={styles.content}>{children}</div>
      {progress !== undefined && (
        <ProgressBar label={title} share={progress} hasPercentage testID="progressBarLoading" />
      )}
      <div className={styles.buttons}>{buttons}</div>
    </div>
  </Modal>
)
