/*
 * Shows in a sheet the firmware entries that came with the route, and a remark if the app turns
 * out to carry no firmware. Closing takes two steps: the button, the backdrop and the way back
 * clear `isOpen`, and the route is left when the sheet reports `onGone`.
 */
import { useEffect, useState } from 'react'
import { strings } from '../i18n/strings'
import { carriesFirmware } from '../tester/firmwareCheck'
import { ActionButton } from '../ui/ActionButton'
import { useNavigation, useRoute } from '../ui/navigation'
import { useWayBack } from '../ui/overlays'
import { Remark } from '../ui/Remark'
import { Sheet } from '../ui/Sheet'
import styles from './AvailableFirmwareVersionScreen.module.css'

interface FirmwareEntry {
  /**
   * Without it the label is the React key, so entries that lack an id need different labels.
   */
  id?: string
  label: string
  version: string
}

/**
 * Merged into the `Routes` of the navigation, which gives `useRoute` the type of `params`.
 */
declare module '../ui/navigation' {
  interface Routes {
    AvailableFirmwareVersionScreen:
      | { title?: string; firmwareEntries?: FirmwareEntry[] }
      | undefined
  }
}

/** Lists the firmware that the app knows for each kind of tester. */
export default function AvailableFirmwareVersionScreen() {
  const navigation = useNavigation()
  const { params } = useRoute<'AvailableFirmwareVersionScreen'>()
  // The route may be opened without parameters; then the general title stands over an empty list.
  const { title = strings.MobileAppComponent.AVAILABLEFIRMWAREVERSION, firmwareEntries = [] } =
    params ?? {}
  const [isOpen, setOpen] = useState(true)
  // Starts as false, so the remark does not flash up before `carriesFirmware` has answered.
  const [isMissing, setMissing] = useState(false)
  // Asked once per opening. `void` drops the promise, as an effect may return nothing but a
  // cleanup function.
  useEffect(() => void carriesFirmware().then(isThere => setMissing(!isThere)), [])
  const close = () => setOpen(false)
  useWayBack(close)
  return (
    <Sheet
      isOpen={isOpen}
      onGone={() => navigation.goBack()}
      title={title}
      header={<h2 className={styles.title}>{title}</h2>}
      buttons={
        <ActionButton
          tag="negative"
          label={strings.ModalComponent.CANCELBTN}
          onPress={close}
          testID="CloseFirmware"
        />
      }
      onClose={close}
      onBackdropPress={close}
      testID="AvailableFirmwareVersionScreen"
    >
      <dl className={styles.entries}>
        {firmwareEntries.map(({ id, label, version }) => (
          <div key={id ?? label}>
            <dt>{label}</dt>
            <dd>{version}</dd>
          </div>
        ))}
      </dl>
      {isMissing && (
        <Remark testID="FirmwareMissing">{strings.UpdateSoftwareVerionScreen.NOIMAGE}</Remark>
      )}
    </Sheet>
  )
}
