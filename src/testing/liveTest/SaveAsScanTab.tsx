import { useState } from 'react'
import { strings } from '../../i18n/strings'
import { platform } from '../../platform/platform'
import { ActionButton } from '../../ui/ActionButton'
import { CustomDropdown } from '../../ui/CustomDropdown'
import { CustomInput } from '../../ui/CustomInput'
import { IMAGE_CONSTANT } from '../../ui/images'
import { CommonActions, useNavigation, useRoute } from '../../ui/navigation'
import { PopupModalComponent } from '../../ui/PopupModalComponent'
import styles from './SaveAsBottomSheet.module.css'

interface SaveAsScanTabProps {
  /** Read from the last photo. */
  lines: readonly string[]
  value: string
  onChange: (label: string) => void
  error: string
  /** The camera opens; it comes back to this screen with its photo. */
  onStartScan: () => void
}

function ScanButton({ label, onStartScan }: { label: string; onStartScan: () => void }) {
  const navigation = useNavigation()
  const { key } = useRoute<'TestScreen'>()
  const [isRefused, setRefused] = useState(false)
  const texts = strings.SaveAsBottomSheet

  const startLabelScan = async () => {
    const permission = await platform.permissions.request('camera').catch(() => 'denied')
    if (permission !== 'granted') {
      setRefused(true)
      return
    }
    onStartScan()
    const camera = {
      labelName: strings.home_Autotest.CAMERASCREENTITLE,
      returnScreen: 'TestScreen',
      returnRouteKey: key,
    }
    navigation.dispatch(CommonActions.navigate('CameraCaptureScreen', camera))
  }
  return (
    <div className={styles.scan}>
      <ActionButton
        tag="negative"
        icon={IMAGE_CONSTANT.CameraIcon}
        label={label}
        onPress={startLabelScan}
        testID="StartLabelScan"
      />
      {isRefused && (
        <PopupModalComponent
          labelName={texts.CAMERA_PERMISSION_DENIED}
          descriptionName={texts.CAMERA_PERMISSION_DENIED_MSG}
          onpressOK={() => setRefused(false)}
        />
      )}
    </div>
  )
}

/** Takes the label from a photo of the cable. */
export function SaveAsScanTab({ lines, value, onChange, error, onStartScan }: SaveAsScanTabProps) {
  const texts = strings.SaveAsBottomSheet
  const items = lines.map((label, index) => ({ label, value: String(index) }))
  if (lines.length === 0) {
    return (
      <div className={styles.form}>
        <p>{texts.CAMERA_DESCRIPTION}</p>
        <ScanButton label={texts.SCAN_LABEL_BUTTON} onStartScan={onStartScan} />
      </div>
    )
  }
  return (
    <div className={styles.form}>
      <p>{texts.SCANNED_LABEL}</p>
      <CustomDropdown
        data={items}
        selectedItem={items.find(({ label }) => label === value)}
        onSelect={({ label }) => onChange(label)}
        placeholder={texts.SELECT_A_LABEL}
        containerStyle={{ maxHeight: '20rem' }}
        testID="ScannedLabels"
      />
      <CustomInput
        value={value}
        onChangeText={onChange}
        placeholder={texts.EDIT_LABEL_NAME}
        error={error}
        testID="ScannedLabelName"
      />
      <ScanButton label={texts.RE_SCAN} onStartScan={onStartScan} />
    </div>
  )
}
