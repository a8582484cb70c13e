import { ActionButton } from './ActionButton'
import type { ImageSource } from './images'
import styles from './Notice.module.css'
import { Picture } from './Picture'
import { Spinner } from './Spinner'

export interface NoticeProps {
  icon?: ImageSource
  /** Only where one sentence cannot say it. */
  title?: string
  text: string
  /** What leads on from here. */
  action?: { label: string; onPress: () => void; testID?: string }
  /** Something is under way, and this will go by itself. */
  isBusy?: boolean
  testID?: string
}

/** Stands where there is nothing to show: says why, and what to do about it. */
export const Notice = ({ icon, title, text, action, isBusy, testID = 'Notice' }: NoticeProps) => (
  <div className={styles.notice} data-testid={testID}>
    {(icon || isBusy) && (
      <span className={styles.icon}>
        {isBusy ? (
          <Spinner size={32} />
        ) : (
          icon && <Picture source={icon} size={32} tint="currentcolor" />
        )}
      </span>
    )}
    <div role="status" className={styles.text}>
      {title && <strong>{title}</strong>}
      <p>{text}</p>
    </div>
    {action && (
      <div className={styles.action}>
        <ActionButton label={action.label} onPress={action.onPress} testID={action.testID} />
      </div>
    )}
  </div>
)
