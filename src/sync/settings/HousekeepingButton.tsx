import { useLiveValue } from '../../core/liveValue'
import { useCurrent } from '../../core/readers'
import { strings } from '../../i18n/strings'
import { ActionButton } from '../../ui/ActionButton'
import { isHousekeeping, isOwnerOfGoogleDrive } from '../ownership/housekeeping'
import { requestSync } from '../syncTicks'
import styles from './AutoSyncConfigurationScreen.module.css'

/** For the owner of a Google Drive, whose phone takes over what the others put there. */
export function HousekeepingButton() {
  const isOwners = useCurrent(isOwnerOfGoogleDrive)
  const isOn = useLiveValue(isHousekeeping)
  if (!isOwners) return null
  const { STARTCLOUDHOUSEKEEPING, STOPCLOUDHOUSEKEEPING } = strings.SyncComponent
  const toggle = () => {
    isHousekeeping.set(!isOn)
    if (!isOn) void requestSync()
  }
  return (
    <div className={styles.housekeeping}>
      <ActionButton
        tag="negative"
        label={isOn ? STOPCLOUDHOUSEKEEPING : STARTCLOUDHOUSEKEEPING}
        onPress={toggle}
        testID="ownershipTransfer"
      />
    </div>
  )
}
