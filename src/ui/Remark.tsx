import type { ReactNode } from 'react'
import { IMAGE_CONSTANT, type ImageSource } from './images'
import { Picture } from './Picture'
import styles from './Remark.module.css'

interface RemarkProps {
  children: ReactNode
  icon?: ImageSource
  /** What leads on from here. */
  action?: { label: string; onPress: () => void; testID: string }
  testID?: string
}

/** Stands beside a grey button and says why it is grey, or what has been done already. */
export const Remark = ({
  children,
  icon = IMAGE_CONSTANT.Warning,
  action,
  testID = 'Remark',
}: RemarkProps) => (
  <div className={styles.remark}>
    <Picture source={icon} size={20} />
    <p role="status" data-testid={testID}>
      {children}
    </p>
    {action && (
      <button type="button" onClick={action.onPress} data-testid={action.testID}>
        {action.label}
      </button>
    )}
  </div>
)
