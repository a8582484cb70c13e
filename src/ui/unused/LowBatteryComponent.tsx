import { useState } from 'react'
import { CurrentDeviceInfo } from '../../core/current'
import { useCurrent } from '../../core/readers'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../ActionButton'
import { Modal } from '../Modal'
import styles from './LowBatteryComponent.module.css'

/**
 * Nothing shows this: the notice of a low battery is in `tester/BluetoothProvider.tsx`. It warns of an
 * empty tester, here or at the far end, until it is confirmed.
 */
export function LowBatteryComponent() {
  const [isShown, setShown] = useState(true)
  const charge = useCurrent(() =>
    CurrentDeviceInfo.IsConnected ? CurrentDeviceInfo.BatteryPercentage : Number.NaN,
  )
  const far = useAppSelector(state => state.autoConnectInfo.setReferenceFarValue)
  const text = strings.LowBatteryModal
  const sentence = `${text.BATTERYCHARGEIS} ${charge}${text.INCONNECTEDNOXELDEVICE}`
  return (
    <Modal visible={isShown} animation="slide" label={text.LOWBATTERYALERT}>
      <div className={styles.card}>
        <h2 className={styles.title}>{text.LOWBATTERYALERT}</h2>
        {charge >= 10 && charge < 20 && (
          <>
            <p>{sentence}</p>
            <p>{text.PLEASECONNECTCHARGER}</p>
          </>
        )}
        {charge < 10 && <p>{sentence + text.PLEASECONNECTCHARGERTESTINGDISABLE}</p>}
        {far?.batteryFar_Status === 0 && <p>{text.BELOW20WARNINGMESSAGE}</p>}
        <div className={styles.button}>
          <ActionButton label={strings.ModalComponent.OK} onPress={() => setShown(false)} />
        </div>
      </div>
    </Modal>
  )
}
