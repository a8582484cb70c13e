import { strings } from '../i18n/strings'
import { Modal } from '../ui/Modal'
import { ProgressBar } from '../ui/ProgressBar'
import { Spinner } from '../ui/Spinner'
import styles from './ConnectingOverlay.module.css'

interface ConnectingOverlayProps {
  name: string
  /** 0 to 1. */
  progress: number
  /** What is being done. */
  step: string
}

/** Covers the list while one of its testers is being connected. */
export function ConnectingOverlay({ name, progress, step }: ConnectingOverlayProps) {
  const title = `${strings.bleText.CONNECTING} ${name}`
  return (
    <Modal label={title} testID="ConnectingOverlay">
      <div className={styles.card}>
        <Spinner size={52} />
        <p className={styles.title}>
          {strings.bleText.CONNECTING} <span>{name}</span>
        </p>
        <p className={styles.step}>{step}</p>
        <div className={styles.progress}>
          <ProgressBar label={title} share={progress} />
        </div>
      </div>
    </Modal>
  )
}
