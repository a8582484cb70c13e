import { strings } from '../i18n/strings'
import { ActionButton } from './ActionButton'
import { Modal } from './Modal'
import styles from './PleaseWait.module.css'
import { Spinner } from './Spinner'

export interface PleaseWaitProps {
  title?: string
  text?: string
  /** How far it is, or what is being worked on. */
  detail?: string
  /** Without it there is no way out. */
  onCancel?: () => void
}

/** Keeps the user from the screen while something is under way. */
export const PleaseWait = ({
  title,
  text = strings.LoginScreen.PLEASEWAIT,
  detail,
  onCancel,
}: PleaseWaitProps) => (
  <Modal isDimmed={false} animation="none" label={title ?? text} testID="PleaseWait">
    <div className={styles.veil}>
      <div className={styles.card}>
        <Spinner size={32} />
        {title && <h2>{title}</h2>}
        <p role="status">{text}</p>
        {detail && <p className={styles.detail}>{detail}</p>}
        {onCancel && (
          <ActionButton
            tag="negative"
            label={strings.ModalComponent.CANCEL}
            onPress={onCancel}
            testID="PleaseWaitCancel"
          />
        )}
      </div>
    </div>
  </Modal>
)
