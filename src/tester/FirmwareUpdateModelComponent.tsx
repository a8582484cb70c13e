import { strings } from '../i18n/strings'
import { PopupModalComponent } from '../ui/PopupModalComponent'

/** Versions of a tester's radio and measurement processor; copper testers have no radio of their own. */
interface FirmwarePair {
  nrf?: string
  stm?: string
}

export interface FirmwareVersions {
  current: FirmwarePair
  latest: FirmwarePair
}

/** One line of versions; none when neither is known. */
export function renderFirmwareSection(label: string, { nrf, stm }: FirmwarePair): string {
  const versions = [nrf, stm].filter(version => version?.trim())
  return versions.length > 0 ? `\n• ${label.trim()} ${versions.join('/')}` : ''
}

interface FirmwareUpdateProps {
  labelName: string
  descriptionName: string
  firmwareVersions: FirmwareVersions
  /** Absent when the app cannot install it. */
  onpressOK?: () => void
  onpressCancel: () => void
}

/** Offers the firmware that the app carries for the connected tester. */
export function FirmwareUpdateModelComponent({
  labelName,
  descriptionName,
  firmwareVersions: { current, latest },
  onpressOK,
  onpressCancel,
}: FirmwareUpdateProps) {
  const { CURRENTFIRMWARE, LATESTFIRMWARE, UPDATEBTN, LATERBTN } = strings.bleText
  return (
    <PopupModalComponent
      labelName={labelName}
      descriptionName={[
        descriptionName,
        renderFirmwareSection(CURRENTFIRMWARE, current),
        renderFirmwareSection(LATESTFIRMWARE, latest),
      ]}
      okButtonText={onpressOK ? UPDATEBTN : LATERBTN}
      cancelButtonText={LATERBTN}
      onpressOK={onpressOK ?? onpressCancel}
      onpressCancel={onpressOK && onpressCancel}
      disableBackClose={false}
      onRequestClose={onpressCancel}
    />
  )
}
