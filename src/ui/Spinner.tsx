import styles from './Spinner.module.css'
import { screenScale } from './theme'

/** Something is under way. Takes the colour of the text around it. */
export function Spinner({ size = 20, label }: { size?: number; label?: string }) {
  const length = screenScale(size)
  return (
    <span
      role="status"
      aria-label={label}
      className={styles.spinner}
      style={{ width: length, height: length }}
    />
  )
}
