import { useState } from 'react'
import { strings } from '../i18n/strings'
import { ActionButton } from '../ui/ActionButton'
import { useNavigation, useRoute } from '../ui/navigation'
import { useWayBack } from '../ui/overlays'
import { Sheet } from '../ui/Sheet'
import styles from './AvailableFirmwareVersionScreen.module.css'

export interface FirmwareEntry {
  id?: string
  label: string
  version: string
}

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
  const { title = strings.MobileAppComponent.AVAILABLEFIRMWAREVERSION, firmwareEntries = [] } =
    params ?? {}
  const [isOpen, setOpen] = useState(true)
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
    </Sheet>
  )
}
