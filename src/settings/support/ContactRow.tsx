import { strings } from '../../i18n/strings'
import { classNames } from '../../ui/classNames'
import styles from './ContactRow.module.css'

interface ContactRowProps {
  label: string
  value: string
  /** Without it the row is only read. */
  onPress?: () => void
  /** What a press does, in a word. */
  badge?: string
  /** Nothing follows that it would have to be divided from. */
  last?: boolean
  testID?: string
}

/** A way to reach somebody, or a page to read. */
export function ContactRow({ label, value, onPress, badge, last, testID }: ContactRowProps) {
  const content = (
    <>
      <span className={styles.texts}>
        <span className={styles.label}>{label}</span>
        <span className={styles.value}>{value}</span>
      </span>
      {onPress && <span className={styles.badge}>{badge ?? strings.AboutUs.OPEN}</span>}
    </>
  )
  const className = classNames(styles.row, last && styles.last)
  if (!onPress) {
    return (
      <div className={className} data-testid={testID}>
        {content}
      </div>
    )
  }
  return (
    <button type="button" className={className} onClick={onPress} data-testid={testID}>
      {content}
    </button>
  )
}
