import { useCurrent } from '../../../core/readers'
import { useAppSelector } from '../../../core/store'
import { strings } from '../../../i18n/strings'
import { findSimplexReference } from '../../../measurement/simplexReadings'
import { ActionButton } from '../../../ui/ActionButton'
import { Modal } from '../../../ui/Modal'
import { ReferenceTable } from '../../setReference/SetReferenceDetails'
import styles from '../../setReference/SetReferenceDetails.module.css'

/** What the reference cord of a simplex test lets through, and when that was measured. */
export function Simplex_SetRefDetailsComponent({ onClose }: { onClose: () => void }) {
  const reference = useCurrent(findSimplexReference)
  const date = useAppSelector(state => state.autoConnectInfo.simplexSetRefInfoDate)
  const { SETREFDETAILS, REFPOWER } = strings.SetReference
  return (
    <Modal onRequestClose={onClose} label={SETREFDETAILS} testID="SimplexReferenceDetails">
      <div className={styles.card}>
        <h2>{SETREFDETAILS}</h2>
        <p>{REFPOWER}</p>
        <ReferenceTable near={reference?.NearMeasurement} date={date} />
        <div className={styles.buttons}>
          <ActionButton
            label={strings.ModalComponent.OK}
            onPress={onClose}
            testID="SimplexReferenceOk"
          />
        </div>
      </div>
    </Modal>
  )
}
