import type { ReactNode } from 'react'
import { Modal } from '../../ui/Modal'
import { ProgressBar } from '../../ui/ProgressBar'
import styles from './DialogCard.module.css'

interface DialogCardProps {
  title: string
  children: ReactNode
  /** How much is done of what the user waits for, from 0 to 1. */
  progress?: number
  /** What can be done now, below the content, which scrolls. */
  buttons: ReactNode
  /** The phone's back button. */
  onBack?: () => void
  testID: string
}

/** What the steps to a report have in common. */
export const DialogCard = ({
  title,
  children,
  progress,
  buttons,
  onBack,
  testID,
}: DialogCardProps) => (
  <Modal animation="slide" label={title} onRequestClose={onBack} testID={testID}>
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
