import { useState } from 'react'
import { useAppSelector } from '../core/store'
import { strings } from '../i18n/strings'
import { ActionButton } from './ActionButton'
import styles from './LowBatteryComponent.module.css'
import { Modal } from './Modal'

/** Warns of an empty tester, here or at the far end, until it is confirmed. */
export function LowBatteryComponent() {
  const [isShown, setShown] = useState(true)
  const charge = useAppSelector(state => state.batteryInfo.batteryPercentage?.batteryPercentage)
  const far = useAppSelector(state => state.autoConnectInfo.setReferenceFarValue)
  const text = strings.LowBatteryModal
  const percent = charge === undefined ? Number.NaN : Number(charge)
  const sentence = `${text.BATTERYCHARGEIS} ${charge}${text.INCONNECTEDNOXELDEVICE}`
  return (
    <Modal visible={isShown} animation="slide" label={text.LOWBATTERYALERT}>
      <div className={styles.card}>
        <h2 className={styles.title}>{text.LOWBATTERYALERT}</h2>
        {percent >= 10 && percent < 20 && (
          <>
            <p>{sentence}</p>
            <p>{text.PLEASECONNECTCHARGER}</p>
          </>
        )}
        {percent < 10 && <p>{sentence + text.PLEASECONNECTCHARGERTESTINGDISABLE}</p>}
        {far?.batteryFar_Status === 0 && <p>{text.BELOW20WARNINGMESSAGE}</p>}
        <div className={styles.button}>
          <ActionButton label={strings.ModalComponent.OK} onPress={() => setShown(false)} />
        </div>
      </div>
    </Modal>
  )
}
