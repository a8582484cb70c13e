/*
 * Asks the user to swap the cables and follows the wiremap in the store while they do it. The
 * warning, the picture of the link and the state of the Continue button are all derived from that
 * one record, so they change together. Nothing is sent from here: going on and giving up are left
 * to the callbacks of the parent.
 */
import { isDeviceTypeMM } from '../../core/kinds'
import { useAppSelector } from '../../core/store'
import { strings } from '../../i18n/strings'
import { ConnectionPicture } from '../../results/ConnectionPicture'
import { ActionButton } from '../../ui/ActionButton'
import { IMAGE_CONSTANT } from '../../ui/images'
import { Modal } from '../../ui/Modal'
import { Picture } from '../../ui/Picture'
import { getConnectionState } from '../../ui/setup/connectionState'
import { isConnectivityBroken, isReadyForSecondDirection } from '../cabling'
import styles from './SwapCablePrompt.module.css'

interface SwapCablePromptProps {
  /** The test was started here, and goes on from here. */
  isOwn: boolean
  onContinue: () => void
  /** Gives up the test. */
  onCancel: () => void
}

/**
 * Between the two directions of a bi-directional test, with the connection as it changes. The phone's
 * back button does nothing: a slip of the thumb would cost the first direction.
 */
export function SwapCablePrompt({ isOwn, onContinue, onCancel }: SwapCablePromptProps) {
  // The whole wiremap record is selected, so a change in any part of it renders the prompt again.
  const connection = useAppSelector(state => state.fiberDeviceWireMap)
  const { connectionType, wiremapStatus } = connection
  const isBroken = isConnectivityBroken(connection)
  // For a test that was begun at the far end Continue stays disabled however good the link is;
  // such a test goes on from there, and here it can only be cancelled.
  const isReady = isOwn && isReadyForSecondDirection(connection)
  // The stored status need not be a number. The picture then gets 0, while the two checks above
  // work on the record as it is.
  const status = typeof wiremapStatus === 'number' ? wiremapStatus : 0
  const texts = strings.AutoTestScreen
  return (
    <Modal animation="slide" label={texts.CONTINUETEST} testID="SwapCables">
      <div className={styles.card}>
        <Picture source={IMAGE_CONSTANT.SwapingCable} className={styles.swap} />
        <p className={styles.message}>{texts.PLEASESWITCHRXANDTXCABLE}</p>
        <p className={styles.broken} role="status">
          {isBroken && strings.SetReference.BROKENCONNECTIVITY}
        </p>
        <ConnectionPicture
          connection={getConnectionState(isDeviceTypeMM() ? 'MM' : 'SM', status, connectionType)}
        />
        <div className={styles.buttons}>
          <ActionButton
            tag="negative"
            label={strings.ModalComponent.CANCELBTN}
            onPress={onCancel}
            testID="CancelSwap"
          />
          <ActionButton
            tag={isReady ? 'positive' : 'negative'}
            icon={isReady ? IMAGE_CONSTANT.autoTestEnable : IMAGE_CONSTANT.autoTestDisable}
            label={texts.CONTINUETEST}
            onPress={onContinue}
            disabled={!isReady}
            testID="ContinueTest"
          />
        </div>
      </div>
    </Modal>
  )
}
