import { Modal } from '../ui/Modal'
import { Spinner } from '../ui/Spinner'
import styles from './RunningTestOverlay.module.css'

/** Keeps the app still while the other end of the cable runs a test. */
export function RunningTestOverlay({ text }: { text: string }) {
  return (
    <Modal label={text} testID="RunningTestOverlay">
      <div className={styles.card}>
        <Spinner size={44} />
        <p>{text}</p>
      </div>
    </Modal>
  )
}
