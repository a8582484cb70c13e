import { strings } from '../../i18n/strings'
import { ActionButton } from '../ActionButton'
import { IMAGE_CONSTANT } from '../images'
import { Modal } from '../Modal'
import { Picture } from '../Picture'
import styles from './ComingSoonModal.module.css'

/** Nothing shows this. */
export function ComingSoonModal({ onpressOK }: { onpressOK: () => void }) {
  return (
    <Modal animation="slide" onRequestClose={onpressOK} testID="comingSoonModal">
      <div className={styles.card}>
        <h2 className={styles.title}>{strings.ComingSoonModal.COMINGSOON}</h2>
        <Picture source={IMAGE_CONSTANT.ComingSoon} size={56} />
        <div className={styles.button}>
          <ActionButton label={strings.ModalComponent.OK} onPress={onpressOK} />
        </div>
      </div>
    </Modal>
  )
}
